// Xi to: what cards are worth together, and how a hand of it goes in each kind of room.
#pragma once
#include "table/cards.h"
#include "table/poker_hands.h"

namespace plazio {

struct XitoHand {
  JocboType jocbo = JocboType::None;
  std::vector<CardData> cards = {};  // at most five; those that make the hand come first
  CardRanking ranking;
};

XitoHand EvaluateXitoHand(std::span<const CardData> cards);       // the best of any number of them
bool IsBetterXitoHand(const XitoHand& one, const XitoHand& two);  // no two hands of one deck are equal

struct XitoMode {  // as rooms number them: 0 five cards, 1 seven, 2 and 3 the same with one thrown away at first
  int roomType = 0;
  bool HasSevenCards() const { return roomType & 1; }
  bool HasDiscard() const { return roomType > 1; }
  int InitialCardCount() const { return 2 + HasSevenCards() + HasDiscard(); }  // dealt face down; one of them is opened
  int RoundCount() const { return HasSevenCards() ? 4 : 3; }                   // of bets, each after one more card
  int HandSize() const { return HasSevenCards() ? 7 : 5; }
  bool IsFaceDown(int card) const {
    return card < 1 + HasSevenCards() || card + 1 == HandSize();
  }  // from the others, for good
};

}  // namespace plazio
