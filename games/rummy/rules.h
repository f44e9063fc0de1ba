// Rummy: which cards are melds, which melds a hand holds, what can be laid off, and in which order a hand is shown.
// A meld has three cards or more: a set of one rank, or a run of one suit in which the ace is low.
#pragma once
#include <optional>

#include "games/rummy/rules_cards.h"

namespace plazio {

// Less-than orders: by rank, spades lowest and hearts highest; by suit, clubs first and spades last.
bool RummyCardComparer(const RummyCard& a, const RummyCard& b);
bool RummySuitComparer(const RummyCard& a, const RummyCard& b);

Kimbo::RummyType GetRummyType(const RummyCards& cards);
bool IsARummy(const RummyCards& cards);
// Of a card in a row: whether it makes a meld with its neighbours there, or would with one card more.
bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards);     // with each of them
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards);  // with one of them
bool IsCanMakeRummyWith(const RummyCard& card, const RummyCards& cards);

// The split of a hand that leaves the fewest cards over. Blocked melds, those with a stolen card, stay together and
// come first. What is left in `cards` belongs to no meld and extends none.
struct RummyThreeCardsMeld {
  RummyMeld mainMeld;
  RummyCards layoffableCards;  // cards of the hand that extend it
};
std::vector<RummyThreeCardsMeld> GetAllMeldsOf(RummyCards& cards, const std::vector<RummyMeld>& blockedMelds);

// Melds from the highest down; what is left in `cards` is in none. Where a set and a run need the same card, either
// both are listed, marked with that card as their conflictId, or only the one with more points.
std::vector<RummyMeld> GetAllMeldOfList(RummyCards& cards, bool isHaveConflictMelds, bool isMeldThreeCards);

// Takes those out of `cards` that extend melds, in the order in which they can be laid off, and puts them there.
// Whoever fits to a run and to a set goes to the run: there another one may follow.
RummyCards ExtendMelds(std::vector<RummyMeld>& melds, RummyCards& cards);
RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds);  // only takes them out
constexpr size_t maxHandSizeForLayOff = 8;  // whoever holds more lays a meld down first

// ---- what the player, a bot and the clock do alike
struct MeldCombination {  // to lay down what a hand has
  std::vector<RummyMeld> melds;
  RummyCards remainingCards;
};
// The way that leaves the fewest points. Melds that are given, with a taken card or picked, stay whole and come first.
// `table` holds the melds on which the rest can be laid off, so that three cards of each are enough; without it every
// meld takes along what extends it.
MeldCombination FindBestMelds(const RummyCards& hand, const std::vector<RummyMeld>& given,
                              const std::vector<RummyMeld>* table);

// A set and a run of which only one can go, and each leaves others behind: the player knows which he wants. Both name
// the card that they need as their conflictId.
std::optional<std::pair<RummyMeld, RummyMeld>> FindConflictingMelds(const RummyCards& hand,
                                                                    const std::vector<RummyMeld>* table);

struct RummyDeclaration {  // what somebody ends the hand with
  std::vector<RummyMeld> melds;
  RummyCards layoffs;  // that extend them
  // Three of each meld and, where cards can be laid off, all the others.
  size_t CountCards(bool isChainable) const;
};
constexpr size_t cardsForRummy = 9;
std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool isChainable);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds, then pairs and neighbours, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);

}  // namespace plazio
