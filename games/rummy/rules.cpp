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

std::vector<std::pair<RummyMeld, RummyMeld>> GetConflicts(std::vector<RummyMeld> melds) {
  std::vector<std::pair<RummyMeld, RummyMeld>> conflicts;
  while (!melds.empty()) {
    const RummyMeld last = melds.back();
    melds.pop_back();
    const auto partner = std::ranges::find(melds, last.conflictId, &RummyMeld::conflictId);
    if (last.conflictId.empty() || partner == melds.end()) continue;
    const bool isSet = partner->type == Kimbo::SET;
    conflicts.emplace_back(isSet ? *partner : last, isSet ? last : *partner);
  }
  return conflicts;
}

RummyCards AddLooseCards(std::vector<RummyMeld>& melds, const RummyCards& hand) {
  RummyCards loose = CardsOutside(melds, hand);
  GetAllMeldOfList(loose, true, true);
  return ExtendMelds(melds, loose);
}

size_t RummyCall::CountCards(bool isChainable) const {
  if (!isChainable) return melds.size() * smallestMeld;
  size_t count = layoffs.size();
  for (const RummyMeld& meld : melds) count += meld.rummyCards.size();
  return count;
}

static RummyCall CallWith(RummyCards cards, const std::vector<RummyMeld>& stolenMelds, bool isChainable) {
  RummyCall call;
  for (const auto& [meld, layoffable] : GetAllMeldsOf(cards, stolenMelds)) {
    call.melds.push_back(meld);
    if (isChainable) call.layoffs.insert(call.layoffs.end(), layoffable.begin(), layoffable.end());
  }
  return call;
}

std::optional<RummyCall> FindRummy(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds,
                                   bool isChainable) {
  const RummyCards free = CardsOutside(stolenMelds, cards);
  RummyCall call = CallWith(free, stolenMelds, isChainable);
  if (call.CountCards(isChainable) >= cardsForRummy) return call;
  const bool hasMore = free.size() + stolenMelds.size() * smallestMeld > cardsForRummy;
  if (!hasMore || call.melds.size() < 2) return {};
  for (size_t i = 0; i < free.size(); ++i) {  // a card that is not needed can lead the split astray
    RummyCards others = free;
    others.erase(others.begin() + i);
    call = CallWith(others, stolenMelds, isChainable);
    if (call.CountCards(isChainable) >= cardsForRummy) return call;
  }
  return {};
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
