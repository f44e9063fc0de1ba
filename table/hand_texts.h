// Texts for the combinations of Xi to.
#pragma once
#include "table/cards.h"

namespace plazio {

JocboType ParseJocboType(int code);               // converts the protocol value; None if it is unknown
std::string GetJocboString(JocboType jocbo);      // the translated name; empty for None
std::string GetCardNumString(CardNumber number);  // "A", "10", "K"

// Returns the ranks of the combination, such as "[3, 9]" for a full house. `cards` must begin with the cards
// of the combination.
std::string DetailJocboString(JocboType jocbo, std::span<const CardData> cards);

}  // namespace plazio
