#include "portal/taixiu_round.h"

#include <numeric>

namespace plazio {

void TaiXiuRound::AddBet(const TaiXiuBet& bet) {
  bets.push_back(bet);
  Stake& stake = stakes[{bet.account, bet.account ? "" : bet.nickname}];
  Pot& pot = pots[bet.side];
  if (stake.money == 0) ++pot.players;
  pot.money += bet.money;
  stake.side = bet.side;
  stake.money += bet.money;
}

TaiXiuRound::Stake TaiXiuRound::StakeOf(int64_t account, const std::string& botName) const {
  const auto stake = stakes.find({account, botName});
  return stake == stakes.end() ? Stake() : stake->second;
}

TaiXiuRound::Pot TaiXiuRound::PotOf(Overunder::BettingType side) const {
  const auto pot = pots.find(side);
  return pot == pots.end() ? Pot() : pot->second;
}

Overunder::BettingStatus TaiXiuRound::CheckBet(int64_t account, Overunder::BettingType side, int64_t money) const {
  const Stake before = StakeOf(account);
  const bool isValidSide = side == Overunder::OVER || side == Overunder::UNDER;
  if (!acceptsBets || !isValidSide || money <= 0 || (before.money && before.side != side)) return Overunder::FAIL;
  return money > maxBetPerPlayer - before.money ? Overunder::MAX_BET_MONEY : Overunder::OK;
}

Overunder::BettingType TaiXiuRound::WinningSide() const {
  return std::accumulate(dice.begin(), dice.end(), 0) >= 11 ? Overunder::OVER : Overunder::UNDER;
}

std::vector<int64_t> TaiXiuRound::AccountsWithBets() const {
  std::vector<int64_t> accounts;
  for (const auto& [accountAndName, stake] : stakes) {
    if (accountAndName.first) accounts.push_back(accountAndName.first);
  }
  return accounts;
}

}  // namespace plazio
