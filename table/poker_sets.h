// Finds straights and flushes in any number of cards.
#pragma once
#include <vector>

#include "protocol/card.h"

namespace plazio {

using CardList = std::vector<Card>;

// Sorts by rank, then by suit. Aces are high with pokerCardComparer, and low with basicCardComparer.
CardList SortDescending(CardList cards, const CardComparer& comparer = pokerCardComparer);

// Unused. Returns the card of the highest suit for each rank, from high to low.
CardList RemoveDuplicate(const CardList& cards);

// Returns the highest straight of `straightCount` cards, from high to low, or an empty list.
CardList GetStraight(const CardList& cards, const CardComparer& comparer, size_t straightCount);

// Returns a list for each suit that has at least this many cards. Each list is sorted from high to low. The list with
// the highest card comes first.
std::vector<CardList> GetAllFlush(const CardList& cards, size_t minimumNumberOfCardInFlush);

// Returns the highest list and cuts it to `truncateHighestTo` cards. The lists are compared card by card, by rank. If
// all ranks are equal, the suit of the first card decides. `compareFirstCardsOnly` compares only the first card of each
// list, by rank and then by suit. No list may be empty.
std::vector<CardList>::iterator FindHighestList(std::vector<CardList>& lists, bool compareFirstCardsOnly = false,
                                                size_t truncateHighestTo = 52);

// Returns the highest straight and cuts it to five cards.
inline auto CompareStraights(std::vector<CardList>& straights) {
  return FindHighestList(straights, /*compareFirstCardsOnly=*/false, /*truncateHighestTo=*/5);
}

}  // namespace plazio
