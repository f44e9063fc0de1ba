#include "portal/taixiu_round.h"

#include <numeric>

namespace plazio {

void TaiXiuRound::AddBet(const TaiXiuBet& bet) {
  bets.push_back(bet);
  Stake& stake = stakes[{bet.account, bet.account ? "" : bet.nickname}];
  Pot& pot = pots[bet.side];
  pot.players += !stake.money;
  pot.money += bet.money;
  stake.side = bet.side;
  stake.money += bet.money;
}

TaiXiuRound::Stake TaiXiuRound::StakeOf(int64_t account, const std::string& crowdName) const {
  const auto stake = stakes.find({account, crowdName});
  return stake == stakes.end() ? Stake() : stake->second;
}

TaiXiuRound::Pot TaiXiuRound::PotOf(Overunder::BettingType side) const {
  const auto pot = pots.find(side);
  return pot == pots.end() ? Pot() : pot->second;
}

Overunder::BettingStatus TaiXiuRound::CheckBet(int64_t account, Overunder::BettingType side, int64_t money) const {
  const Stake before = StakeOf(account);
  const bool isSide = side == Overunder::OVER || side == Overunder::UNDER;
  if (!acceptsBets || !isSide || money <= 0 || (before.money && before.side != side)) return Overunder::FAIL;
  return money > maxBet - before.money ? Overunder::MAX_BET_MONEY : Overunder::OK;
}

Overunder::BettingType TaiXiuRound::Winner() const {
  return std::accumulate(dice.begin(), dice.end(), 0) >= 11 ? Overunder::OVER : Overunder::UNDER;
}

std::vector<int64_t> TaiXiuRound::AccountsWithBets() const {
  std::vector<int64_t> accounts;
  for (auto& [who, stake] : stakes) {
    if (who.first) accounts.push_back(who.first);
  }
  return accounts;
}

}  // namespace plazio
