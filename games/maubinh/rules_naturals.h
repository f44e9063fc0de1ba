// Naturals: thirteen cards that win whatever the order of their hands. And the arrangement that the best hands make.
#pragma once
#include <optional>

#include "protocol/TuvoRoomProto.pb.h"
#include "table/poker_sets.h"

namespace plazio {

// Like cards, this and the message of the same name turn into each other by themselves.
struct MBCardArrangement {
  CardList bottomHand, middleHand, topHand;  // five, five and three cards

  MBCardArrangement() = default;
  MBCardArrangement(CardList bottom, CardList middle, CardList top);
  explicit MBCardArrangement(const CardList& cards);  // thirteen or more, from the bottom hand to the top
  MBCardArrangement(const Common::MBCardArrangement& message);
  operator Common::MBCardArrangement() const;

  CardList GetListCard() const;  // in the same order
  int CountCards() const { return static_cast<int>(bottomHand.size() + middleHand.size() + topHand.size()); }
};

struct MBNatural {
  Common::MBNaturalRanking naturalRanking = Common::MB_NONE_RANKING;
  std::optional<MBCardArrangement> cardArrangement;  // how the natural is shown
};

// Three flushes and three straights count only when each hand is one; six pairs and the dragon may lie anyhow.
MBNatural GetNaturalRanking(const MBCardArrangement& arrangement);

// Of any number of cards, anyhow. They are left sorted from the highest down unless they are a dragon.
MBNatural GetNaturalRanking(CardList& cards);

// The same hands, with what makes each of them first.
MBCardArrangement SortHands(const MBCardArrangement& arrangement);

// The bottom hand beats the middle one and that the top, or the thirteen cards are a natural. All else is a foul.
bool IsLegal(const MBCardArrangement& arrangement);

// A foul put right, and no better than it takes: the two large hands lie in their order, and as few cards as possible
// change places between the middle and the top one. Of several ways it is that with the weakest middle hand.
MBCardArrangement MakeLegal(const MBCardArrangement& foul);

// Thirteen cards from the top hand to the bottom: the best hand goes to the bottom, the best of the rest to the middle.
CardList AuToArrangeCards(const CardList& cardList);
MBCardArrangement ArrangeAsBot(CardList cards);  // the same, but a natural is never missed

}  // namespace plazio
