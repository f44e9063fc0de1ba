// Rummy: which cards are melds, which melds a hand holds, what can be laid off, and in which order a hand is shown.
// A meld has three cards or more: a set of one rank, or a run of one suit in which the ace is low.
#pragma once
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

// Cards that extend melds on the table, in the order in which they can be laid off; they are taken out of `cards`.
RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds);

RummyCards GetSortedCardList(const RummyCards& cards);  // melds, then pairs and neighbours, then the rest
RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank);

}  // namespace plazio
