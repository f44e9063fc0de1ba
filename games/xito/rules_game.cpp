#include "games/xito/rules_game.h"

#include <algorithm>

namespace plazio {

void XitoGame::DealCardTo(int seat) {
  Hand& hand = hands[seat];
  hand.cards.push_back(hand.ownCardsForLaterRounds.front());
  hand.ownCardsForLaterRounds.erase(hand.ownCardsForLaterRounds.begin());
}

void XitoGame::StartHand(const std::vector<CardData>& deck) {
  CollectStakes(bets);
  auto next = deck.begin();
  for (int seat = 0; seat < XitoBettingState::seatCount; ++seat) {
    if (!bets.seats[seat].isActivePlayer) continue;
    const int cardCount = mode.HandSize() + (mode.HasDiscard() ? 1 : 0);
    hands[seat].ownCardsForLaterRounds.assign(next, next + cardCount);
    next += cardCount;
    for (int i = 0; i < mode.InitialCardCount(); ++i) DealCardTo(seat);
  }
}

// ---- the card that each player shows ------------------------------------------------------------
bool XitoGame::OpenCard(int seat, const CardData& shown, const CardData& discarded) {
  Hand& hand = hands[seat];
  if (!bets.seats[seat].isActivePlayer || hand.hasOpenedCard) return false;
  std::vector<CardData> cards = hand.cards;
  if (std::erase(cards, shown) == 0) return false;
  if (mode.HasDiscard() && std::erase(cards, discarded) == 0) return false;
  cards.push_back(shown);  // the shown card is the last one on the table
  hand.cards = cards;
  if (mode.HasDiscard()) hand.discarded = discarded;
  hand.hasOpenedCard = true;
  return true;
}

void XitoGame::SelectDefaultCards(int seat) {
  const auto cards = hands[seat].cards;
  const CardData last = cards.back(), secondToLast = cards[cards.size() - 2];
  if (mode.HasDiscard()) {
    const CardData discarded = hands[seat].defaultDiscard.value_or(last);
    OpenCard(seat, discarded == secondToLast ? last : secondToLast, discarded);
  } else {
    OpenCard(seat, last);
  }
}

bool XitoGame::HaveAllOpenedCard() const {
  return std::ranges::all_of(ActiveSeats(), [this](int seat) { return hands[seat].hasOpenedCard; });
}

std::vector<CardData> XitoGame::FaceUpCards(int seat) const {
  std::vector<CardData> faceUp;
  const Hand& hand = hands[seat];
  if (!hand.hasOpenedCard) return faceUp;
  for (int i = 0; i < static_cast<int>(hand.cards.size()); ++i) {
    if (!mode.IsFaceDown(i)) faceUp.push_back(hand.cards[i]);
  }
  return faceUp;
}

// ---- rounds -------------------------------------------------------------------------------------
void XitoGame::UpdateLeader() {
  const auto isBetter = [this](int a, int b) {
    return IsBetterXitoHand(EvaluateXitoHand(FaceUpCards(a)), EvaluateXitoHand(FaceUpCards(b)));
  };
  const auto seats = ActiveSeats();
  leaderSeat = *std::ranges::min_element(seats, isBetter);  // the best cards come first in this order
}

void XitoGame::StartNextRound() {
  ++startedRounds;
  for (int seat : ActiveSeats()) DealCardTo(seat);
  UpdateLeader();
  StartBettingRound(bets);
  turnSeat = FindSeatToBet(bets, leaderSeat);
}

std::optional<XitoBetPayment> XitoGame::Bet(XitoBet bet) {
  const auto paid = turnSeat < 0 ? std::nullopt : PlaceBet(bets, turnSeat, bet);
  if (paid) turnSeat = FindSeatToBet(bets, turnSeat + 1);
  return paid;
}

std::vector<int> XitoGame::ActiveSeats() const {
  std::vector<int> seats;
  for (int i = 0; i < XitoBettingState::seatCount; ++i) {
    const int seat = (leaderSeat + i) % XitoBettingState::seatCount;
    if (bets.seats[seat].isActivePlayer) seats.push_back(seat);
  }
  return seats;
}

std::vector<int> XitoGame::RankSeats() const {
  auto seats = ActiveSeats();
  std::ranges::sort(seats, [this](int a, int b) {
    return IsBetterXitoHand(EvaluateXitoHand(hands[a].cards), EvaluateXitoHand(hands[b].cards));
  });
  return seats;
}

}  // namespace plazio
