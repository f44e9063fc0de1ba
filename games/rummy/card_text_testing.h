// For tests: reads and writes rummy cards as text, such as "4s 10h Ac 2d".
#pragma once
#include "games/rummy/rules_cards.h"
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

inline RummyCards AllRummyCards() {
  return ReadRummyCards(
      "As 2s 3s 4s 5s 6s 7s 8s 9s 10s Js Qs Ks Ac 2c 3c 4c 5c 6c 7c 8c 9c 10c Jc Qc Kc "
      "Ad 2d 3d 4d 5d 6d 7d 8d 9d 10d Jd Qd Kd Ah 2h 3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh");
}

}  // namespace plazio
