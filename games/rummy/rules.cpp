// GetAllMeldOfList takes one meld after the other. FindBestMelds compares all combinations of melds.
#include "games/rummy/rules.h"

#include <algorithm>
#include <optional>
#include <span>

namespace plazio {
namespace {

constexpr size_t minMeldSize = 3;

// Returns the highest meld of this type, with all cards that extend it. For runs, the suit counts more than the rank.
std::optional<RummyMeld> GetFirstMeldsWithPriorityOf(Kimbo::RummyType type, RummyCards cards) {
  std::ranges::stable_sort(cards, type == Kimbo::RUN ? RummySuitComparer : RummyCardComparer);
  std::ranges::reverse(cards);
  for (auto first = cards.begin(); cards.end() - first >= ptrdiff_t(minMeldSize); ++first) {
    auto end = first + minMeldSize;
    if (GetRummyType({first, end}) != type) continue;
    while (end != cards.end() && end->GetWatingMeldTypeWith(*(end - 1)) == type) ++end;
    return RummyMeld{type, {first, end}};
  }
  return {};
}

// Returns the cards that are in both melds.
RummyCards IsConflictBetweenTwoMelds(const RummyMeld& a, const RummyMeld& b) {
  RummyCards shared;
  std::ranges::copy_if(a.rummyCards, std::back_inserter(shared),
                       [&](const RummyCard& card) { return std::ranges::count(b.rummyCards, card) > 0; });
  return shared;
}

// Returns the meld in ascending order. If it has more than `cardCount` cards, keeps only that many neighbouring cards:
// the lowest ones that include `mustHaveCard`. The id of that card becomes the meld's conflictId. If `mustHaveCard` is
// null, keeps the lowest cards.
RummyMeld RemakeMeld(RummyMeld meld, size_t cardCount, const RummyCard* mustHaveCard) {
  RummyCards& cards = meld.rummyCards;
  std::ranges::stable_sort(cards, RummyCardComparer);
  int firstIndex = 0;
  if (mustHaveCard) {
    meld.conflictId = mustHaveCard->GetCardId();
    firstIndex = std::max(mustHaveCard->GetMyIndexIn(cards) + 1 - static_cast<int>(cardCount), 0);
  }
  if (cardCount < cards.size()) {
    const auto first = cards.begin() + firstIndex;
    cards = RummyCards(first, first + cardCount);
  }
  return meld;
}

// Sorts cards that are in no meld by rank. Cards that could be in a meld with the previous or next card come before all
// others.
RummyCards GetSortedUnMeldCardList(RummyCards cards) {
  std::ranges::stable_sort(cards, RummyCardComparer);
  RummyCards sorted = cards;
  std::ranges::stable_partition(sorted, [&](const RummyCard& card) { return IsWaitingAMeldWithNextCard(card, cards); });
  return sorted;
}

}  // namespace

// Returns the cards directly before and after `card`. The first and the last card have only one neighbour.
static RummyCards PreviousAndNextCard(const RummyCard& card, const RummyCards& cards) {
  const auto position = std::ranges::find(cards, card);
  RummyCards neighbours;
  if (position == cards.end()) return neighbours;
  if (position != cards.begin()) neighbours.push_back(*(position - 1));
  if (position + 1 != cards.end()) neighbours.push_back(*(position + 1));
  return neighbours;
}

bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::all_of(PreviousAndNextCard(card, cards),
                             [&](const RummyCard& neighbour) { return card.IsMeldOrWatingMeldWith(neighbour); });
}
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::any_of(PreviousAndNextCard(card, cards),
                             [&](const RummyCard& neighbour) { return card.IsMeldOrWatingMeldWith(neighbour); });
}

bool RummyCardComparer(const RummyCard& a, const RummyCard& b) {
  return a.card.cardRank != b.card.cardRank ? a.card.cardRank < b.card.cardRank : a.card.cardSuit < b.card.cardSuit;
}

bool RummySuitComparer(const RummyCard& a, const RummyCard& b) {
  return a.card.GetCardIndexInDeck() < b.card.GetCardIndexInDeck();
}

Kimbo::RummyType GetRummyType(const RummyCards& cards) {
  if (cards.size() < minMeldSize) return Kimbo::NONE;
  RummyCards sorted = cards;
  std::ranges::stable_sort(sorted, RummyCardComparer);
  const Kimbo::RummyType type = sorted[0].GetWatingMeldTypeWith(sorted[1]);
  for (size_t i = 2; i < sorted.size(); ++i) {
    if (sorted[i].GetWatingMeldTypeWith(sorted[i - 1]) != type) return Kimbo::NONE;
  }
  return type;
}

bool IsARummy(const RummyCards& cards) { return GetRummyType(cards) != Kimbo::NONE; }

bool IsCanMakeRummyWith(const RummyCard& card, const RummyCards& cards) {
  RummyCards together = cards;
  together.push_back(card);
  return IsARummy(together);
}

std::vector<RummyMeld> GetAllMeldOfList(RummyCards& cards, bool isHaveConflictMelds, bool isMeldThreeCards) {
  std::vector<RummyMeld> melds;
  const auto takeMeld = [&](const std::optional<RummyMeld>& meld, bool isCutToThree, const RummyCard* mustHaveCard) {
    if (!meld) return;
    melds.push_back(RemakeMeld(*meld, isCutToThree ? minMeldSize : meld->rummyCards.size(), mustHaveCard));
    for (const RummyCard& card : melds.back().rummyCards) {
      const auto found = std::ranges::find(cards, card);
      if (found != cards.end()) cards.erase(found);
    }
  };
  while (true) {
    const auto set = GetFirstMeldsWithPriorityOf(Kimbo::SET, cards);
    const auto run = GetFirstMeldsWithPriorityOf(Kimbo::RUN, cards);
    if (!set && !run) return melds;
    const RummyCards shared = set && run ? IsConflictBetweenTwoMelds(*set, *run) : RummyCards();
    if (shared.empty() || isHaveConflictMelds) {
      const RummyCard* mustHaveCard = shared.empty() ? nullptr : &shared[0];
      takeMeld(set, isMeldThreeCards, mustHaveCard);
      takeMeld(run, isMeldThreeCards, mustHaveCard);
    } else {
      takeMeld(run->GetPoints() > set->GetPoints() ? run : set, /*isCutToThree=*/false, /*mustHaveCard=*/nullptr);
    }
  }
}

// Moves each card from `cards` into a meld that it extends, if `canJoin(card, isMeldARun)` returns true. Returns the
// moved cards. After each move, the search starts again from the last card, because another card may now fit.
static RummyCards ExtendMeldsIf(std::vector<RummyMeld>& melds, RummyCards& cards, const auto& canJoin) {
  RummyCards added;
  size_t i = cards.size();
  while (i > 0) {
    --i;
    const RummyCard card = cards[i];
    const auto meld = std::ranges::find_if(melds, [&](const RummyMeld& item) {
      return IsCanMakeRummyWith(card, item.rummyCards) && canJoin(card, GetRummyType(item.rummyCards) == Kimbo::RUN);
    });
    if (meld == melds.end()) continue;
    meld->rummyCards.push_back(card);
    added.push_back(card);
    cards.erase(cards.begin() + i);
    i = cards.size();
  }
  return added;
}

RummyCards ExtendMelds(std::vector<RummyMeld>& melds, RummyCards& cards) {
  // Cards that can extend a run must not go to a set. A first search, on copies, finds them.
  std::vector<RummyMeld> meldsCopy = melds;
  RummyCards cardsCopy = cards;
  const RummyCards runExtensions = ExtendMeldsIf(meldsCopy, cardsCopy, [](auto&, bool isRun) { return isRun; });
  return ExtendMeldsIf(melds, cards,
                       [&](auto& card, bool isRun) { return isRun || !std::ranges::count(runExtensions, card); });
}

RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds) {
  return ExtendMelds(laydownedMelds, cards);
}

// ---- the best combination of melds --------------------------------------------------------------
// Returns all melds of three cards, the lowest first. A longer meld is one of these and the cards that extend it.
static std::vector<RummyMeld> FindMeldsOfThree(RummyCards cards) {
  std::ranges::stable_sort(cards, RummyCardComparer);
  std::vector<RummyMeld> melds;
  for (auto first = cards.begin(); first != cards.end(); ++first) {
    for (auto second = first + 1; second != cards.end(); ++second) {
      if (!first->IsMeldOrWatingMeldWith(*second)) continue;
      for (auto third = second + 1; third != cards.end(); ++third) {
        const RummyCards three{*first, *second, *third};
        if (IsARummy(three)) melds.emplace_back(GetRummyType(three), three);
      }
    }
  }
  return melds;
}

// Adds `combination`, and all combinations that extend it by some of `melds`.
static void AddMeldCombinations(std::vector<MeldCombination>& combinations, const MeldCombination& combination,
                                std::span<const RummyMeld> melds) {
  combinations.push_back(combination);
  for (size_t i = 0; i < melds.size(); ++i) {
    MeldCombination next{combination.melds, CardsOutside({melds[i]}, combination.unplayableCards)};
    const bool areCardsFree = next.unplayableCards.size() + minMeldSize == combination.unplayableCards.size();
    if (!areCardsFree) continue;  // a card is already in another meld
    next.melds.push_back(melds[i]);
    AddMeldCombinations(combinations, next, melds.subspan(i + 1));
  }
}

// Returns all combinations of melds. The parameters are those of FindBestMelds.
static std::vector<MeldCombination> FindMeldCombinations(const RummyCards& cards,
                                                         const std::vector<RummyMeld>& requiredMelds,
                                                         const std::vector<RummyMeld>* tableMelds) {
  constexpr size_t maxFreeCards = 10;  // nine and the drawn card; with many more, the search would take too long
  const RummyCards freeCards = CardsOutside(requiredMelds, cards);
  std::vector<RummyMeld> optionalMelds;
  if (freeCards.size() <= maxFreeCards) optionalMelds = FindMeldsOfThree(freeCards);
  std::vector<MeldCombination> combinations;
  AddMeldCombinations(combinations, {requiredMelds, freeCards}, optionalMelds);
  for (MeldCombination& combination : combinations) {
    std::vector<RummyMeld> extendedMelds = combination.melds;
    const bool hasLaidDownMeld = !combination.melds.empty() || cards.size() <= maxHandSizeForLayOff;
    const bool canLayOff = tableMelds && hasLaidDownMeld;
    if (canLayOff) extendedMelds.insert(extendedMelds.end(), tableMelds->begin(), tableMelds->end());
    ExtendMelds(extendedMelds, combination.unplayableCards);
    if (!tableMelds) combination.melds = extendedMelds;
  }
  return combinations;
}

// If several combinations leave equally few points, returns the one with the most melds.
static const MeldCombination& FindBestCombination(const std::vector<MeldCombination>& combinations) {
  return *std::ranges::min_element(combinations, {}, [](const MeldCombination& combination) {
    return std::pair(CountPoints(combination.unplayableCards), -std::ssize(combination.melds));
  });
}

MeldCombination FindBestMelds(const RummyCards& hand, const std::vector<RummyMeld>& requiredMelds,
                              const std::vector<RummyMeld>* tableMelds) {
  return FindBestCombination(FindMeldCombinations(hand, requiredMelds, tableMelds));
}

std::optional<std::pair<RummyMeld, RummyMeld>> FindOpenMeldChoice(const RummyCards& hand,
                                                                  const std::vector<RummyMeld>* tableMelds) {
  std::vector<MeldCombination> combinations = FindMeldCombinations(hand, /*requiredMelds=*/{}, tableMelds);
  const MeldCombination best = FindBestCombination(combinations);
  // The player may prefer another combination only if it has as many melds and uses a card that the best one leaves.
  std::erase_if(combinations, [&](const MeldCombination& combination) {
    const auto remains = [&](const RummyCard& card) { return card.GetMyIndexIn(combination.unplayableCards) >= 0; };
    return combination.melds.size() < best.melds.size() || std::ranges::all_of(best.unplayableCards, remains);
  });
  if (combinations.empty()) return {};
  for (RummyMeld otherMeld : FindBestCombination(combinations).melds) {
    for (RummyMeld bestMeld : best.melds) {
      const RummyCards shared = IsConflictBetweenTwoMelds(bestMeld, otherMeld);
      if (shared.empty() || bestMeld.type == otherMeld.type) continue;
      bestMeld.conflictId = shared[0].GetCardId();
      otherMeld.conflictId = bestMeld.conflictId;
      return bestMeld.type == Kimbo::SET ? std::pair(bestMeld, otherMeld) : std::pair(otherMeld, bestMeld);
    }
  }
  return {};
}

size_t RummyDeclaration::CountCards(bool allowsLayoffs) const {
  if (!allowsLayoffs) return melds.size() * minMeldSize;
  size_t count = layoffs.size();
  for (const RummyMeld& meld : melds) count += meld.rummyCards.size();
  return count;
}

std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool allowsLayoffs) {
  // Melds on the table don't count for a rummy. The list is empty but not null, so that each meld has only three cards
  // and the cards that extend it can become layoffs.
  const std::vector<RummyMeld> noTableMelds;
  RummyDeclaration best;
  for (const MeldCombination& combination : FindMeldCombinations(cards, stolenMelds, &noTableMelds)) {
    RummyDeclaration declaration{combination.melds, {}};
    RummyCards others = CardsOutside(declaration.melds, cards);
    if (allowsLayoffs) declaration.layoffs = GetLayoffableCards(others, declaration.melds);
    if (declaration.CountCards(allowsLayoffs) > best.CountCards(allowsLayoffs)) best = declaration;
  }
  return best.CountCards(allowsLayoffs) >= minMeldedCardsForRummy ? std::optional(best) : std::nullopt;
}

RummyCards GetSortedCardList(const RummyCards& cards) {
  RummyCards sorted, remaining = cards;
  for (const RummyMeld& meld : GetAllMeldOfList(remaining, /*isHaveConflictMelds=*/false, /*isMeldThreeCards=*/false)) {
    sorted.insert(sorted.end(), meld.rummyCards.begin(), meld.rummyCards.end());
  }
  remaining = GetSortedUnMeldCardList(std::move(remaining));
  sorted.insert(sorted.end(), remaining.begin(), remaining.end());
  return sorted;
}

RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank) {
  std::ranges::stable_sort(cards, isSortDependOnRank ? RummyCardComparer : RummySuitComparer);
  return cards;
}

}  // namespace plazio
