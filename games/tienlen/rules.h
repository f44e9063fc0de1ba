// The rules of Tien len: which cards are a set that can be played, and which set beats which. The server checks each
// play. The client and the bots use the same rules to offer and choose plays.
#pragma once
#include <span>

#include "table/cards.h"

namespace plazio {

constexpr int fullHandSize = 13;  // cards that each player gets

// The kinds of sets. Three or four cards of one rank are also a Pair. A Straight has one, three or four cards of each
// rank. Three or more consecutive pairs are ConsecutivePairs, and all other groups of pairs are UnplayablePairs.
enum class TienlenJocboCategory { None, OneCard, Pair, UnplayablePairs, Straight, ConsecutivePairs };

// Bombs: sets that also beat twos and lower bombs, even if the number of cards differs.
enum class TienlenSpecialjocbo { None, ThreeConsecutivePairs, FourConsecutivePairs, FourCard };

// Combinations of cards ("jocbo") that have an effect of their own or win outright.
enum class TienlenJocbo {
  None,
  // plays that are shown with an effect
  Card2,  // a single two
  Triple,
  Straight34,  // a run of three or four cards
  FourCard,
  OverFiveCard,  // any set of five or more cards
  // combinations that win outright, as soon as they are dealt
  Pair6,          // six pairs
  FourCard2,      // all four twos
  Straight12,     // a straight from the three to the ace
  StraightPair5,  // five consecutive pairs
  DragonStraight  // one card of each rank
};

// Returns the rank's order: 2 for a three, and so on up to 13 for an ace. A two is the highest, with 15. It isn't 14,
// so that no run can go from the ace to the two. Returns -1 for CardNumber::None.
int TienlenCardNumPower(CardNumber number);
// Returns the suit's order: 0 for spades, 1 for clubs, 2 for diamonds, 3 for hearts.
int TienlenCardTypePower(CardShape shape);

// In Point rooms, the loser pays one stake for each point. An ace counts 14, a two 15, other cards their rank.
int PointsOfUnplayedCards(std::span<const CardData> cards);

// Whether `a` is lower than `b`, by rank and then by suit. Can be passed to std::ranges::stable_sort.
bool SortTienlenCard(const CardData& a, const CardData& b);

// Returns the kind of set that these cards make. None and UnplayablePairs can't be played.
TienlenJocboCategory GetTienlenJocbo(std::span<const CardData> cards);
// Returns the kind of bomb. `category` is the result of GetTienlenJocbo(cards).
TienlenSpecialjocbo GetTienlenJocbo(TienlenJocboCategory category, std::span<const CardData> cards);
// Returns the effect with which this play is shown. None for an ordinary play.
TienlenJocbo GetTienlenEffectType(std::span<const CardData> cards);

// Whether these cards contain four consecutive pairs. With them, a player can return to the round after a pass.
bool GetStraight4Pair(std::span<const CardData> hand);

// Whether the selected cards, in any order, can be played on the table's cards, which must be in ascending order. If
// there are none on the table, the player leads.
bool CheckCard(std::span<const CardData> tableCards, std::span<const CardData> selectedCards);

inline bool IsTwo(const CardData& card) { return card.number == CardNumber::CARD_2; }

}  // namespace plazio
