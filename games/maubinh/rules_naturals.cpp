#include "games/maubinh/rules_naturals.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "table/poker_hands.h"

namespace plazio {
namespace {

constexpr size_t largeHandSize = 5;
constexpr size_t topHandSize = 3;
constexpr size_t cardsPerPlayer = 13;

CardList Without(CardList cards, const CardList& taken) {
  for (const Card& card : taken) {
    const auto found = std::ranges::find(cards, card);
    if (found != cards.end()) cards.erase(found);
  }
  return cards;
}

CardList TakeFirst(CardList& cards, size_t count) {
  CardList taken(cards.begin(), cards.begin() + count);
  cards.erase(cards.begin(), cards.begin() + count);
  return taken;
}

// A dragon has one card of each rank. The suits don't matter.
std::optional<MBNatural> DragonFlushChecker(const CardList& cards) {
  const CardList run = GetStraight(cards, pokerCardComparer, cardsPerPlayer);
  if (run.empty()) return {};
  return MBNatural{Common::DRAGON_STRAIGHT, MBCardArrangement(run)};
}

// Four cards of a rank count as two pairs.
int CountPairs(const CardList& cards) {
  std::map<Common::CardRank, int> counts;
  for (const Card& card : cards) ++counts[card.cardRank];
  int pairs = 0;
  for (const auto& [rank, count] : counts) pairs += count / 2;
  return pairs;
}

std::optional<MBNatural> SixPairsChecker(const CardList& cards) {
  if (CountPairs(cards) != 6 || cards.size() < cardsPerPlayer) return {};
  return MBNatural{Common::SIX_PAIRS, MBCardArrangement(cards)};
}

std::optional<MBNatural> ThreeFlushesChecker(const CardList& cards) {
  auto flushes = GetAllFlush(cards, topHandSize);  // at most one for each suit
  size_t usableCards = 0;
  for (const CardList& flush : flushes) {
    // Only these numbers of cards fill whole rows of three and five cards.
    constexpr size_t splittableSizes[] = {3, 5, 8, 10, 13};
    if (std::ranges::count(splittableSizes, flush.size())) usableCards += flush.size();
  }
  if (usableCards < cardsPerPlayer) return {};

  MBNatural natural{Common::THREE_FLUSHES, MBCardArrangement{}};
  auto& [bottom, middle, top] = *natural.cardArrangement;
  while (bottom.size() + middle.size() + top.size() < cardsPerPlayer) {
    const auto best = FindHighestList(flushes);
    const bool isForTopRow = best->size() == topHandSize;  // three cards are too few for the other rows
    CardList& largeHand = bottom.empty() ? bottom : middle;
    CardList& hand = isForTopRow ? top : largeHand;
    const size_t size = isForTopRow ? topHandSize : largeHandSize;
    // With more than thirteen cards, the row may already be full, or the flush too short for it.
    if (!hand.empty() || best->size() < size) return {};
    hand = TakeFirst(*best, size);
    if (best->empty()) flushes.erase(best);
  }
  return natural;
}

// For each card, adds the straight of `count` cards that goes down from it, if there is one. Of several cards of the
// same rank, uses the one with the highest suit.
void AddOneStraightPerCard(std::vector<CardList>& straights, const CardList& cards, const CardComparer& comparer,
                           size_t count) {
  const CardList sorted = SortDescending(cards, comparer);
  const auto order = [&](const Card& card) { return comparer.GetCardRankOrder(card); };
  for (auto start = sorted.begin(); start != sorted.end(); ++start) {
    CardList run{*start};
    for (auto card = start + 1; card != sorted.end() && run.size() < count; ++card) {
      const int step = order(run.back()) - order(*card);
      if (step > 1) break;
      if (step == 1) run.push_back(*card);
    }
    if (run.size() == count) straights.push_back(std::move(run));
  }
}

// First counts the ace as the highest rank, then as the lowest. Straights without an ace are found both times.
std::vector<CardList> GetPossibleStraights(const CardList& cards, size_t count) {
  std::vector<CardList> straights;
  AddOneStraightPerCard(straights, cards, pokerCardComparer, count);
  AddOneStraightPerCard(straights, cards, basicCardComparer, count);
  return straights;
}

std::optional<MBNatural> ThreeStraightsChecker(const CardList& cards) {
  for (const CardList& bottom : GetPossibleStraights(cards, largeHandSize)) {
    const CardList rest = Without(cards, bottom);
    for (const CardList& middle : GetPossibleStraights(rest, largeHandSize)) {
      const auto tops = GetPossibleStraights(Without(rest, middle), topHandSize);
      if (tops.empty()) continue;
      return MBNatural{Common::THREE_STRAIGHTS, MBCardArrangement{bottom, middle, tops[0]}};
    }
  }
  return {};
}

bool HasFlush(const CardList& hand, size_t count) { return !GetAllFlush(hand, count).empty(); }
bool HasStraight(const CardList& hand, size_t count) { return !GetPossibleStraights(hand, count).empty(); }

// Returns the best middle row that makes a legal arrangement. Needed if the best combination of the remaining cards
// makes a foul, such as a straight that is equal to the one at the bottom.
CardList FindBestMiddleRow(const CardList& bottom, const CardList& rest) {
  CardRanking best;
  for (size_t i = 0; i < rest.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      for (size_t k = 0; k < j; ++k) {
        const CardList top{rest[i], rest[j], rest[k]};
        const CardRanking middle = GetCardRank(Without(rest, top));
        const bool isBetter = CompareHoldemCardRanking(middle, best) > 0;
        if (isBetter && IsLegal({bottom, middle.fiveCardSet, top})) best = middle;
      }
    }
  }
  return best.fiveCardSet;
}

}  // namespace

MBCardArrangement::MBCardArrangement(CardList bottom, CardList middle, CardList top)
    : bottomHand(std::move(bottom)), middleHand(std::move(middle)), topHand(std::move(top)) {}

MBCardArrangement::MBCardArrangement(const CardList& cards) {
  if (cards.size() < cardsPerPlayer) throw std::invalid_argument("three hands need thirteen cards");
  const auto first = cards.begin();
  bottomHand = {first, first + 5};
  middleHand = {first + 5, first + 10};
  topHand = {first + 10, first + 13};
}

MBCardArrangement::MBCardArrangement(const Common::MBCardArrangement& message)
    : bottomHand(message.bottomhand().cards().begin(), message.bottomhand().cards().end()),
      middleHand(message.middlehand().cards().begin(), message.middlehand().cards().end()),
      topHand(message.tophand().cards().begin(), message.tophand().cards().end()) {}

MBCardArrangement::operator Common::MBCardArrangement() const {
  Common::MBCardArrangement message;
  *message.mutable_bottomhand()->mutable_cards() = {bottomHand.begin(), bottomHand.end()};
  *message.mutable_middlehand()->mutable_cards() = {middleHand.begin(), middleHand.end()};
  *message.mutable_tophand()->mutable_cards() = {topHand.begin(), topHand.end()};
  return message;
}

CardList MBCardArrangement::GetListCard() const {
  CardList cards = bottomHand;
  cards.insert(cards.end(), middleHand.begin(), middleHand.end());
  cards.insert(cards.end(), topHand.begin(), topHand.end());
  return cards;
}

MBNatural GetNaturalRanking(const MBCardArrangement& arrangement) {
  const CardList& bottom = arrangement.bottomHand;
  const CardList& middle = arrangement.middleHand;
  const CardList& top = arrangement.topHand;
  const CardList cards = arrangement.GetListCard();
  // Only the highest natural counts, so it is checked first.
  if (auto dragon = DragonFlushChecker(cards)) return *dragon;
  if (CountPairs(cards) == 6) return {Common::SIX_PAIRS, arrangement};
  if (HasFlush(bottom, largeHandSize) && HasFlush(middle, largeHandSize) && HasFlush(top, topHandSize)) {
    return {Common::THREE_FLUSHES, arrangement};
  }
  if (HasStraight(bottom, largeHandSize) && HasStraight(middle, largeHandSize) && HasStraight(top, topHandSize)) {
    return {Common::THREE_STRAIGHTS, arrangement};
  }
  return {};
}

MBNatural GetNaturalRanking(CardList& cards) {
  if (auto natural = DragonFlushChecker(cards)) return *natural;
  cards = SortDescending(std::move(cards));
  if (auto natural = SixPairsChecker(cards)) return *natural;
  if (auto natural = ThreeFlushesChecker(cards)) return *natural;
  if (auto natural = ThreeStraightsChecker(cards)) return *natural;
  return {};
}

MBCardArrangement SortEachRow(const MBCardArrangement& arrangement) {
  return {GetCardRank(arrangement.bottomHand).fiveCardSet, GetCardRank(arrangement.middleHand).fiveCardSet,
          GetCardRank(arrangement.topHand).fiveCardSet};
}

bool IsLegal(const MBCardArrangement& arrangement) {
  const CardRanking middle = GetCardRank(arrangement.middleHand);
  return (CompareHoldemCardRanking(GetCardRank(arrangement.bottomHand), middle) > 0 &&
          CompareHoldemCardRanking(middle, GetCardRank(arrangement.topHand)) > 0) ||
         GetNaturalRanking(arrangement).naturalRanking != Common::MB_NONE_RANKING;
}

MBCardArrangement CorrectFoul(const MBCardArrangement& foul) {
  std::vector<MBCardArrangement> candidates{foul};
  // Each pass tries arrangements with one more exchange.
  for (size_t exchanges = 0; exchanges <= topHandSize; ++exchanges) {
    std::optional<MBCardArrangement> weakestLegal;  // the legal candidate with the weakest middle row
    std::vector<MBCardArrangement> nextCandidates;  // after one more exchange
    for (MBCardArrangement& candidate : candidates) {
      if (CompareHoldemCardRanking(GetCardRank(candidate.middleHand), GetCardRank(candidate.bottomHand)) > 0) {
        std::swap(candidate.middleHand, candidate.bottomHand);
      }
      const auto isWeakest = [&] {
        return !weakestLegal ||
               CompareHoldemCardRanking(GetCardRank(candidate.middleHand), GetCardRank(weakestLegal->middleHand)) < 0;
      };
      if (IsLegal(candidate) && isWeakest()) weakestLegal = candidate;
      if (weakestLegal) continue;  // no more exchanges are needed
      for (size_t middle = 0; middle < largeHandSize; ++middle) {
        for (size_t top = 0; top < topHandSize; ++top) {
          MBCardArrangement& next = nextCandidates.emplace_back(candidate);
          std::swap(next.middleHand[middle], next.topHand[top]);
        }
      }
    }
    if (weakestLegal) return *weakestLegal;
    candidates = std::move(nextCandidates);
  }
  // Happens only if two rows are equal and no exchange can make them different.
  return ArrangeAsBot(foul.GetListCard());
}

CardList AuToArrangeCards(const CardList& cardList) {
  const CardList bottom = GetCardRank(cardList).fiveCardSet;
  const CardList rest = Without(cardList, bottom);
  CardList middle = GetCardRank(rest).fiveCardSet;
  if (!IsLegal({bottom, middle, Without(rest, middle)})) middle = FindBestMiddleRow(bottom, rest);

  CardList cards = SortDescending(Without(rest, middle));
  std::ranges::reverse(cards);
  cards.insert(cards.end(), middle.begin(), middle.end());
  cards.insert(cards.end(), bottom.begin(), bottom.end());
  return cards;
}

MBCardArrangement ArrangeAsBot(CardList cards) {
  if (auto natural = GetNaturalRanking(cards).cardArrangement) return *natural;
  const CardList arranged = AuToArrangeCards(cards);  // from the top row to the bottom
  const auto first = arranged.begin();
  return {{first + 8, arranged.end()}, {first + 3, first + 8}, {first, first + 3}};
}

}  // namespace plazio
