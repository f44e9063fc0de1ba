#include "games/rummy/rules_bot.h"

#include <numeric>

namespace plazio {

static int PointsOf(const std::vector<RummyMeld>& melds) {
  return std::accumulate(melds.begin(), melds.end(), 0, [](int sum, auto& meld) { return sum + meld.GetPoints(); });
}

std::vector<RummyMeld> ChooseMelds(const RummyGame::Hand& hand) {
  RummyCards left = hand.cards;
  std::vector<std::vector<RummyMeld>> ways{hand.stolenMelds.empty() ? GetAllMeldOfList(left, true, true)
                                                                    : hand.stolenMelds};
  if (const auto conflicts = GetConflicts(ways[0]); !conflicts.empty()) {
    ways = {{conflicts[0].first}, {conflicts[0].second}};
  }
  std::vector<RummyMeld> best;
  for (std::vector<RummyMeld>& melds : ways) {
    if (melds.empty()) continue;
    AddLooseCards(melds, hand.cards);
    const auto further = ChooseMelds({.cards = CardsOutside(melds, hand.cards)});
    melds.insert(melds.end(), further.begin(), further.end());
    if (PointsOf(melds) > PointsOf(best)) best = melds;
  }
  return best;
}

static size_t CountOthers(RummyCards cards, const std::vector<RummyMeld>& stolenMelds) {  // that are in no meld
  GetAllMeldsOf(cards, stolenMelds);
  return cards.size();
}

RummyCards ChoosePartners(const RummyGame& game) {
  const RummyGame::Hand& hand = game.hands[game.turn];
  RummyCards best, fitting;
  if (game.lastDiscarder < 0) return best;
  const Card& last = game.hands[game.lastDiscarder].discards.back().card;
  std::ranges::copy_if(hand.cards, std::back_inserter(fitting), [&](const RummyCard& one) {
    const int distance = std::abs(one.card.cardRank - last.cardRank);
    return distance == 0 || (distance <= 2 && one.card.cardSuit == last.cardSuit);
  });
  size_t fewest = CountOthers(hand.cards, hand.stolenMelds) + 1;  // as after a draw that fits nowhere
  for (size_t i = 0; i < fitting.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      RummyGame taken = game;
      const RummyCards partners{fitting[i], fitting[j]};
      if (!taken.Steal(partners)) continue;
      const RummyGame::Hand& then = taken.hands[game.turn];
      const size_t others = CountOthers(then.cards, then.stolenMelds);
      if (others >= fewest) continue;
      fewest = others;
      best = partners;
    }
  }
  return best;
}

RummyCards ChooseLayoffs(const RummyGame& game) {
  RummyCards left = game.hands[game.turn].cards;
  return GetLayoffableCards(left, game.MeldsOnTable());
}

std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds) {
  RummyCards left = cards;
  GetAllMeldsOf(left, stolenMelds);
  if (left.empty()) left = CardsOutside(stolenMelds, cards);
  if (left.empty()) return {};
  return *std::ranges::max_element(left, RummyCardComparer);
}

}  // namespace plazio
