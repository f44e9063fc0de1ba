// Checks, corrects and chooses arrangements of thirteen cards into three rows. Also finds naturals, which are thirteen
// cards that win as a whole, without a comparison of the rows.
#pragma once
#include <optional>

#include "protocol/TuvoRoomProto.pb.h"
#include "table/poker_sets.h"

namespace plazio {

// The three rows of a player's cards, in the order in which they are compared. Many names call a row a hand.
enum MBHandPosition { BottomHand, MiddleHand, TopHand };

// Converts implicitly to and from the message of the same name.
struct MBCardArrangement {
  CardList bottomHand, middleHand, topHand;  // five, five and three cards

  MBCardArrangement() = default;
  MBCardArrangement(CardList bottom, CardList middle, CardList top);
  // `cards` begins with the bottom row and ends with the top row. Throws std::invalid_argument if there are fewer than
  // thirteen.
  explicit MBCardArrangement(const CardList& cards);
  MBCardArrangement(const Common::MBCardArrangement& message);
  operator Common::MBCardArrangement() const;

  CardList GetListCard() const;  // the bottom row is first
  int CountCards() const { return static_cast<int>(bottomHand.size() + middleHand.size() + topHand.size()); }
};

struct MBNatural {  // the defaults mean that there is no natural
  Common::MBNaturalRanking naturalRanking = Common::MB_NONE_RANKING;
  std::optional<MBCardArrangement> cardArrangement;  // the cards in the order to show
};

// Finds the natural of an arrangement. Three flushes need a flush in each row, and three straights need a straight in
// each row. Six pairs and the dragon (one card of each rank) count in any order.
MBNatural GetNaturalRanking(const MBCardArrangement& arrangement);

// Finds the best natural that these cards can make, also from more than thirteen. Sorts `cards` from the highest down,
// unless they are a dragon.
MBNatural GetNaturalRanking(CardList& cards);

// Puts the cards that make a row's ranking first in the row.
MBCardArrangement SortEachRow(const MBCardArrangement& arrangement);

// Returns whether each row beats the one above it, or the cards are a natural. Everything else is a foul.
bool IsLegal(const MBCardArrangement& arrangement);

// Returns a legal arrangement that is no better than necessary. Puts the two large rows in order and exchanges as few
// cards as possible between the middle and the top row. Of several solutions, returns the one with the weakest middle
// row. The server uses this for disconnected players, who can't correct a foul themselves.
MBCardArrangement CorrectFoul(const MBCardArrangement& foul);

// Puts the best combination into the bottom row and the best of the rest into the middle one. Unlike GetListCard,
// returns the cards from the top row to the bottom.
CardList AuToArrangeCards(const CardList& cardList);
// Returns the best natural, or the arrangement of AuToArrangeCards if there is none.
MBCardArrangement ArrangeAsBot(CardList cards);

}  // namespace plazio
