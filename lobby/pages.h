// The portal's pages, which open over the app. What their addresses tell of the player goes by a private line only.
#pragma once
#include <functional>

namespace plazio {

void OpenNews();
void OpenRanking();
void OpenMonthlyEvent();
void OpenGifts(std::function<void()> closed);  // called when the page knew the player: he may have got something there

}  // namespace plazio
