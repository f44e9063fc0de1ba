// Markup for labels: coloured texts, and amounts whose characters are pictures.
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class TextColor { Green, Oranage, Red, Gold };
// Returns the text with markup for the colour: "[68FF00FF]1,284K[-]".
std::string SetTextColor(std::string_view text, TextColor color);

// Shows the text with one picture for each character. The character "1" is the picture "w1" if the player has won, and
// "l1" if not.
void SetTextSprite(Label& label, std::string_view text, bool isWin);

}  // namespace plazio
