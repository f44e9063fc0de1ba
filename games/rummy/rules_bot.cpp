#include "games/rummy/rules_bot.h"

namespace plazio {

std::vector<RummyMeld> ChooseMelds(const RummyGame& game) {
  const RummyGame::Hand& hand = game.hands[game.turnSeat];
  const std::vector<RummyMeld> table = game.MeldsOnTable();
  return FindBestMelds(hand.cards, hand.stolenMelds, game.allowsLayoffs ? &table : nullptr).melds;
}

static size_t CountUnmeldedCards(RummyCards cards, const std::vector<RummyMeld>& stolenMelds) {
  GetAllMeldsOf(cards, stolenMelds);  // leaves only the cards that are in no meld
  return cards.size();
}

RummyCards ChooseStealPartners(const RummyGame& game) {
  const RummyGame::Hand& hand = game.hands[game.turnSeat];
  if (game.lastTurnDiscardSeat < 0) return {};
  const Card& discard = game.hands[game.lastTurnDiscardSeat].discardPile.back().card;
  RummyCards possiblePartners;  // other cards can't be in a meld of three with the discard
  std::ranges::copy_if(hand.cards, std::back_inserter(possiblePartners), [&](const RummyCard& card) {
    const int distance = std::abs(card.card.cardRank - discard.cardRank);
    return distance == 0 || (distance <= 2 && card.card.cardSuit == discard.cardSuit);
  });
  RummyCards best;
  // If the bot draws instead, it probably has one more card outside its melds.
  size_t fewestUnmelded = CountUnmeldedCards(hand.cards, hand.stolenMelds) + 1;
  for (size_t i = 0; i < possiblePartners.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      RummyGame gameAfterSteal = game;
      const RummyCards partners{possiblePartners[i], possiblePartners[j]};
      if (!gameAfterSteal.Steal(partners)) continue;
      const RummyGame::Hand& handAfterSteal = gameAfterSteal.hands[game.turnSeat];
      const size_t unmelded = CountUnmeldedCards(handAfterSteal.cards, handAfterSteal.stolenMelds);
      if (unmelded >= fewestUnmelded) continue;
      fewestUnmelded = unmelded;
      best = partners;
    }
  }
  return best;
}

RummyCards ChooseLayoffs(const RummyGame& game) {
  RummyCards hand = game.hands[game.turnSeat].cards;
  return GetLayoffableCards(hand, game.MeldsOnTable());
}

std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds) {
  RummyCards candidates = cards;
  GetAllMeldsOf(candidates, stolenMelds);  // leaves only the cards that are in no meld
  if (candidates.empty()) candidates = CardsOutside(stolenMelds, cards);
  if (candidates.empty()) return {};
  return *std::ranges::max_element(candidates, RummyCardComparer);
}

}  // namespace plazio
