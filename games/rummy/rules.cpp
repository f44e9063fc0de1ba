// Melds are searched from the highest cards down.
#include "games/rummy/rules.h"

#include <algorithm>
#include <optional>

namespace plazio {
namespace {

constexpr size_t smallestMeld = 3;

// Sets are found among cards in order of rank, runs among those of one suit after another.
std::optional<RummyMeld> GetFirstMeldsWithPriorityOf(Kimbo::RummyType type, RummyCards cards) {
  std::ranges::stable_sort(cards, type == Kimbo::RUN ? RummySuitComparer : RummyCardComparer);
  std::ranges::reverse(cards);
  for (auto first = cards.begin(); cards.end() - first >= ptrdiff_t(smallestMeld); ++first) {
    auto last = first + smallestMeld;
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

// The meld in ascending order, cut to cardCount cards: the lowest ones, or those that end at the card it must have.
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

static std::vector<bool> WaitsWithNeighbours(const RummyCard& card, const RummyCards& cards) {
  const auto at = std::ranges::find(cards, card);
  std::vector<bool> waits;
  if (at == cards.end()) return waits;
  if (at != cards.begin()) waits.push_back(card.IsMeldOrWatingMeldWith(*(at - 1)));
  if (at + 1 != cards.end()) waits.push_back(card.IsMeldOrWatingMeldWith(*(at + 1)));
  return waits;
}

bool IsInAMeldOrWaitingAMeld(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::all_of(WaitsWithNeighbours(card, cards), std::identity());
}
bool IsWaitingAMeldWithNextCard(const RummyCard& card, const RummyCards& cards) {
  return std::ranges::any_of(WaitsWithNeighbours(card, cards), std::identity());
}

bool RummyCardComparer(const RummyCard& a, const RummyCard& b) {
  return a.card.cardRank != b.card.cardRank ? a.card.cardRank < b.card.cardRank : a.card.cardSuit < b.card.cardSuit;
}

bool RummySuitComparer(const RummyCard& a, const RummyCard& b) {
  return a.card.GetCardIndexInDeck() < b.card.GetCardIndexInDeck();
}

Kimbo::RummyType GetRummyType(const RummyCards& cards) {
  if (cards.size() < smallestMeld) return Kimbo::NONE;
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
    melds.push_back(RemakeMeld(*meld, isCut ? smallestMeld : meld->rummyCards.size(), mustHaveCard));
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

// A card laid off may let an earlier one follow it, so every find starts the walk again from the last card.
static RummyCards Extend(std::vector<RummyMeld>& melds, RummyCards& cards, const auto& mayJoin) {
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
  const RummyCards ofRuns = Extend(tried, rest, [](auto&, bool isRun) { return isRun; });  // they may wait for others
  return Extend(melds, cards, [&](auto& card, bool isRun) { return isRun || !std::ranges::count(ofRuns, card); });
}

RummyCards GetLayoffableCards(RummyCards& cards, std::vector<RummyMeld> laydownedMelds) {
  return ExtendMelds(laydownedMelds, cards);
}

// ---- the best that a hand can do ----------------------------------------------------------------
static bool HasNeighbours(const RummyCard& card, const RummyCards& around) {
  const auto has = [&](int distance) {
    return std::ranges::any_of(around, [&](const RummyCard& other) {
      return other.card.cardSuit == card.card.cardSuit && other.card.cardRank == card.card.cardRank + distance;
    });
  };
  return (has(-2) && has(-1)) || (has(-1) && has(1)) || (has(1) && has(2));
}

static void AddMelds(std::vector<RummyMeld>& melds, Kimbo::RummyType type, RummyCards& cards) {
  while (const auto meld = GetFirstMeldsWithPriorityOf(type, cards)) {
    melds.push_back(RemakeMeld(*meld, smallestMeld, nullptr));
    cards = CardsOutside({melds.back()}, cards);
  }
}

// Few cards fit into a set as well as into a run; each of them is tried in both.
static std::vector<RummyWay> FindWays(const RummyCards& cards, const std::vector<RummyMeld>& given,
                                      const std::vector<RummyMeld>* table) {
  const RummyCards free = CardsOutside(given, cards);
  RummyCards around = free, ofBoth, others;
  const auto add = [&](const std::vector<RummyMeld>& melds) {
    for (const RummyMeld& meld : melds) around.insert(around.end(), meld.rummyCards.begin(), meld.rummyCards.end());
  };
  add(given);
  if (table) add(*table);
  for (const RummyCard& card : free) {
    const auto isEqual = [&](const RummyCard& other) { return other.card.cardRank == card.card.cardRank; };
    const bool isOfSet = std::ranges::count_if(free, isEqual) >= ptrdiff_t(smallestMeld);
    (isOfSet && HasNeighbours(card, around) ? ofBoth : others).push_back(card);
  }
  std::vector<RummyWay> ways;
  for (unsigned choice = 0; choice < 1u << ofBoth.size(); ++choice) {
    RummyWay way{given, others};
    RummyCards forRuns;
    for (size_t i = 0; i < ofBoth.size(); ++i) (choice >> i & 1 ? forRuns : way.left).push_back(ofBoth[i]);
    AddMelds(way.melds, Kimbo::SET, way.left);
    way.left.insert(way.left.end(), forRuns.begin(), forRuns.end());
    AddMelds(way.melds, Kimbo::RUN, way.left);
    std::vector<RummyMeld> whole = way.melds;
    const bool mayLayOff = table && (!whole.empty() || cards.size() <= mostToLayOff);
    if (mayLayOff) whole.insert(whole.end(), table->begin(), table->end());
    ExtendMelds(whole, way.left);
    if (!table) way.melds = whole;
    ways.push_back(std::move(way));
  }
  return ways;
}

static int PointsLeft(const RummyWay& way) { return RummyMeld(Kimbo::NONE, way.left).GetPoints(); }

static const RummyWay& BestOf(const std::vector<RummyWay>& ways) {
  return *std::ranges::min_element(
      ways, {}, [](const RummyWay& way) { return std::pair(PointsLeft(way), -std::ssize(way.melds)); });
}

RummyWay FindBestWay(const RummyCards& hand, const std::vector<RummyMeld>& given, const std::vector<RummyMeld>* table) {
  return BestOf(FindWays(hand, given, table));
}

std::optional<std::pair<RummyMeld, RummyMeld>> FindRivals(const RummyCards& hand, const std::vector<RummyMeld>* table) {
  std::vector<RummyWay> ways = FindWays(hand, {}, table);
  const RummyWay best = BestOf(ways);
  std::erase_if(ways, [&](const RummyWay& way) {
    const auto isLeft = [&](const RummyCard& card) { return card.GetMyIndexIn(way.left) >= 0; };
    return way.melds.size() < best.melds.size() || std::ranges::all_of(best.left, isLeft);
  });
  if (ways.empty()) return {};
  for (RummyMeld other : BestOf(ways).melds) {
    for (RummyMeld own : best.melds) {
      const RummyCards shared = IsConflictBetweenTwoMelds(own, other);
      if (shared.empty() || own.type == other.type) continue;
      own.conflictId = other.conflictId = shared[0].GetCardId();
      return own.type == Kimbo::SET ? std::pair(own, other) : std::pair(other, own);
    }
  }
  return {};
}

size_t RummyCall::CountCards(bool isChainable) const {
  if (!isChainable) return melds.size() * smallestMeld;
  size_t count = layoffs.size();
  for (const RummyMeld& meld : melds) count += meld.rummyCards.size();
  return count;
}

std::optional<RummyCall> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                   bool isChainable) {
  const std::vector<RummyMeld> noTable;
  RummyCall best;
  for (const RummyWay& way : FindWays(cards, stolenMelds, &noTable)) {
    RummyCall call{way.melds, {}};
    RummyCards others = CardsOutside(call.melds, cards);
    if (isChainable) call.layoffs = GetLayoffableCards(others, call.melds);
    if (call.CountCards(isChainable) > best.CountCards(isChainable)) best = call;
  }
  return best.CountCards(isChainable) >= cardsForRummy ? std::optional(best) : std::nullopt;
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
