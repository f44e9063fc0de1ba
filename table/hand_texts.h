// What hands of Xi to are called, and which cards make them.
#pragma once
#include "table/cards.h"

namespace plazio {

JocboType ParseJocboType(int code);  // from the server; None for one that is unknown
std::string GetJocboString(JocboType jocbo);
std::string GetCardNumString(CardNumber number);  // "A", "10", "K"

// The ranks that make the hand, of a list that begins with its cards: "[3, 9]" for a full house.
std::string DetailJocboString(JocboType jocbo, std::span<const CardData> cards);

}  // namespace plazio
