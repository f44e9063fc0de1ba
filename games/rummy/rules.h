// The rules of rummy: which cards make a meld, which melds a hand has, what can be laid off, and how a hand is sorted.
// A meld has three cards or more: a set of one rank, or a run of one suit in which the ace is low.
#pragma once
#include <optional>

#include "games/rummy/rules_cards.h"

namespace plazio {

// Less-than comparisons. The first is by rank, then by suit from spades (lowest) to hearts. The second is by suit, from
// clubs to spades.
bool RummyCardComparer(const RummyCard& a, const RummyCard& b);
bool RummySuitComparer(const RummyCard& a, const RummyCard& b);

Kimbo::RummyType GetRummyType(const RummyCards& cards);
bool IsARummy(const RummyCards& cards);  // the cards are a meld
// Whether a card makes a meld with its neighbours in `cards`, or would with one more card.
bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards);     // with both neighbours
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards);  // with at least one neighbour
bool IsCanMakeRummyWith(const RummyCard& card, const RummyCards& cards);          // all of them together are a meld

// A meld of three cards, and what extends it.
struct RummyThreeCardsMeld {
  RummyMeld mainMeld;
  RummyCards layoffableCards;  // cards of the hand that extend the meld
};
// Splits a hand into melds so that the fewest cards remain. Blocked melds, which have a stolen card, stay together and
// come first. Leaves in `cards` only those that are in no meld and extend none.
std::vector<RummyThreeCardsMeld> GetAllMeldsOf(RummyCards& cards, const std::vector<RummyMeld>& blockedMelds);

// Takes melds out of `cards`, highest first. If a set and a run need the same card, returns either both, with that card
// as their conflictId, or only the one with more points.
std::vector<RummyMeld> GetAllMeldOfList(RummyCards& cards, bool isHaveConflictMelds, bool isMeldThreeCards);

// Moves cards that extend a meld from `cards` into it, and returns them in the order in which they can be laid off. A
// card that fits a run and a set goes to the run, because another card may follow it there.
RummyCards ExtendMelds(std::vector<RummyMeld>& melds, RummyCards& cards);
RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds);  // does not change the melds
constexpr size_t maxHandSizeForLayOff = 8;  // players with more cards must lay down a meld first

// ---- for players, bots, and moves after a timeout
// One choice of melds that a hand could lay down.
struct MeldCombination {
  std::vector<RummyMeld> melds;
  RummyCards remainingCards;
};
// Returns the combination that leaves the fewest points in the hand. The `given` melds, which have a stolen card or
// were picked, stay whole and come first. `table` has the melds on which cards can be laid off; the result then has
// melds of three, as the other cards can follow. If it is null, each meld includes all cards that extend it.
MeldCombination FindBestMelds(const RummyCards& hand, const std::vector<RummyMeld>& given,
                              const std::vector<RummyMeld>* table);

// Finds a set and a run that need the same card, and returns the set first. Each choice leaves other cards in the hand,
// so the player has to decide. Both have the shared card as their conflictId.
std::optional<std::pair<RummyMeld, RummyMeld>> FindConflictingMelds(const RummyCards& hand,
                                                                    const std::vector<RummyMeld>* table);

// The melds and other cards with which a player declares rummy. That ends the hand.
struct RummyDeclaration {
  std::vector<RummyMeld> melds;
  RummyCards layoffs;  // cards that extend the melds
  // Counts three cards for each meld or, if cards can be laid off, all cards.
  size_t CountCards(bool isChainable) const;
};
constexpr size_t minCardsForRummy = 9;
std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool isChainable);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds, then pairs and neighbours, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);

}  // namespace plazio
