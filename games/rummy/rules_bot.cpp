#include "games/rummy/rules_bot.h"

namespace plazio {

std::vector<RummyMeld> ChooseMelds(const RummyGame::Hand& hand) {
  RummyCards cards = hand.cards;
  std::vector<RummyMeld> melds;
  for (auto& [meld, layoffable] : GetAllMeldsOf(cards, hand.stolenMelds)) {
    RummyMeld whole = meld;
    whole.rummyCards.insert(whole.rummyCards.end(), layoffable.begin(), layoffable.end());
    melds.push_back(whole);
  }
  return melds;
}

RummyCard ChooseDiscard(const RummyGame::Hand& hand) {
  RummyCards left = hand.cards;
  GetAllMeldsOf(left, hand.stolenMelds);
  if (left.empty()) {  // everything fits; a card of a stolen meld has to stay
    left = hand.cards;
    std::erase_if(left, [&](const RummyCard& card) {
      return std::ranges::any_of(hand.stolenMelds, [&](const RummyMeld& meld) { return meld.Contains(card); });
    });
  }
  return left.empty() ? RummyCard() : *std::ranges::max_element(left, RummyCardComparer);
}

}  // namespace plazio
