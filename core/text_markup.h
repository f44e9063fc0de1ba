// Markup for labels: coloured texts, and amounts whose characters are pictures.
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class TextColor { Green, Oranage, Red, Gold };
// Unused. Returns "[68FF00FF]1,284K[-]", for example.
std::string SetTextColor(std::string_view text, TextColor color);

// Shows the text with one picture for each character. The picture of "1" is "w1" with `isWin`, and otherwise "l1".
void SetTextSprite(Label& label, std::string_view text, bool isWin);

}  // namespace plazio
