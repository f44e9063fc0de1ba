#include "games/xito/rules_bets.h"

#include <algorithm>

namespace plazio {

using enum XitoBet;

int XitoBettingState::CountActivePlayers() const {
  return static_cast<int>(std::ranges::count_if(seats, &Seat::isActivePlayer));
}

static void PayIntoPot(XitoBettingState& bets, XitoBettingState::Seat& seat, int64_t money) {
  seat.gold -= money;
  seat.paidInHand += money;
  seat.paidInRound += money;
  bets.pot += money;
  bets.highestPaidInRound = std::max(bets.highestPaidInRound, seat.paidInRound);
}

void CollectStakes(XitoBettingState& bets) {
  for (auto& seat : bets.seats) {
    if (seat.isActivePlayer) PayIntoPot(bets, seat, std::min(seat.gold, bets.stake));
  }
}

void StartBettingRound(XitoBettingState& bets) {
  bets.highestPaidInRound = 0;
  for (auto& seat : bets.seats) seat.paidInRound = 0, seat.hasActed = false;
}

int NextToBet(const XitoBettingState& bets, int from) {
  const auto canPay =
      std::ranges::count_if(bets.seats, [](auto& seat) { return seat.isActivePlayer && seat.gold > 0; });
  for (int i = 0; i < XitoBettingState::seatCount && bets.CountActivePlayers() > 1; ++i) {
    const int index = (from + i) % XitoBettingState::seatCount;
    const auto& seat = bets.seats[index];
    if (!seat.isActivePlayer || seat.gold == 0) continue;
    const bool hasRivals = canPay > 1 && !seat.hasActed;
    if (bets.AmountToCall(index) > 0 || hasRivals) return index;
  }
  return -1;
}

std::vector<XitoOfferedBet> GetOfferedBets(const XitoBettingState& bets, int seat) {
  const int64_t gold = bets.seats[seat].gold, call = bets.AmountToCall(seat), pot = bets.pot + call;
  const auto cost = [&](int64_t raise) { return raise > 0 && call + raise <= gold ? call + raise : -1; };
  return {{Die, 0},
          {Check, call > 0 ? -1 : 0},
          call > 0 ? XitoOfferedBet{Call, call <= gold ? call : -1} : XitoOfferedBet{Chip, cost(bets.stake)},
          {Quarter, cost(pot / 4)},
          {Half, cost(pot / 2)},
          {Full, cost(pot)},
          {Allin, gold}};
}

XitoBet AutomaticBet(const XitoBettingState& bets, int seat) {
  for (auto [bet, cost] : GetOfferedBets(bets, seat)) {
    if ((bet == Call || bet == Chip) && cost >= 0) return bet;
  }
  return Allin;
}

std::optional<XitoPayment> PlaceBet(XitoBettingState& bets, int index, XitoBet bet) {
  const auto offers = GetOfferedBets(bets, index);
  const auto offer = std::ranges::find(offers, bet, &XitoOfferedBet::bet);
  if (offer == offers.end() || offer->cost < 0) return {};
  auto& seat = bets.seats[index];
  const XitoPayment paid{.call = std::min(offer->cost, bets.AmountToCall(index)),
                         .raise = std::max<int64_t>(0, offer->cost - bets.AmountToCall(index))};
  seat.hasActed = true;
  if (bet == Die) seat.isActivePlayer = false;
  PayIntoPot(bets, seat, offer->cost);
  return paid;
}

std::array<int64_t, XitoBettingState::seatCount> SharePot(const XitoBettingState& bets,
                                                          const std::vector<int>& bestFirst) {
  std::array<int64_t, XitoBettingState::seatCount> shares{};
  std::vector<int64_t> levels;
  for (auto& seat : bets.seats) levels.push_back(seat.paidInHand);
  std::ranges::sort(levels);
  int64_t below = 0;
  // Shares the part of each payment between the previous level and this one.
  for (int64_t level : levels) {
    int64_t part = 0;
    int payers = 0, payer = -1;
    for (int seat = 0; seat < XitoBettingState::seatCount; ++seat) {
      if (bets.seats[seat].paidInHand < level || level == below) continue;
      part += level - below;
      ++payers;
      payer = seat;
    }
    below = level;
    if (!payers) continue;
    const auto best = std::ranges::find_if(bestFirst, [&](int seat) { return bets.seats[seat].paidInHand >= level; });
    shares[payers == 1 ? payer : best == bestFirst.end() ? bestFirst.front() : *best] += part;
  }
  return shares;
}

}  // namespace plazio
