// For tests of the rules: arrangements as short text, and a deck.
#pragma once
#include "games/maubinh/rules_naturals.h"
#include "protocol/card_text.h"

namespace plazio {

inline MBCardArrangement ReadArrangement(const char* bottomToTop) { return MBCardArrangement(ReadCards(bottomToTop)); }

inline CardList MakeDeck() {
  CardList deck;
  for (int card = 0; card < 52; ++card) deck.push_back(CardFromSuitEnumOrder(card));
  return deck;
}

}  // namespace plazio
