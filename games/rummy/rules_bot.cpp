#include "games/rummy/rules_bot.h"

namespace plazio {

std::vector<RummyMeld> ChooseMelds(const RummyGame& game) {
  const RummyGame::Hand& hand = game.hands[game.turnSeat];
  const std::vector<RummyMeld> table = game.MeldsOnTable();
  return FindBestMelds(hand.cards, hand.stolenMelds, game.isChainable ? &table : nullptr).melds;
}

static size_t CountUnmeldedCards(RummyCards cards, const std::vector<RummyMeld>& stolenMelds) {
  GetAllMeldsOf(cards, stolenMelds);
  return cards.size();
}

RummyCards ChooseStealPartners(const RummyGame& game) {
  const RummyGame::Hand& hand = game.hands[game.turnSeat];
  RummyCards best, fitting;
  if (game.lastDiscarderSeat < 0) return best;
  const Card& last = game.hands[game.lastDiscarderSeat].discards.back().card;
  std::ranges::copy_if(hand.cards, std::back_inserter(fitting), [&](const RummyCard& one) {
    const int distance = std::abs(one.card.cardRank - last.cardRank);
    return distance == 0 || (distance <= 2 && one.card.cardSuit == last.cardSuit);
  });
  size_t fewest = CountUnmeldedCards(hand.cards, hand.stolenMelds) + 1;  // as after drawing a card that fits no meld
  for (size_t i = 0; i < fitting.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      RummyGame taken = game;
      const RummyCards partners{fitting[i], fitting[j]};
      if (!taken.Steal(partners)) continue;
      const RummyGame::Hand& then = taken.hands[game.turnSeat];
      const size_t others = CountUnmeldedCards(then.cards, then.stolenMelds);
      if (others >= fewest) continue;
      fewest = others;
      best = partners;
    }
  }
  return best;
}

RummyCards ChooseLayoffs(const RummyGame& game) {
  RummyCards left = game.hands[game.turnSeat].cards;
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
