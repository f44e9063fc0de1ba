#include "portal/taixiu_round.h"

#include <algorithm>
#include <numeric>
#include <set>

namespace plazio {

TaiXiuRound::Stake TaiXiuRound::Of(int64_t account) const {
  Stake stake;
  for (const TaiXiuBet& bet : bets) {
    if (bet.account != account) continue;
    stake.side = bet.side;
    stake.money += bet.money;
  }
  return stake;
}

int64_t TaiXiuRound::Sum(Overunder::BettingType side) const {
  int64_t sum = 0;
  for (const TaiXiuBet& bet : bets) sum += bet.side == side ? bet.money : 0;
  return sum;
}

int TaiXiuRound::Players(Overunder::BettingType side) const {
  std::set<std::pair<int64_t, std::string_view>> players;
  for (const TaiXiuBet& bet : bets) {
    if (bet.side == side) players.insert({bet.account, bet.nickname});
  }
  return static_cast<int>(players.size());
}

Overunder::BettingStatus TaiXiuRound::Judge(int64_t account, Overunder::BettingType side, int64_t money) const {
  const Stake before = Of(account);
  const bool isSide = side == Overunder::OVER || side == Overunder::UNDER;
  if (!isOpen || !isSide || money <= 0 || (before.money && before.side != side)) return Overunder::FAIL;
  return money > mostBet - before.money ? Overunder::MAX_BET_MONEY : Overunder::OK;
}

Overunder::BettingType TaiXiuRound::Winner() const {
  return std::accumulate(dice.begin(), dice.end(), 0) >= 11 ? Overunder::OVER : Overunder::UNDER;
}

std::vector<int64_t> TaiXiuRound::Accounts() const {
  std::set<int64_t> accounts;
  for (const TaiXiuBet& bet : bets) accounts.insert(bet.account);
  accounts.erase(0);
  return {accounts.begin(), accounts.end()};
}

}  // namespace plazio
