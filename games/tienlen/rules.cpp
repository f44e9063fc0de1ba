// The kind of a set follows from how many cards of each rank it has.
#include "games/tienlen/rules.h"

#include <algorithm>
#include <array>
#include <functional>

namespace plazio {
namespace {

constexpr int lowestPower = 2, highestPower = 15;  // TienlenCardNumPower of a three and of a two

constexpr int indexOfPowerZero = 1;  // a card without a number has the power -1
using RankCounts = std::array<int, indexOfPowerZero + highestPower + 1>;

RankCounts CountCardsByRank(std::span<const CardData> cards) {
  RankCounts counts{};
  for (const CardData& card : cards) ++counts[indexOfPowerZero + TienlenCardNumPower(card.number)];
  return counts;
}

bool AreConsecutive(const RankCounts& counts) {
  const auto first =
      std::find_if(counts.begin() + indexOfPowerZero + lowestPower, counts.end(), [](int n) { return n > 0; });
  const auto gap = std::find(first, counts.end(), 0);
  return std::all_of(gap, counts.end(), [](int n) { return n == 0; });
}

// Whether a bomb beats the table's cards, although they are another kind of set: twos, or a lower bomb.
bool BombBeatsOtherKind(TienlenSpecialjocbo selected, TienlenSpecialjocbo table, bool isSingleTwo, bool isPairOfTwos) {
  using enum TienlenSpecialjocbo;
  switch (selected) {
    case ThreeConsecutivePairs: return isSingleTwo;
    case FourCard: return isSingleTwo || isPairOfTwos || table == ThreeConsecutivePairs;
    case FourConsecutivePairs:
      return isSingleTwo || isPairOfTwos || table == ThreeConsecutivePairs || table == FourCard;
    default: return false;
  }
}

}  // namespace

int TienlenCardNumPower(CardNumber number) {
  switch (number) {
    case CardNumber::CARD_A: return 13;
    case CardNumber::CARD_2: return 15;  // not 14, so that no run goes from the ace to the two
    default: return number > CardNumber::CARD_2 && number < CardNumber::Max ? int(number) : -1;
  }
}

int TienlenCardTypePower(CardShape shape) {
  switch (shape) {
    case CardShape::Spade: return 0;
    case CardShape::Clover: return 1;
    case CardShape::Dia: return 2;
    case CardShape::Heart: return 3;
    default: return -1;
  }
}

int PointsOfUnplayedCards(std::span<const CardData> cards) {
  int sum = 0;
  for (const CardData& card : cards) {
    const int rank = int(card.number) + 1;  // 1 for an ace
    sum += rank <= 2 ? rank + 13 : rank;
  }
  return sum;
}

bool SortTienlenCard(const CardData& a, const CardData& b) {
  const int powerA = TienlenCardNumPower(a.number), powerB = TienlenCardNumPower(b.number);
  return powerA != powerB ? powerA < powerB : TienlenCardTypePower(a.type) < TienlenCardTypePower(b.type);
}

TienlenJocboCategory GetTienlenJocbo(std::span<const CardData> cards) {
  using enum TienlenJocboCategory;
  if (cards.empty()) return None;
  if (cards.size() == 1) return OneCard;
  const RankCounts counts = CountCardsByRank(cards);
  const int rankCount = int(std::ranges::count_if(counts, [](int n) { return n > 0; }));
  if (rankCount == 1) return Pair;  // also for three or four cards
  const int cardsPerRank = int(cards.size()) / rankCount;
  const bool areCountsEqual = std::ranges::all_of(counts, [&](int n) { return n == 0 || n == cardsPerRank; });
  if (!areCountsEqual) return None;
  const bool areConsecutive = rankCount >= 3 && AreConsecutive(counts);
  if (cardsPerRank == 2) return areConsecutive ? ConsecutivePairs : UnplayablePairs;
  return areConsecutive ? Straight : None;
}

TienlenSpecialjocbo GetTienlenJocbo(TienlenJocboCategory category, std::span<const CardData> cards) {
  using enum TienlenSpecialjocbo;
  if (category == TienlenJocboCategory::Pair && cards.size() == 4) return FourCard;
  if (category == TienlenJocboCategory::ConsecutivePairs && cards.size() == 6) return ThreeConsecutivePairs;
  if (category == TienlenJocboCategory::ConsecutivePairs && cards.size() == 8) return FourConsecutivePairs;
  return None;
}

TienlenJocbo GetTienlenEffectType(std::span<const CardData> cards) {
  using enum TienlenJocbo;
  const size_t count = cards.size();
  const TienlenJocboCategory category = GetTienlenJocbo(cards);
  if (category == TienlenJocboCategory::Straight && count <= 4) return Straight34;
  if (category == TienlenJocboCategory::Pair && count == 3) return Triple;
  if (category == TienlenJocboCategory::Pair && count == 4) return FourCard;
  if (category == TienlenJocboCategory::OneCard && IsTwo(cards.front())) return Card2;
  return count >= 5 ? OverFiveCard : None;
}

bool GetStraight4Pair(std::span<const CardData> hand) {
  const RankCounts counts = CountCardsByRank(hand);
  const std::array fourPairs{2, 2, 2, 2};
  return std::search(counts.begin() + indexOfPowerZero + lowestPower, counts.end(), fourPairs.begin(), fourPairs.end(),
                     std::greater_equal()) != counts.end();
}

bool CheckCard(std::span<const CardData> tableCards, std::span<const CardData> selectedCards) {
  using enum TienlenJocboCategory;
  const TienlenJocboCategory selected = GetTienlenJocbo(selectedCards);
  if (selected == None) return false;
  if (tableCards.empty()) return selected != UnplayablePairs;

  const TienlenJocboCategory table = GetTienlenJocbo(tableCards);
  const TienlenSpecialjocbo selectedSpecial = GetTienlenJocbo(selected, selectedCards);
  const TienlenSpecialjocbo tableSpecial = GetTienlenJocbo(table, tableCards);
  const bool areTwos = IsTwo(tableCards.front());
  if (BombBeatsOtherKind(selectedSpecial, tableSpecial, table == OneCard && areTwos,
                         table == Pair && tableCards.size() == 2 && areTwos)) {
    return true;
  }

  // The same category and number of cards also mean the same kind of bomb.
  if (selected != table || selectedCards.size() != tableCards.size()) return false;
  const CardData& highestOnTable = tableCards.back();  // the table's cards are in ascending order
  const CardData& highestSelected = *std::ranges::max_element(selectedCards, SortTienlenCard);
  return SortTienlenCard(highestOnTable, highestSelected);
}

}  // namespace plazio
