#include "games/tienlen/rules_bot.h"

#include <algorithm>

namespace plazio {

namespace {

bool HasAnyTwo(std::span<const CardData> cards) { return std::ranges::any_of(cards, IsTwo); }

// Returns the lowest set of `count` cards that can be played, or an empty list. Sets are compared by their highest
// card, then by the next ones.
std::vector<CardData> LowestLegalPlay(const std::vector<CardData>& sortedHand, size_t count,
                                      std::span<const CardData> table, bool mayTakeTwos) {
  if (count > sortedHand.size()) return {};
  const std::vector<CardData> highToLow(sortedHand.rbegin(), sortedHand.rend());
  // `taken[i]` says whether highToLow[i] is in the set. std::next_permutation goes from the lowest set to the highest.
  std::vector<bool> taken(highToLow.size(), false);
  std::fill(taken.end() - static_cast<long>(count), taken.end(), true);  // the lowest cards
  do {
    std::vector<CardData> set;
    for (size_t i = highToLow.size(); i-- > 0;) {  // the lowest card first
      if (taken[i]) set.push_back(highToLow[i]);
    }
    if ((mayTakeTwos || !HasAnyTwo(set)) && CheckCard(table, set)) return set;
  } while (std::next_permutation(taken.begin(), taken.end()));
  return {};
}

}  // namespace

std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table) {
  std::ranges::stable_sort(hand, SortTienlenCard);
  if (table.empty()) {  // leads with all cards of the lowest rank
    std::vector<CardData> lead;
    std::ranges::copy_if(hand, std::back_inserter(lead), [&](auto& card) { return card.number == hand[0].number; });
    return lead;
  }
  // With few cards left, or against twos, the bot also plays its own twos, and bombs of another size than the table's
  // cards.
  const bool playsStrongCards = hand.size() <= 5 || HasAnyTwo(table);
  std::vector<CardData> play = LowestLegalPlay(hand, table.size(), table, playsStrongCards);
  if (!playsStrongCards) return play;
  for (size_t bombSize : {4, 6, 8}) {  // only a bomb beats a set of another size
    if (play.empty() && bombSize != table.size()) play = LowestLegalPlay(hand, bombSize, table, /*mayTakeTwos=*/true);
  }
  return play;
}

}  // namespace plazio
