// Poker hands: how good a hand of five or three cards is, and which of two is better.
#pragma once
#include <optional>

#include "table/poker_sets.h"

namespace plazio {

struct CardRanking {
  Common::HandRanking handRanking = Common::NONE;
  CardList cards;        // what makes the hand: the pair, the whole flush, or the highest card alone
  CardList fiveCardSet;  // the same and then the others from the highest down, as the hand is laid out
};

// The best hand that these cards hold. An ace-high straight flush is a STRAIGHT_FLUSH like any other.
CardRanking GetCardRank(const CardList& cards);

// An ace-high straight flush as a ROYAL_FLUSH, or none. Comparisons accept it, though no hand is named so by itself.
std::optional<CardRanking> RoyalFlushStraightChecker(const CardList& cards);

// The highest run of so many cards in each suit that has one.
std::vector<CardRanking> GetAllStraightFlush(const CardList& cards, const CardComparer& comparer, size_t countStraight);

std::string ToString(const CardRanking& ranking);  // for logs

// Above 0 when the first is better, 0 for equal hands, whatever their suits. The bottom hand must beat the middle one,
// and that the top: equal hands are a foul.
int CompareHoldemCardRanking(const CardRanking& first, const CardRanking& second,
                             const CardComparer& comparator = pokerCardComparer);

// For ranking players: the suit of the highest card decides between equal hands, and kickers do not count.
int CompareXiToCardRanking(const CardRanking& first, const CardRanking& second);
// The same for two hands of one kind: 1 or -1, and 0 for none.
int CompareSameRank(const CardRanking& first, const CardRanking& second, const CardComparer& comparator);

enum class CardRankingCompareResult { DRAW, WIN };

}  // namespace plazio
