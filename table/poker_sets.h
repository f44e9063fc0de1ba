// Runs and suits among any number of cards: what straights, flushes and naturals are made of.
#pragma once
#include <vector>

#include "protocol/card.h"

namespace plazio {

using CardList = std::vector<Card>;

// By rank and then by suit. Aces are high with the poker comparer and low with the basic one.
CardList SortDescending(CardList cards, const CardComparer& comparer = pokerCardComparer);

// Of each rank the card of the highest suit alone, highest first.
CardList RemoveDuplicate(const CardList& cards);

// The highest run of that many cards, highest first, or an empty list.
CardList GetStraight(const CardList& cards, const CardComparer& comparer, size_t straightCount);

// All cards of each suit that holds at least so many, highest first; so are the suits, by their highest cards.
std::vector<CardList> GetAllFlush(const CardList& cards, size_t minimumNumberOfCardInFlush);

// The list with the higher card where they first differ; of equal ones that of the higher suit. None may be empty. With
// compareSuit the first cards alone decide, suits included. What the best one has beyond maxCardCount is cut off.
std::vector<CardList>::iterator FindHighestList(std::vector<CardList>& lists, bool compareSuit = false,
                                                size_t maxCardCount = 52);
inline auto FindHighestStraight(std::vector<CardList>& straights) { return FindHighestList(straights, false, 5); }

}  // namespace plazio
