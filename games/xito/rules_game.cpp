#include "games/xito/rules_game.h"

#include <algorithm>

namespace plazio {

void XitoGame::DealOne(int seat) {
  Hand& hand = hands[seat];
  hand.cards.push_back(hand.coming.front());
  hand.coming.erase(hand.coming.begin());
}

void XitoGame::Begin(const std::vector<CardData>& deck) {
  PayStake(bets);
  auto next = deck.begin();
  for (int seat = 0; seat < XitoBets::seatCount; ++seat) {
    if (!bets.seats[seat].isIn) continue;
    const auto first = std::exchange(next, next + mode.HandSize() + mode.HasDiscard());
    hands[seat].coming.assign(first, next);
    for (int i = 0; i < mode.FirstCards(); ++i) DealOne(seat);
  }
}

// ---- the card that everybody may see -------------------------------------------------------------
bool XitoGame::Open(int seat, const CardData& shown, const CardData& discarded) {
  Hand& hand = hands[seat];
  std::vector<CardData> left = hand.cards;
  const bool holdsBoth = std::erase(left, shown) && (!mode.HasDiscard() || std::erase(left, discarded));
  if (!bets.seats[seat].isIn || hand.hasOpened || !holdsBoth) return false;
  left.push_back(shown);
  hand.cards = left;
  if (mode.HasDiscard()) hand.discarded = discarded;
  return hand.hasOpened = true;
}

void XitoGame::OpenLast(int seat) {
  const auto cards = hands[seat].cards;
  const CardData last = cards.back(), other = cards[cards.size() - 2], discarded = hands[seat].marked.value_or(last);
  mode.HasDiscard() ? Open(seat, discarded == other ? last : other, discarded) : Open(seat, last);
}

bool XitoGame::HaveAllOpened() const {
  return std::ranges::all_of(InOrder(), [this](int seat) { return hands[seat].hasOpened; });
}

std::vector<CardData> XitoGame::OpenCards(int seat) const {
  std::vector<CardData> open;
  const Hand& hand = hands[seat];
  for (int i = 0; hand.hasOpened && i < static_cast<int>(hand.cards.size()); ++i) {
    if (!mode.IsHidden(i)) open.push_back(hand.cards[i]);
  }
  return open;
}

// ---- rounds --------------------------------------------------------------------------------------
void XitoGame::Lead() {
  const auto isBetter = [this](int a, int b) {
    return IsBetterXitoHand(RateXitoHand(OpenCards(a)), RateXitoHand(OpenCards(b)));
  };
  const auto seats = InOrder();
  leader = *std::ranges::min_element(seats, isBetter);
}

void XitoGame::DealRound() {
  ++round;
  for (int seat : InOrder()) DealOne(seat);
  Lead();
  BeginBets(bets);
  turn = NextToBet(bets, leader);
}

std::optional<XitoPaid> XitoGame::Bet(XitoBet bet) {
  const auto paid = turn < 0 ? std::nullopt : PlaceBet(bets, turn, bet);
  if (paid) turn = NextToBet(bets, turn + 1);
  return paid;
}

std::vector<int> XitoGame::InOrder() const {
  std::vector<int> seats;
  for (int i = 0; i < XitoBets::seatCount; ++i) {
    const int seat = (leader + i) % XitoBets::seatCount;
    if (bets.seats[seat].isIn) seats.push_back(seat);
  }
  return seats;
}

std::vector<int> XitoGame::BestFirst() const {
  auto seats = InOrder();
  std::ranges::sort(seats, [this](int a, int b) {
    return IsBetterXitoHand(RateXitoHand(hands[a].cards), RateXitoHand(hands[b].cards));
  });
  return seats;
}

}  // namespace plazio
