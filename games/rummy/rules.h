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

// ---- what the player, a bot and the clock do alike
// Of melds that are to be laid down: the set and the run of each two that need the same card. Only one of them can go.
std::vector<std::pair<RummyMeld, RummyMeld>> GetConflicts(std::vector<RummyMeld> melds);
// Where nothing can be laid off, melds that go take along the cards of the hand that extend them and are in no other
// meld: later they would count. Returns these cards.
RummyCards AddLooseCards(std::vector<RummyMeld>& melds, const RummyCards& hand);

struct RummyCall {  // what somebody ends the hand with
  std::vector<RummyMeld> melds;
  RummyCards layoffs;  // that extend them
  // Three of each meld and, where cards can be laid off, all the others.
  size_t CountCards(bool isChainable) const;
};
constexpr size_t cardsForRummy = 9;
std::optional<RummyCall> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                   bool isChainable);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds, then pairs and neighbours, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);

}  // namespace plazio
