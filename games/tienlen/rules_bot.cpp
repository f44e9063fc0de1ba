#include "games/tienlen/rules_bot.h"

#include <algorithm>

namespace plazio {

namespace {

bool HasAnyTwo(std::span<const CardData> cards) { return std::ranges::any_of(cards, IsTwo); }

// The lowest set of so many cards that may be thrown: by its highest card, then by the next ones downwards.
std::vector<CardData> LowestLegalPlay(const std::vector<CardData>& hand, size_t count, std::span<const CardData> table,
                                      bool mayTakeTwos) {
  if (count > hand.size()) return {};
  // The hand is in ascending order, so what a mask takes from the end is the highest: masks in ascending order, read
  // from the highest card, are sets in ascending order.
  std::vector<bool> taken(hand.size(), false);
  std::fill(taken.end() - static_cast<long>(count), taken.end(), true);  // of the mask: its first place is the highest
  do {
    std::vector<CardData> set;
    for (size_t i = hand.size(); i-- > 0;) {
      if (taken[i]) set.push_back(hand[hand.size() - 1 - i]);
    }
    if ((mayTakeTwos || !HasAnyTwo(set)) && CheckCard(table, set)) return set;
  } while (std::next_permutation(taken.begin(), taken.end()));
  return {};
}

}  // namespace

std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table) {
  std::ranges::stable_sort(hand, SortTienlenCard);
  if (table.empty()) {  // all equals of the lowest card
    std::vector<CardData> lead;
    std::ranges::copy_if(hand, std::back_inserter(lead), [&](auto& card) { return card.number == hand[0].number; });
    return lead;
  }
  const bool isPressed = hand.size() <= 5 || HasAnyTwo(table);  // then twos and cuts are not saved any longer
  std::vector<CardData> answer = LowestLegalPlay(hand, table.size(), table, isPressed);
  for (size_t count : {4, 6, 8}) {
    if (answer.empty() && isPressed && count != table.size()) answer = LowestLegalPlay(hand, count, table, true);
  }
  return answer;
}

}  // namespace plazio
