// There is one checker for each combination. It returns nothing if the cards don't contain this combination.
#include "table/poker_hands.h"

#include <algorithm>
#include <optional>

namespace plazio {
namespace {

constexpr size_t handSize = 5;
constexpr CardComparer aceHighThenLow[] = {pokerCardComparer, basicCardComparer};

CardRanking MakeRanking(Common::HandRanking handRanking, CardList cards, const CardList& kickers = {}) {
  CardList set(cards.begin(), cards.begin() + std::min(cards.size(), handSize));
  for (size_t i = 0; i < kickers.size() && set.size() < handSize; ++i) set.push_back(kickers[i]);
  return {handRanking, std::move(cards), std::move(set)};
}

// Finds the highest rank with this many cards. Removes its cards from `sorted` and returns them.
CardList TakeHighestRankWithCountBetween(CardList& sorted, size_t minCount, size_t maxCount) {
  for (auto first = sorted.begin(); first != sorted.end();) {
    const auto last = std::find_if(first, sorted.end(), [&](const Card& c) { return c.cardRank != first->cardRank; });
    const size_t count = last - first;
    if (count >= minCount && count <= maxCount) {
      CardList taken(first, last);
      sorted.erase(first, last);
      return taken;
    }
    first = last;
  }
  return {};
}
CardList TakeHighestRankWithCount(CardList& sorted, size_t count) {
  return TakeHighestRankWithCountBetween(sorted, count, count);
}

std::optional<CardRanking> FindOfAKind(Common::HandRanking handRanking, const CardList& cards, size_t count) {
  CardList rest = SortDescending(cards);
  CardList taken = TakeHighestRankWithCount(rest, count);
  if (taken.empty()) return {};
  return MakeRanking(handRanking, std::move(taken), rest);
}

std::optional<CardRanking> HighCardChecker(const CardList& cards) {
  if (cards.empty()) return {};
  const CardList sorted = SortDescending(cards);
  return MakeRanking(Common::HIGH_CARD, {sorted[0]}, {sorted.begin() + 1, sorted.end()});
}

std::optional<CardRanking> PairChecker(const CardList& cards) { return FindOfAKind(Common::PAIR, cards, 2); }

std::optional<CardRanking> ThreeOfAKindChecker(const CardList& cards) {
  return FindOfAKind(Common::THREE_A_KIND, cards, 3);
}

std::optional<CardRanking> FourOfAKindChecker(const CardList& cards) {
  return FindOfAKind(Common::FOUR_A_KIND, cards, 4);
}

std::optional<CardRanking> TwoPairChecker(const CardList& cards) {
  CardList rest = SortDescending(cards);
  CardList higher = TakeHighestRankWithCount(rest, 2);
  const CardList lower = TakeHighestRankWithCount(rest, 2);
  if (lower.empty()) return {};
  higher.insert(higher.end(), lower.begin(), lower.end());
  return MakeRanking(Common::TWO_PAIRS, std::move(higher), rest);
}

std::optional<CardRanking> FullHouseChecker(const CardList& cards) {
  CardList rest = SortDescending(cards);
  CardList house = TakeHighestRankWithCount(rest, 3);
  // The pair can be part of another triple.
  const CardList pair = TakeHighestRankWithCountBetween(rest, /*minCount=*/2, /*maxCount=*/3);
  if (house.empty() || pair.empty()) return {};
  house.insert(house.end(), pair.begin(), pair.begin() + 2);
  return MakeRanking(Common::FULL_HOUSE, std::move(house));
}

std::optional<CardRanking> FlushChecker(const CardList& cards) {
  auto flushes = GetAllFlush(cards, handSize);
  if (flushes.empty()) return {};
  return MakeRanking(Common::FLUSH, *FindHighestList(flushes));
}

std::optional<CardRanking> StraightChecker(const CardList& cards) {
  for (const CardComparer& comparer : aceHighThenLow) {
    CardList straight = GetStraight(cards, comparer, handSize);
    if (!straight.empty()) return MakeRanking(Common::STRAIGHT, std::move(straight));
  }
  return {};
}

std::optional<CardRanking> StraightFlushChecker(const CardList& cards) {
  for (const CardComparer& comparer : aceHighThenLow) {
    std::vector<CardList> straights;
    for (auto& ranking : GetAllStraightFlush(cards, comparer, handSize)) straights.push_back(std::move(ranking.cards));
    if (straights.empty()) continue;
    const CardList& highest = *CompareStraights(straights);
    return MakeRanking(Common::STRAIGHT_FLUSH, highest);
  }
  return {};
}

}  // namespace

std::vector<CardRanking> GetAllStraightFlush(const CardList& cards, const CardComparer& comparer,
                                             size_t countStraight) {
  std::vector<CardRanking> rankings;
  for (const CardList& flush : GetAllFlush(cards, handSize)) {
    CardList straight = GetStraight(flush, comparer, countStraight);
    if (!straight.empty()) rankings.push_back(MakeRanking(Common::STRAIGHT_FLUSH, std::move(straight)));
  }
  return rankings;
}

CardRanking GetCardRank(const CardList& cards) {
  // from the best combination to the lowest
  for (const auto checker : {StraightFlushChecker, FourOfAKindChecker, FullHouseChecker, FlushChecker, StraightChecker,
                             ThreeOfAKindChecker, TwoPairChecker, PairChecker, HighCardChecker}) {
    if (auto ranking = checker(cards)) return *ranking;
  }
  return {};
}

int CompareHoldemCardRanking(const CardRanking& first, const CardRanking& second, const CardComparer& comparator) {
  if (first.handRanking != second.handRanking) return first.handRanking - second.handRanking;
  // Both sets begin with the cards of the combination; the kickers follow. A card that the shorter set lacks counts as
  // a two.
  const auto order = [&](const CardList& set, size_t i) {
    return i < set.size() ? comparator.GetCardRankOrder(set[i]) : 0;
  };
  for (size_t i = 0; i < std::max(first.fiveCardSet.size(), second.fiveCardSet.size()); ++i) {
    const int difference = order(first.fiveCardSet, i) - order(second.fiveCardSet, i);
    if (difference != 0) return difference;
  }
  return 0;
}

int CompareXiToCardRanking(const CardRanking& first, const CardRanking& second) {
  if (first.handRanking != second.handRanking) return first.handRanking - second.handRanking;
  return CompareSameRank(first, second, pokerCardComparer);
}

int CompareSameRank(const CardRanking& first, const CardRanking& second, const CardComparer& comparator) {
  if (first.cards.empty() || second.cards.empty()) return 0;
  for (size_t i = 0; i < std::min(first.cards.size(), second.cards.size()); ++i) {
    const int difference = comparator.GetCardRankOrder(first.cards[i]) - comparator.GetCardRankOrder(second.cards[i]);
    if (difference != 0) return difference > 0 ? 1 : -1;
  }
  switch (first.handRanking) {
    case Common::THREE_A_KIND:
    case Common::FULL_HOUSE:
    case Common::FOUR_A_KIND:
    case Common::STRAIGHT_FLUSH:
      // In one deck, only straight flushes can still be equal here. Their suits don't count; the first hand loses.
      return -1;
    default: return comparator(second.cards[0], first.cards[0]) ? 1 : -1;  // the ranks are equal, so the suit decides
  }
}

std::string ToString(const CardRanking& ranking) {
  // In the order of Common::HandRanking.
  constexpr const char* names[] = {"None",  "HighCard",  "Pair",      "TwoPairs",      "ThreeAKind", "Straight",
                                   "Flush", "FullHouse", "FourAKind", "StraightFlush", "RoyalFlush"};
  std::string text = std::string("Hand Ranking: ") + names[ranking.handRanking] + '\t';
  for (const Card& card : ranking.fiveCardSet) text += " { " + card.GetName() + " } ";
  return text;
}

// unused
std::optional<CardRanking> RoyalFlushStraightChecker(const CardList& cards) {
  CardRanking ranking = GetCardRank(cards);
  if (ranking.handRanking != Common::STRAIGHT_FLUSH || ranking.cards[0].cardRank != Common::ACE) return {};
  ranking.handRanking = Common::ROYAL_FLUSH;
  return ranking;
}

}  // namespace plazio
