// Finds naturals: thirteen cards that win as a whole, without a comparison of the hands. Also checks, corrects and
// chooses arrangements of cards into three hands.
#pragma once
#include <optional>

#include "protocol/TuvoRoomProto.pb.h"
#include "table/poker_sets.h"

namespace plazio {

// The three hands of a player, in the order in which they are compared.
enum MBHandPosition { BottomHand, MiddleHand, TopHand };

// Converts implicitly to and from the message of the same name.
struct MBCardArrangement {
  CardList bottomHand, middleHand, topHand;  // five, five and three cards

  MBCardArrangement() = default;
  MBCardArrangement(CardList bottom, CardList middle, CardList top);
  // `cards`: at least thirteen, from the bottom hand to the top. Throws std::invalid_argument if there are fewer.
  explicit MBCardArrangement(const CardList& cards);
  MBCardArrangement(const Common::MBCardArrangement& message);
  operator Common::MBCardArrangement() const;

  CardList GetListCard() const;  // from the bottom hand to the top
  int CountCards() const { return static_cast<int>(bottomHand.size() + middleHand.size() + topHand.size()); }
};

struct MBNatural {
  Common::MBNaturalRanking naturalRanking = Common::MB_NONE_RANKING;
  std::optional<MBCardArrangement> cardArrangement;  // the natural's cards as they are shown; empty: no natural
};

// Finds the natural of an arrangement. Three flushes or three straights count only if each hand is one. Six pairs and
// the dragon count in any order.
MBNatural GetNaturalRanking(const MBCardArrangement& arrangement);

// Finds the natural that these cards can make in any order. There can be more than thirteen. Sorts `cards` from the
// highest down, unless they are a dragon.
MBNatural GetNaturalRanking(CardList& cards);

// Sorts each hand so that the cards that make its ranking come first.
MBCardArrangement PutRankingCardsFirst(const MBCardArrangement& arrangement);

// Returns whether the bottom hand beats the middle one and the middle one beats the top, or the cards are a natural.
// Everything else is a foul.
bool IsLegalOrNatural(const MBCardArrangement& arrangement);

// Corrects a foul, but makes it no better than necessary. Puts the two large hands in order, and exchanges as few cards
// as possible between the middle and the top hand. If there are several solutions, returns the one with the weakest
// middle hand.
MBCardArrangement CorrectFoulMinimally(const MBCardArrangement& foul);

// Returns the thirteen cards from the top hand to the bottom. The best hand goes to the bottom, the best of the rest to
// the middle.
CardList AuToArrangeCards(const CardList& cardList);
// Returns the natural that the cards can make, or else the same arrangement as AuToArrangeCards.
MBCardArrangement ArrangeAsBot(CardList cards);

}  // namespace plazio
