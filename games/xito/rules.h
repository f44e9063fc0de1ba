// The rules of Xi to: how hands are ranked, and how many cards and rounds each kind of room has.
#pragma once
#include "table/cards.h"
#include "table/poker_hands.h"

namespace plazio {

struct XitoHand {
  JocboType jocbo = JocboType::None;
  std::vector<CardData> bestFiveCards = {};  // at most five; the cards of the combination come first
  CardRanking ranking;
};

XitoHand EvaluateXitoHand(std::span<const CardData> cards);       // finds the best hand in any number of cards
bool IsBetterXitoHand(const XitoHand& one, const XitoHand& two);  // two hands of one deck are never equal

struct XitoMode {
  // The number in messages, not a RoomType. 0: five cards, 1: seven cards. 2 and 3 are the same, but each player
  // discards one card at the beginning.
  int roomType = 0;
  bool HasSevenCards() const { return roomType & 1; }
  bool HasDiscard() const { return roomType > 1; }
  // Cards that are dealt face-down at the beginning. The player then shows one of them.
  int InitialCardCount() const { return 2 + HasSevenCards() + HasDiscard(); }
  int RoundCount() const { return HasSevenCards() ? 4 : 3; }  // rounds of bets, each after one more card
  int HandSize() const { return HasSevenCards() ? 7 : 5; }
  // Whether the others don't see this card before the end of the hand.
  bool IsFaceDown(int cardIndex) const { return cardIndex < 1 + HasSevenCards() || cardIndex + 1 == HandSize(); }
};

}  // namespace plazio
