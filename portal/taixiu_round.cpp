#include "portal/taixiu_round.h"

#include <numeric>

namespace plazio {

void TaiXiuRound::AddBet(const TaiXiuBet& bet) {
  bets.push_back(bet);
  const std::string botName = bet.account ? "" : bet.nickname;
  PlayerTotalBet& totalBet = totalBets[{bet.account, botName}];
  Pot& pot = pots[bet.side];
  if (totalBet.money == 0) ++pot.playerCount;
  pot.money += bet.money;
  totalBet.side = bet.side;
  totalBet.money += bet.money;
}

TaiXiuRound::PlayerTotalBet TaiXiuRound::TotalBetOf(int64_t account, const std::string& botName) const {
  const auto totalBet = totalBets.find({account, botName});
  return totalBet == totalBets.end() ? PlayerTotalBet() : totalBet->second;
}

TaiXiuRound::Pot TaiXiuRound::PotOf(Overunder::BettingType side) const {
  const auto pot = pots.find(side);
  return pot == pots.end() ? Pot() : pot->second;
}

Overunder::BettingStatus TaiXiuRound::CheckBetExceptBalance(int64_t account, Overunder::BettingType side,
                                                            int64_t money) const {
  const PlayerTotalBet before = TotalBetOf(account);
  const bool isValidSide = side == Overunder::OVER || side == Overunder::UNDER;
  if (!acceptsBets || !isValidSide || money <= 0 || (before.money && before.side != side)) return Overunder::FAIL;
  return money > maxBetPerPlayer - before.money ? Overunder::MAX_BET_MONEY : Overunder::OK;
}

Overunder::BettingType TaiXiuRound::WinningSide() const {
  const int sum = std::accumulate(dice.begin(), dice.end(), 0);
  return sum >= 11 ? Overunder::OVER : Overunder::UNDER;
}

std::vector<int64_t> TaiXiuRound::AccountsWithBets() const {
  std::vector<int64_t> accounts;
  for (const auto& [accountAndName, totalBet] : totalBets) {
    if (accountAndName.first) accounts.push_back(accountAndName.first);
  }
  return accounts;
}

}  // namespace plazio
