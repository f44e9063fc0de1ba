// The rules of rummy: which cards form melds, which can be laid off, and how a player's cards are sorted.
//
// A meld has three cards or more: a set of one rank, or a run of one suit in which the ace is low. A player may steal
// the previous player's discard if it forms a meld with two of their own cards. This stolen meld must stay together.
//
// In some names, such as IsARummy, a rummy is any meld. Otherwise, a player declares rummy to end the hand.
#pragma once
#include <optional>

#include "games/rummy/rules_cards.h"

namespace plazio {

// Less-than comparison by rank. Cards of the same rank are compared by suit, from spades (lowest) to hearts.
bool RummyCardComparer(const RummyCard& a, const RummyCard& b);
// Less-than comparison by suit, from clubs (lowest) to spades. Cards of the same suit are compared by rank.
bool RummySuitComparer(const RummyCard& a, const RummyCard& b);

Kimbo::RummyType GetRummyType(const RummyCards& cards);  // NONE if the cards are not a meld
bool IsARummy(const RummyCards& cards);                  // whether the cards are a meld
// Returns whether `card` and `cards` together are a meld.
bool IsCanMakeRummyWith(const RummyCard& card, const RummyCards& cards);
// Returns whether `card` could be adjacent in a meld to the card before or after it in `cards`.
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards);
// Unused. Returns whether `card` could be adjacent in a meld to both cards next to it in `cards`.
bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards);

struct RummyThreeCardsMeld {
  RummyMeld mainMeld;          // three cards, or a whole stolen meld
  RummyCards layoffableCards;  // the player's other cards that extend this meld
};
// Quickly splits the cards into melds so that few cards remain. `blockedMelds` are the player's stolen melds. They come
// first and are not split. Removes all melds and the cards that extend them from `cards`.
std::vector<RummyThreeCardsMeld> GetAllMeldsOf(RummyCards& cards, const std::vector<RummyMeld>& blockedMelds);

// Removes melds from `cards` and returns them. If `isMeldThreeCards`, cuts longer melds to three cards.
// `isHaveConflictMelds` decides what happens if a set and a run need the same card. If it is true, returns both, with
// that card as their conflictId. If it is false, returns only the one with more points, which is never cut.
std::vector<RummyMeld> GetAllMeldOfList(RummyCards& cards, bool isHaveConflictMelds, bool isMeldThreeCards);

// Moves each card that extends a meld from `cards` to that meld. Returns these cards in the order in which they can be
// laid off. A card that fits a run and a set goes to the run, because another card may follow it there.
RummyCards ExtendMelds(std::vector<RummyMeld>& melds, RummyCards& cards);
// Removes the cards that extend a meld from `cards` and returns them in the order in which they can be laid off.
RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds);
constexpr size_t maxHandSizeForLayOff = 8;  // players with more cards must lay down a meld first

// ---- for players, bots, and moves after a timeout
// Melds that a player could lay down together.
struct MeldCombination {
  std::vector<RummyMeld> melds;
  RummyCards unplayableCards;  // can be neither laid down nor laid off
};
// Returns the melds that leave the player with the fewest points. `requiredMelds`, such as stolen or picked melds, come
// first and are not split.
//
// `tableMelds` are the melds on the table, or null if the room does not allow laying off. If it is null, each meld
// includes all cards that extend it. Otherwise, melds that are not required have only three cards, because further
// cards can be laid off.
MeldCombination FindBestMelds(const RummyCards& hand, const std::vector<RummyMeld>& requiredMelds,
                              const std::vector<RummyMeld>* tableMelds);

// Returns a set and a run that need the same card, which becomes their conflictId. The player has to choose one of
// them. Returns nothing if there is no such card, or if one choice is clearly better.
std::optional<std::pair<RummyMeld, RummyMeld>> FindOpenMeldChoice(const RummyCards& hand,
                                                                  const std::vector<RummyMeld>* tableMelds);

// The melds and other cards with which a player declares rummy. That ends the hand.
struct RummyDeclaration {
  std::vector<RummyMeld> melds;
  RummyCards layoffs;  // cards that extend the melds
  // Counts all cards if the room allows layoffs, otherwise three of each meld.
  size_t CountCards(bool allowsLayoffs) const;
};
constexpr size_t minMeldedCardsForRummy = 9;  // as RummyDeclaration::CountCards counts them
// Returns nothing if the player can't declare rummy.
std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool allowsLayoffs);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds first, then parts of melds, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);  // sorts by rank or by suit

}  // namespace plazio
