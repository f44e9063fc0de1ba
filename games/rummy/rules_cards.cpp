#include "games/rummy/rules_cards.h"

#include <algorithm>
#include <cstdlib>

namespace plazio {
namespace {

// Hidden cards all look the same, so each gets a number of its own.
int NextHiddenNumber() {
  static int numberOfFacedownCard = 0;
  return ++numberOfFacedownCard;
}

}  // namespace

RummyCard::RummyCard(const Card& card, bool isStolenCard) : card(card), isStolenCard(isStolenCard) { ResetCardId(); }

RummyCard::RummyCard(const Kimbo::RummyCard& message) : RummyCard(message.card(), message.isstolencard()) {}

RummyCard::operator Kimbo::RummyCard() const {
  Kimbo::RummyCard message;
  *message.mutable_card() = card;
  message.set_isstolencard(isStolenCard);
  return message;
}

std::string RummyCard::GetCardId() const {
  return hiddenNumber_ ? "facedown_card_" + std::to_string(hiddenNumber_) : card.GetName();
}

std::string RummyCard::ResetCardId() {
  hiddenNumber_ = IsEmpty() ? NextHiddenNumber() : 0;
  return GetCardId();
}

int RummyCard::GetMyIndexIn(const RummyCards& cards) const {
  const auto found = std::ranges::find_if(cards, [&](const RummyCard& other) { return other.Is(*this); });
  return found == cards.end() ? -1 : int(found - cards.begin());
}

bool RummyCard::IsEmpty() const {
  return card.isFaceDown && card.cardRank == Common::NONE_CARDRANK && card.cardSuit == Common::NONE_CARDSUIT;
}

bool RummyCard::IsSameRankAndSuit(const RummyCard& other) const {
  return card.cardRank == other.card.cardRank && card.cardSuit == other.card.cardSuit;
}

Kimbo::RummyType RummyCard::GetWatingMeldTypeWith(const RummyCard& other) const {
  if (card.cardRank == other.card.cardRank) return Kimbo::SET;
  const bool neighbours = std::abs(card.cardRank - other.card.cardRank) == 1;
  return neighbours && card.cardSuit == other.card.cardSuit ? Kimbo::RUN : Kimbo::NONE;
}

int CountPoints(const RummyCards& cards) {
  int points = 0;
  for (const RummyCard& card : cards) points += card.card.cardRank;
  return points;
}

RummyMeld::RummyMeld(const Kimbo::RummyMeld& message)
    : RummyMeld(message.type(), {message.rummycards().begin(), message.rummycards().end()}) {}

RummyMeld::operator Kimbo::RummyMeld() const {
  Kimbo::RummyMeld message;
  message.set_type(type);
  *message.mutable_rummycards() = {rummyCards.begin(), rummyCards.end()};
  return message;
}

const RummyCard* RummyMeld::GetStolendCard() const {
  const auto found = std::ranges::find(rummyCards, true, &RummyCard::isStolenCard);
  return found == rummyCards.end() ? nullptr : &*found;
}

std::string RummyMeld::GetStolenID() const {
  const RummyCard* stolen = GetStolendCard();
  if (stolen && stolenCardID_.empty()) stolenCardID_ = stolen->GetCardId();
  return stolenCardID_;
}

bool RummyMeld::IsHaveEmptyCard() const {
  return std::ranges::any_of(rummyCards, [](const RummyCard& card) {
    return card.card.cardRank == Common::NONE_CARDRANK || card.card.cardSuit == Common::NONE_CARDSUIT;
  });
}

RummyCards CardsOutside(const std::vector<RummyMeld>& melds, RummyCards cards) {
  std::erase_if(cards, [&](const RummyCard& card) {
    return std::ranges::any_of(melds, [&](const RummyMeld& meld) { return meld.Contains(card); });
  });
  return cards;
}

RummyClientDeck::RummyClientDeck(Common::CardRank startedRank, Common::CardRank endedRank) {
  for (auto suit : {Common::SPADES, Common::CLUB, Common::DIAMOND, Common::HEART}) {
    for (int rank = std::max<int>(startedRank, Common::ACE); rank <= endedRank; ++rank) {
      cards_.emplace_back(Common::CardRank(rank), suit);
    }
  }
}

std::optional<Card> RummyClientDeck::GetLastCard() {
  if (undealtCards_.empty()) return {};
  const Card card = undealtCards_.back();
  undealtCards_.pop_back();
  return card;
}

}  // namespace plazio
