// Melds are searched from the highest cards down.
#include "games/rummy/rules.h"

#include <algorithm>
#include <optional>
#include <span>

namespace plazio {
namespace {

constexpr size_t minMeldSize = 3;

// Finds the highest set or run. Cards are sorted by rank to find sets, and by suit to find runs.
std::optional<RummyMeld> GetFirstMeldsWithPriorityOf(Kimbo::RummyType type, RummyCards cards) {
  std::ranges::stable_sort(cards, type == Kimbo::RUN ? RummySuitComparer : RummyCardComparer);
  std::ranges::reverse(cards);
  for (auto first = cards.begin(); cards.end() - first >= ptrdiff_t(minMeldSize); ++first) {
    auto last = first + minMeldSize;
    if (GetRummyType({first, last}) != type) continue;
    while (last != cards.end() && last->GetWatingMeldTypeWith(*(last - 1)) == type) ++last;
    return RummyMeld{type, {first, last}};
  }
  return {};
}

RummyCards IsConflictBetweenTwoMelds(const RummyMeld& a, const RummyMeld& b) {
  RummyCards shared;
  std::ranges::copy_if(a.rummyCards, std::back_inserter(shared),
                       [&](const RummyCard& card) { return std::ranges::count(b.rummyCards, card) > 0; });
  return shared;
}

// Returns the meld in ascending order, cut to its lowest `cardCount` cards that include `mustHaveCard`.
RummyMeld RemakeMeld(RummyMeld meld, size_t cardCount, const RummyCard* mustHaveCard) {
  RummyCards& cards = meld.rummyCards;
  std::ranges::stable_sort(cards, RummyCardComparer);
  size_t end = 1;
  if (mustHaveCard) {
    meld.conflictId = mustHaveCard->GetCardId();
    end = mustHaveCard->GetMyIndexIn(cards) + 1;
  }
  if (cardCount < cards.size()) {
    const auto first = cards.begin() + (end > cardCount ? end - cardCount : 0);
    cards = RummyCards(first, first + cardCount);
  }
  return meld;
}

RummyCards GetSortedUnMeldCardList(RummyCards cards) {
  std::ranges::stable_sort(cards, RummyCardComparer);
  RummyCards waiting, others;
  for (const RummyCard& card : cards) {
    (IsWaitingAMeldWithNextCard(card, cards) ? waiting : others).push_back(card);
  }
  waiting.insert(waiting.end(), others.begin(), others.end());
  return waiting;
}

}  // namespace

static std::vector<bool> GetNeighbourMatches(const RummyCard& card, const RummyCards& cards) {
  const auto at = std::ranges::find(cards, card);
  std::vector<bool> waits;
  if (at == cards.end()) return waits;
  if (at != cards.begin()) waits.push_back(card.IsMeldOrWatingMeldWith(*(at - 1)));
  if (at + 1 != cards.end()) waits.push_back(card.IsMeldOrWatingMeldWith(*(at + 1)));
  return waits;
}

bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::all_of(GetNeighbourMatches(card, cards), std::identity());
}
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::any_of(GetNeighbourMatches(card, cards), std::identity());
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
  const auto add = [&](const std::optional<RummyMeld>& meld, bool isCut, const RummyCard* mustHaveCard = nullptr) {
    if (!meld) return;
    melds.push_back(RemakeMeld(*meld, isCut ? minMeldSize : meld->rummyCards.size(), mustHaveCard));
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
      add(set, isMeldThreeCards, mustHaveCard);
      add(run, isMeldThreeCards, mustHaveCard);
    } else {
      add(run->GetPoints() > set->GetPoints() ? run : set, false);
    }
  }
}

// Moves cards that `mayJoin` allows into the melds, and returns them. Each moved card can make room for one that did
// not fit before, so the search then starts again from the last card.
static RummyCards ExtendMeldsIf(std::vector<RummyMeld>& melds, RummyCards& cards, const auto& mayJoin) {
  RummyCards added;
  for (size_t i = cards.size(); i > 0;) {
    const RummyCard card = cards[--i];
    const auto meld = std::ranges::find_if(melds, [&](const RummyMeld& meld) {
      return IsCanMakeRummyWith(card, meld.rummyCards) && mayJoin(card, GetRummyType(meld.rummyCards) == Kimbo::RUN);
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
  std::vector<RummyMeld> tried = melds;
  RummyCards rest = cards;
  // Cards that can join a run, some only after others.
  const RummyCards ofRuns = ExtendMeldsIf(tried, rest, [](auto&, bool isRun) { return isRun; });
  return ExtendMeldsIf(melds, cards,
                       [&](auto& card, bool isRun) { return isRun || !std::ranges::count(ofRuns, card); });
}

RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds) {
  return ExtendMelds(laydownedMelds, cards);
}

// ---- the best combination of melds --------------------------------------------------------------
// Returns all melds of three cards, the lowest first. Longer melds are these with cards that extend them.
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

// Adds this combination, and each that has further melds.
static void AddMeldCombinations(std::vector<MeldCombination>& ways, const MeldCombination& way,
                                std::span<const RummyMeld> melds) {
  ways.push_back(way);
  for (; !melds.empty(); melds = melds.subspan(1)) {
    MeldCombination next{way.melds, CardsOutside({melds[0]}, way.remainingCards)};
    if (next.remainingCards.size() + minMeldSize != way.remainingCards.size())
      continue;  // one of its cards is already in another meld
    next.melds.push_back(melds[0]);
    AddMeldCombinations(ways, next, melds.subspan(1));
  }
}

static std::vector<MeldCombination> FindMeldCombinations(const RummyCards& cards, const std::vector<RummyMeld>& given,
                                                         const std::vector<RummyMeld>* table) {
  constexpr size_t mostCards = 10;  // nine and the drawn one; with many more the search would take too long
  const RummyCards free = CardsOutside(given, cards);
  std::vector<MeldCombination> ways;
  AddMeldCombinations(ways, {given, free}, free.size() > mostCards ? std::vector<RummyMeld>() : FindMeldsOfThree(free));
  for (MeldCombination& way : ways) {
    std::vector<RummyMeld> whole = way.melds;
    const bool mayLayOff = table && (!whole.empty() || cards.size() <= maxHandSizeForLayOff);
    if (mayLayOff) whole.insert(whole.end(), table->begin(), table->end());
    ExtendMelds(whole, way.remainingCards);
    if (!table) way.melds = whole;
  }
  return ways;
}

static int RemainingPoints(const MeldCombination& way) {
  return RummyMeld(Kimbo::NONE, way.remainingCards).GetPoints();
}

static const MeldCombination& BestCombination(const std::vector<MeldCombination>& ways) {
  return *std::ranges::min_element(
      ways, {}, [](const MeldCombination& way) { return std::pair(RemainingPoints(way), -std::ssize(way.melds)); });
}

MeldCombination FindBestMelds(const RummyCards& hand, const std::vector<RummyMeld>& given,
                              const std::vector<RummyMeld>* table) {
  return BestCombination(FindMeldCombinations(hand, given, table));
}

std::optional<std::pair<RummyMeld, RummyMeld>> FindConflictingMelds(const RummyCards& hand,
                                                                    const std::vector<RummyMeld>* table) {
  std::vector<MeldCombination> ways = FindMeldCombinations(hand, {}, table);
  const MeldCombination best = BestCombination(ways);
  std::erase_if(ways, [&](const MeldCombination& way) {
    const auto isLeft = [&](const RummyCard& card) { return card.GetMyIndexIn(way.remainingCards) >= 0; };
    return way.melds.size() < best.melds.size() || std::ranges::all_of(best.remainingCards, isLeft);
  });
  if (ways.empty()) return {};
  for (RummyMeld other : BestCombination(ways).melds) {
    for (RummyMeld own : best.melds) {
      const RummyCards shared = IsConflictBetweenTwoMelds(own, other);
      if (shared.empty() || own.type == other.type) continue;
      own.conflictId = other.conflictId = shared[0].GetCardId();
      return own.type == Kimbo::SET ? std::pair(own, other) : std::pair(other, own);
    }
  }
  return {};
}

size_t RummyDeclaration::CountCards(bool isChainable) const {
  if (!isChainable) return melds.size() * minMeldSize;
  size_t count = layoffs.size();
  for (const RummyMeld& meld : melds) count += meld.rummyCards.size();
  return count;
}

std::optional<RummyDeclaration> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                          bool isChainable) {
  const std::vector<RummyMeld> noTable;
  RummyDeclaration best;
  for (const MeldCombination& way : FindMeldCombinations(cards, stolenMelds, &noTable)) {
    RummyDeclaration call{way.melds, {}};
    RummyCards others = CardsOutside(call.melds, cards);
    if (isChainable) call.layoffs = GetLayoffableCards(others, call.melds);
    if (call.CountCards(isChainable) > best.CountCards(isChainable)) best = call;
  }
  return best.CountCards(isChainable) >= minCardsForRummy ? std::optional(best) : std::nullopt;
}

RummyCards GetSortedCardList(const RummyCards& cards) {
  RummyCards sorted, left = cards;
  for (const RummyMeld& meld : GetAllMeldOfList(left, false, false)) {
    sorted.insert(sorted.end(), meld.rummyCards.begin(), meld.rummyCards.end());
  }
  left = GetSortedUnMeldCardList(std::move(left));
  sorted.insert(sorted.end(), left.begin(), left.end());
  return sorted;
}

RummyCards GetNormalSortedCardList(RummyCards cards, bool isSortDependOnRank) {
  std::ranges::stable_sort(cards, isSortDependOnRank ? RummyCardComparer : RummySuitComparer);
  return cards;
}

}  // namespace plazio
