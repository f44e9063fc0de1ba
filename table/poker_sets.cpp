#include "table/poker_sets.h"

#include <algorithm>

namespace plazio {

CardList SortDescending(CardList cards, const CardComparer& comparer) {
  std::ranges::stable_sort(cards, [&](const Card& a, const Card& b) { return comparer(b, a); });
  return cards;
}

CardList RemoveDuplicate(const CardList& cards) {
  CardList sorted = SortDescending(cards);
  const auto repeated = std::ranges::unique(sorted, {}, &Card::cardRank);
  sorted.erase(repeated.begin(), repeated.end());
  return sorted;
}

CardList GetStraight(const CardList& cards, const CardComparer& comparer, size_t straightCount) {
  CardList run;
  for (const Card& card : SortDescending(cards, comparer)) {
    if (!run.empty()) {
      const int step = comparer.GetCardRankOrder(run.back()) - comparer.GetCardRankOrder(card);
      if (step == 0) continue;  // only the highest suit of each rank counts
      if (step != 1) run.clear();
    }
    run.push_back(card);
    if (run.size() == straightCount) return run;
  }
  return {};
}

std::vector<CardList> GetAllFlush(const CardList& cards, size_t minimumNumberOfCardInFlush) {
  std::vector<CardList> suits;
  for (const Card& card : SortDescending(cards)) {
    const auto suit =
        std::ranges::find(suits, card.cardSuit, [](const CardList& sameSuit) { return sameSuit[0].cardSuit; });
    if (suit == suits.end()) {
      suits.push_back({card});
    } else {
      suit->push_back(card);
    }
  }
  std::erase_if(suits, [&](const CardList& sameSuit) { return sameSuit.size() < minimumNumberOfCardInFlush; });
  return suits;
}

std::vector<CardList>::iterator FindHighestList(std::vector<CardList>& lists, bool compareFirstCardsOnly,
                                                size_t truncateHighestTo) {
  const auto rank = [](const Card& card) { return pokerCardComparer.GetCardRankOrder(card); };
  const auto best = std::ranges::max_element(lists, [&](const CardList& a, const CardList& b) {
    if (compareFirstCardsOnly) return pokerCardComparer(a[0], b[0]);
    const auto byRank = std::lexicographical_compare_three_way(
        a.begin(), a.end(), b.begin(), b.end(), [&](const Card& x, const Card& y) { return rank(x) <=> rank(y); });
    return byRank != 0 ? byRank < 0 : pokerCardComparer(a[0], b[0]);
  });
  if (best != lists.end() && best->size() > truncateHighestTo) best->resize(truncateHighestTo);
  return best;
}

}  // namespace plazio
