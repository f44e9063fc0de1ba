#include "games/xito/rules_bets.h"

#include <algorithm>

namespace plazio {

using enum XitoBet;

int XitoBettingState::CountActivePlayers() const {
  return static_cast<int>(std::ranges::count_if(seats, &Seat::isActivePlayer));
}

// `money` must not exceed the player's gold.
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
  for (auto& seat : bets.seats) {
    seat.paidInRound = 0;
    seat.hasActedInRound = false;
  }
}

int FindSeatToBet(const XitoBettingState& bets, int startSeat) {
  const auto playersWithGold =
      std::ranges::count_if(bets.seats, [](auto& seat) { return seat.isActivePlayer && seat.gold > 0; });
  if (bets.CountActivePlayers() < 2) return -1;
  for (int i = 0; i < XitoBettingState::seatCount; ++i) {
    const int index = (startSeat + i) % XitoBettingState::seatCount;
    const auto& seat = bets.seats[index];
    if (!seat.isActivePlayer || seat.gold == 0) continue;
    // If the others have no gold left, nobody could call.
    const bool canBet = playersWithGold > 1 && !seat.hasActedInRound;
    if (bets.AmountToCall(index) > 0 || canBet) return index;
  }
  return -1;
}

std::vector<XitoBetCost> GetBetCosts(const XitoBettingState& bets, int seat) {
  const int64_t gold = bets.seats[seat].gold, call = bets.AmountToCall(seat), potAfterCall = bets.pot + call;
  const int64_t callCost = call <= gold ? call : -1;
  const auto raiseCost = [&](int64_t raise) { return raise > 0 && call + raise <= gold ? call + raise : -1; };
  const bool hasBetToCall = call > 0;
  return {{Die, 0},
          {Check, hasBetToCall ? -1 : 0},
          hasBetToCall ? XitoBetCost{Call, callCost} : XitoBetCost{BetStake, raiseCost(bets.stake)},
          {Quarter, raiseCost(potAfterCall / 4)},
          {Half, raiseCost(potAfterCall / 2)},
          {Full, raiseCost(potAfterCall)},
          {Allin, gold}};
}

XitoBet ChooseAutomaticFirstRoundBet(const XitoBettingState& bets, int seat) {
  for (auto [bet, cost] : GetBetCosts(bets, seat)) {
    if ((bet == Call || bet == BetStake) && cost >= 0) return bet;
  }
  return Allin;
}

std::optional<XitoBetPayment> PlaceBet(XitoBettingState& bets, int seat, XitoBet bet) {
  const auto offers = GetBetCosts(bets, seat);
  const auto offer = std::ranges::find(offers, bet, &XitoBetCost::bet);
  if (offer == offers.end() || offer->cost < 0) return {};
  auto& player = bets.seats[seat];
  const XitoBetPayment paid{.call = std::min(offer->cost, bets.AmountToCall(seat)),
                            .raise = std::max<int64_t>(0, offer->cost - bets.AmountToCall(seat))};
  player.hasActedInRound = true;
  if (bet == Die) player.isActivePlayer = false;
  PayIntoPot(bets, player, offer->cost);
  return paid;
}

std::array<int64_t, XitoBettingState::seatCount> SharePot(const XitoBettingState& bets,
                                                          const std::vector<int>& bestFirst) {
  std::array<int64_t, XitoBettingState::seatCount> shares{};
  std::vector<int64_t> levels;  // the amounts that players paid
  for (auto& seat : bets.seats) levels.push_back(seat.paidInHand);
  std::ranges::sort(levels);
  int64_t previousLevel = 0;
  // The parts of all payments between two levels are one side pot. The payer with the best cards wins it.
  for (int64_t level : levels) {
    if (level == previousLevel) continue;  // no gold between equal levels
    int64_t sidePot = 0;
    int payerCount = 0, lastPayer = -1;
    for (int seat = 0; seat < XitoBettingState::seatCount; ++seat) {
      if (bets.seats[seat].paidInHand < level) continue;
      sidePot += level - previousLevel;
      ++payerCount;
      lastPayer = seat;
    }
    previousLevel = level;
    const auto best = std::ranges::find_if(bestFirst, [&](int seat) { return bets.seats[seat].paidInHand >= level; });
    if (payerCount == 1) {
      shares[lastPayer] += sidePot;  // nobody matched this part, so it goes back
    } else if (best != bestFirst.end()) {
      shares[*best] += sidePot;
    } else {
      shares[bestFirst.front()] += sidePot;  // all payers of this part folded, so the best active player wins it
    }
  }
  return shares;
}

}  // namespace plazio
