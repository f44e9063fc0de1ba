// The rules of rummy: which cards make a meld, which melds a hand has, what can be laid off, and how a hand is sorted.
// A meld has three cards or more: a set of one rank, or a run of one suit in which the ace is low. A stolen card is one
// that a player has taken from the previous player's discards. It forms a stolen meld with two cards of the hand, and
// these cards must stay together.
#pragma once
#include <optional>

#include "games/rummy/rules_cards.h"

namespace plazio {

// Less-than comparison by rank. Cards of the same rank are compared by suit, from spades (lowest) to hearts.
bool RummyCardComparer(const RummyCard& a, const RummyCard& b);
// Less-than comparison by suit, from clubs (lowest) to spades. Cards of the same suit are compared by rank.
bool RummySuitComparer(const RummyCard& a, const RummyCard& b);

Kimbo::RummyType GetRummyType(const RummyCards& cards);  // SET or RUN; NONE: the cards are not a meld
bool IsARummy(const RummyCards& cards);                  // returns whether the cards are a meld
// Returns whether `card` and `cards` together are a meld.
bool IsCanMakeRummyWith(const RummyCard& card, const RummyCards& cards);
// Not used. Returns whether `card` could be in a meld with the card before it in `cards`, and also with the one after.
bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards);
// Returns whether `card` could be in a meld with the card before it in `cards`, or with the card after it.
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards);

struct RummyThreeCardsMeld {
  RummyMeld mainMeld;          // three cards, or a whole stolen meld
  RummyCards layoffableCards;  // other cards of the hand that extend this meld
};
// Splits a hand into melds so that the fewest cards remain. `blockedMelds` are the stolen melds of the hand. They are
// not split, and they come first. Removes the cards of all melds from `cards`, and also the cards that extend a meld.
std::vector<RummyThreeCardsMeld> GetAllMeldsOf(RummyCards& cards, const std::vector<RummyMeld>& blockedMelds);

// Removes melds from `cards` and returns them, the highest first. `isMeldThreeCards`: cuts longer melds to three cards.
// If a set and a run need the same card, `isHaveConflictMelds` decides: true returns both, with that card as their
// conflictId; false returns only the one with more points, which is never cut to three cards.
std::vector<RummyMeld> GetAllMeldOfList(RummyCards& cards, bool isHaveConflictMelds, bool isMeldThreeCards);

// Moves cards that extend a meld from `cards` into it, and returns them in the order in which they can be laid off. A
// card that fits a run and a set goes to the run, because another card may follow it there.
RummyCards ExtendMelds(std::vector<RummyMeld>& melds, RummyCards& cards);
// Removes the cards that extend a meld from `cards`, and returns them in the order in which they can be laid off.
RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds);
constexpr size_t maxHandSizeForLayOff = 8;  // players with more cards must lay down a meld first

// ---- for players, bots, and moves after a timeout
// One choice of melds that a hand could lay down.
struct MeldCombination {
  std::vector<RummyMeld> melds;
  RummyCards cardsLeftInHand;  // can be neither laid down nor laid off
};
// Returns the combination that leaves the fewest points in the hand. It contains all `requiredMelds`, such as stolen
// melds or those that the player has picked; they come first and are not split.
// `tableMelds`: the melds on the table, or null if the room does not allow laying off. If it is null, each meld of the
// result includes all cards that extend it. Otherwise, melds that are not required have only three cards, because
// cards that extend them can be laid off.
MeldCombination FindMeldsLeavingFewestPoints(const RummyCards& hand, const std::vector<RummyMeld>& requiredMelds,
                                             const std::vector<RummyMeld>* tableMelds);

// Finds a set and a run that need the same card, and returns the set first. The player has to choose one of them,
// because each leaves other cards in the hand. Both have the shared card as their conflictId.
std::optional<std::pair<RummyMeld, RummyMeld>> FindChoiceBetweenSetAndRun(const RummyCards& hand,
                                                                          const std::vector<RummyMeld>* tableMelds);

// The melds and other cards with which a player declares rummy. That ends the hand.
struct RummyDeclaration {
  std::vector<RummyMeld> melds;
  RummyCards layoffs;  // cards that extend the melds
  // Returns how many cards count for the rummy: if the room allows layoffs, all cards, otherwise three of each meld.
  size_t CountCards(bool allowsLayoffs) const;
};
constexpr size_t minCardsForRummy = 9;  // as RummyDeclaration::CountCards counts them
// Returns the melds and layoffs with which the player can declare rummy now; empty if that is not possible.
std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool allowsLayoffs);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds first, then parts of melds, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);  // by rank, or by suit

}  // namespace plazio
