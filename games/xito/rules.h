// The rules of Xi to: how cards are ranked, and how many cards and rounds each kind of room has. The deck has 52 cards.
#pragma once
#include "protocol/room_types.h"
#include "table/cards.h"
#include "table/poker_hands.h"

namespace plazio {

struct XitoCombination {  // the best combination in a player's cards
  JocboType jocbo = JocboType::None;
  std::vector<CardData> bestFiveCards = {};  // fewer if the player has fewer cards; begins with the combination
  CardRanking ranking;                       // what IsBetterXitoHand compares
};

XitoCombination EvaluateXitoHand(std::span<const CardData> cards);  // `cards` may be any number of cards
// Two hands from one deck are never equal.
bool IsBetterXitoHand(const XitoCombination& one, const XitoCombination& two);

struct XitoMode {
  int roomType = fiveCardRoom;                         // a XitoRoomType
  bool HasSevenCards() const { return roomType & 1; }  // these types have odd numbers
  bool HasDiscard() const { return roomType >= fiveCardRoomWithDiscard; }
  // Number of cards that are dealt face-down at the beginning. Each player then shows one of them and, with
  // HasDiscard, discards another one.
  int InitialCardCount() const { return 2 + HasSevenCards() + HasDiscard(); }
  int BettingRoundCount() const { return HasSevenCards() ? 4 : 3; }  // each round begins with one more card
  int HandSize() const { return HasSevenCards() ? 7 : 5; }
  // Whether the other players can't see this card until the result.
  bool IsFaceDown(int cardIndex) const { return cardIndex < 1 + HasSevenCards() || cardIndex + 1 == HandSize(); }
};

}  // namespace plazio
