// Marks in the texts of labels: words in a colour that means something, and amounts in drawn figures.
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class TextColor { Green, Oranage, Red, Gold };
std::string SetTextColor(std::string_view text, TextColor color);  // "[68FF00FF]1,284K[-]"

void SetTextSprite(Label& label, std::string_view text, bool isWin);  // each letter a picture: "w1", or "l1" for a loss

}  // namespace plazio
