// Markup for labels: coloured words, and amounts whose characters are pictures.
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class TextColor { Green, Oranage, Red, Gold };
std::string SetTextColor(std::string_view text, TextColor color);  // "[68FF00FF]1,284K[-]"

// Each character is a picture: "w1" for a 1, or "l1" for a loss.
void SetTextSprite(Label& label, std::string_view text, bool isWin);

}  // namespace plazio
