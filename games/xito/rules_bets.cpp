#include "games/xito/rules_bets.h"

#include <algorithm>

namespace plazio {

using enum XitoBet;

int XitoBets::CountIn() const { return static_cast<int>(std::ranges::count_if(seats, &Seat::isIn)); }

static void Pay(XitoBets& bets, XitoBets::Seat& seat, int64_t money) {
  seat.gold -= money;
  seat.paid += money;
  seat.inRound += money;
  bets.pot += money;
  bets.highest = std::max(bets.highest, seat.inRound);
}

void PayStake(XitoBets& bets) {
  for (auto& seat : bets.seats) {
    if (seat.isIn) Pay(bets, seat, std::min(seat.gold, bets.stake));
  }
}

void BeginBets(XitoBets& bets) {
  bets.highest = 0;
  for (auto& seat : bets.seats) seat.inRound = 0, seat.hasSpoken = false;
}

int NextToBet(const XitoBets& bets, int from) {
  const auto canPay = std::ranges::count_if(bets.seats, [](auto& seat) { return seat.isIn && seat.gold > 0; });
  for (int i = 0; i < XitoBets::seatCount && bets.CountIn() > 1; ++i) {
    const int index = (from + i) % XitoBets::seatCount;
    const auto& seat = bets.seats[index];
    if (!seat.isIn || seat.gold == 0) continue;
    const bool hasRivals = canPay > 1 && !seat.hasSpoken;
    if (bets.ToCall(index) > 0 || hasRivals) return index;
  }
  return -1;
}

std::vector<XitoOffer> OfferBets(const XitoBets& bets, int seat) {
  const int64_t gold = bets.seats[seat].gold, call = bets.ToCall(seat), pot = bets.pot + call;
  const auto cost = [&](int64_t raise) { return raise > 0 && call + raise <= gold ? call + raise : -1; };
  return {{Die, 0},
          {Check, call > 0 ? -1 : 0},
          call > 0 ? XitoOffer{Call, call <= gold ? call : -1} : XitoOffer{Chip, cost(bets.stake)},
          {Quarter, cost(pot / 4)},
          {Half, cost(pot / 2)},
          {Full, cost(pot)},
          {Allin, gold}};
}

XitoBet AutomaticBet(const XitoBets& bets, int seat) {
  for (auto [bet, cost] : OfferBets(bets, seat)) {
    if ((bet == Call || bet == Chip) && cost >= 0) return bet;
  }
  return Allin;
}

std::optional<XitoPaid> PlaceBet(XitoBets& bets, int index, XitoBet bet) {
  const auto offers = OfferBets(bets, index);
  const auto offer = std::ranges::find(offers, bet, &XitoOffer::bet);
  if (offer == offers.end() || offer->cost < 0) return {};
  auto& seat = bets.seats[index];
  const XitoPaid paid{.call = std::min(offer->cost, bets.ToCall(index)),
                      .raise = std::max<int64_t>(0, offer->cost - bets.ToCall(index))};
  seat.hasSpoken = true;
  if (bet == Die) seat.isIn = false;
  Pay(bets, seat, offer->cost);
  return paid;
}

std::array<int64_t, XitoBets::seatCount> SharePot(const XitoBets& bets, const std::vector<int>& bestFirst) {
  std::array<int64_t, XitoBets::seatCount> shares{};
  std::vector<int64_t> levels;
  for (auto& seat : bets.seats) levels.push_back(seat.paid);
  std::ranges::sort(levels);
  int64_t below = 0;
  for (int64_t level : levels) {  // what those who have paid at least so much have paid above the level below
    int64_t part = 0;
    int payers = 0, payer = -1;
    for (int seat = 0; seat < XitoBets::seatCount; ++seat) {
      if (bets.seats[seat].paid < level || level == below) continue;
      part += level - below;
      ++payers;
      payer = seat;
    }
    below = level;
    if (!payers) continue;
    const auto best = std::ranges::find_if(bestFirst, [&](int seat) { return bets.seats[seat].paid >= level; });
    shares[payers == 1 ? payer : best == bestFirst.end() ? bestFirst.front() : *best] += part;
  }
  return shares;
}

}  // namespace plazio
