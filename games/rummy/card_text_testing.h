// For tests: reads and writes rummy cards as text, and creates cards for the table.
#pragma once
#include "core/testing.h"
#include "games/rummy/hand.h"
#include "protocol/card_text.h"

namespace plazio {

inline RummyCards ReadRummyCards(const std::string& text) {
  RummyCards cards;
  for (const Card& card : ReadCards(text)) cards.emplace_back(card);
  return cards;
}

inline std::string CardsToText(const RummyCards& cards) {
  std::vector<Card> plain;
  for (const RummyCard& card : cards) plain.push_back(card.card);
  return CardsToText(plain);
}

inline RummyCardUI& MakeCard(const RummyCard& info, Object& parent) {
  RummyCardUI& card = CreateFromTemplate<RummyCardUI>(parent);
  card.SetInfo(info);
  card.FaceUp(/*isImmediately=*/true);
  return card;
}

}  // namespace plazio
