// Ranks and compares poker hands of five or three cards.
#pragma once
#include <optional>

#include "table/poker_sets.h"

namespace plazio {

struct CardRanking {
  Common::HandRanking handRanking = Common::NONE;  // NONE if there are no cards
  CardList cards;        // the combination: the pair, the whole flush, or only the highest card
  CardList fiveCardSet;  // the same cards, then the kickers from high to low; at most five
};

// Returns the best hand in these cards. An ace-high straight flush counts as STRAIGHT_FLUSH, not as ROYAL_FLUSH.
CardRanking GetCardRank(const CardList& cards);

// Returns the highest straight of `countStraight` cards in each suit that has one. Skips suits with fewer than five
// cards.
std::vector<CardRanking> GetAllStraightFlush(const CardList& cards, const CardComparer& comparer, size_t countStraight);

std::string ToString(const CardRanking& ranking);  // for logs

// For Mau binh. Returns a number above 0 if the first hand is better, and 0 if both are equal. Suits don't count.
int CompareHoldemCardRanking(const CardRanking& first, const CardRanking& second,
                             const CardComparer& comparator = pokerCardComparer);

// For Xi to. Returns a number above 0 if the first hand is better. Kickers don't count. Between equal hands, the suit
// of the highest card decides. But of two equal straight flushes, the second always wins.
int CompareXiToCardRanking(const CardRanking& first, const CardRanking& second);

// Compares two hands with the same ranking, as CompareXiToCardRanking does. Returns 1 if the first hand is better,
// otherwise -1, or 0 if a hand has no cards.
int CompareSameRank(const CardRanking& first, const CardRanking& second, const CardComparer& comparator);

// ---- not used by the app
// Returns a ROYAL_FLUSH if the best hand is an ace-high straight flush. Comparisons accept this ranking, but
// GetCardRank never returns it.
std::optional<CardRanking> RoyalFlushStraightChecker(const CardList& cards);
enum class CardRankingCompareResult { DRAW, WIN };

}  // namespace plazio
