#include "portal/taixiu_records.h"

#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

TaiXiuRecords::TaiXiuRecords(Server& server) : server_(server), database_(server.database) {
  database_.EnsureTable("taixiu_rounds",
                        "version INTEGER, number INTEGER, dice1 INTEGER, dice2 INTEGER, dice3 INTEGER, "
                        "PRIMARY KEY(version, number)");
  database_.EnsureTable(
      "taixiu_bets",  // `paid` is NULL until the round ends
      "version INTEGER, round INTEGER, account INTEGER, side INTEGER, money INTEGER, time INTEGER, paid INTEGER, "
      "PRIMARY KEY(version, round, account)");
  database_.Run("CREATE INDEX IF NOT EXISTS taixiu_bets_of ON taixiu_bets(account, version, round)");
  database_.Run("CREATE INDEX IF NOT EXISTS taixiu_bets_by_time ON taixiu_bets(version, time)");
  database_.EnsureTable("taixiu_wins",
                        "version INTEGER, account INTEGER, count INTEGER, PRIMARY KEY(version, account)");
  database_.EnsureTable("taixiu_rewards",
                        "version INTEGER, round INTEGER, account INTEGER, wins INTEGER, reward INTEGER, time INTEGER");
  database_.InTransaction([&] {
    auto unpaid = database_.Query("SELECT account, money FROM taixiu_bets WHERE paid IS NULL");
    while (unpaid.executeStep()) {
      GrantGoldSilently(server_, unpaid.getColumn(0), unpaid.getColumn(1), "tai xiu, round not ended");
    }
    database_.Run("UPDATE taixiu_bets SET paid = money WHERE paid IS NULL");
  });
}

bool TaiXiuRecords::PayAndStoreBet(Version version, int64_t round, const TaiXiuBet& bet) {
  return database_.InTransaction([&] {
    if (!server_.accounts.TransferFunds("tai xiu, bet", {{bet.account, -bet.money}, {houseAccount, bet.money}}))
      return false;
    database_.Run(
        "INSERT INTO taixiu_bets VALUES(?, ?, ?, ?, ?, ?, NULL) "
        "ON CONFLICT DO UPDATE SET money = money + excluded.money",  // a player bets on only one side in each round
        version, round, bet.account, bet.side, bet.money, bet.unixMilliseconds);
    return true;
  });
}

std::vector<TaiXiuRecords::PlayerResultMessages> TaiXiuRecords::SettleRound(Version version, const TaiXiuRound& round) {
  return database_.InTransaction([&] {
    AddRoundToHistory(version, round);
    std::vector<PlayerResultMessages> results;
    for (int64_t account : round.AccountsWithBets()) {
      const auto totalBet = round.TotalBetOf(account);
      const int64_t paid = round.PayoutOf(totalBet);
      const int64_t net = paid - totalBet.money;
      if (paid) GrantGoldSilently(server_, account, paid, "tai xiu, win");
      database_.Run("UPDATE taixiu_bets SET paid = ? WHERE version = ? AND round = ? AND account = ?", paid, version,
                    round.number, account);
      PlayerResultMessages& playerResult = results.emplace_back();
      playerResult.account = account;
      playerResult.streak = UpdateWinStreak(version, account, round.number, paid > 0);
      const Account player = server_.accounts.Find(account).value();
      Overunder::OverUnderResult& result = playerResult.result;
      result.set_service_id(version);
      result.set_game_no(round.number);
      result.set_plazio_id(player.plazioId);
      result.set_change_money(std::max<int64_t>(net, 0));
      result.set_total_win_lose_money(net);
      result.set_total_actual_bet_money(totalBet.money);
      result.set_current_money(player.gold);
    }
    return results;
  });
}

// ---- past rounds ----------------------------------------------------------------------------------

// The numbers of rounds that never ended can't be used again, because their refunded bets are still stored.
int64_t TaiXiuRecords::LastUsedRoundNumber(Version version) {
  return std::max(database_.QueryNumberOrZero("SELECT MAX(number) FROM taixiu_rounds WHERE version = ?", version),
                  database_.QueryNumberOrZero("SELECT MAX(round) FROM taixiu_bets WHERE version = ?", version));
}

void TaiXiuRecords::AddRoundToHistory(Version version, const TaiXiuRound& round) {
  database_.Run("INSERT INTO taixiu_rounds VALUES(?, ?, ?, ?, ?)", version, round.number, round.dice[0], round.dice[1],
                round.dice[2]);
}

Overunder::GameHistoryRes TaiXiuRecords::LoadRoundHistory(Version version, int64_t lastRound) {
  constexpr int maxRounds = 50;
  Overunder::GameHistoryRes history;
  history.set_service_id(version);
  auto rounds = database_.Query(
      "SELECT dice1, dice2, dice3 FROM taixiu_rounds WHERE version = ? AND number BETWEEN ? AND ? "
      "ORDER BY number",
      version, lastRound - maxRounds + 1, lastRound);
  while (rounds.executeStep()) {
    auto& round = *history.add_historygame();
    round.set_dice1(rounds.getColumn(0));
    round.set_dice2(rounds.getColumn(1));
    round.set_dice3(rounds.getColumn(2));
  }
  return history;
}

Overunder::MyHistoryBetToC TaiXiuRecords::LoadBetHistory(Version version, int64_t account, int64_t lastRound) {
  Overunder::MyHistoryBetToC history;
  history.set_service_id(version);
  auto bets = database_.Query(
      "SELECT round, side, money, time, paid FROM taixiu_bets WHERE version = ? AND account = ? "
      "AND round <= ? AND paid IS NOT NULL ORDER BY round DESC LIMIT 50",
      version, account, lastRound);
  while (bets.executeStep()) {
    const int64_t totalBet = bets.getColumn(2), paid = bets.getColumn(4), net = paid - totalBet;
    const bool isRefunded = net == 0;  // a finished round pays double or nothing
    auto& round = *history.add_historylist();
    round.set_service_id(version);
    round.set_game_no(bets.getColumn(0));
    round.set_choose(Overunder::BettingType(bets.getColumn(1).getInt()));
    round.set_bet_time(bets.getColumn(3));
    round.set_change_money(std::max<int64_t>(net, 0));
    round.set_total_win_lose(net);
    round.set_refund_money(isRefunded ? totalBet : 0);
    round.set_result(Overunder::REFUND);
    if (net > 0) round.set_result(Overunder::WIN);
    if (net < 0) round.set_result(Overunder::LOSE);
  }
  auto rewards = database_.Query(
      "SELECT wins, reward, time, round FROM taixiu_rewards WHERE version = ? AND account = ? "
      "AND round <= ? ORDER BY round DESC LIMIT 50",
      version, account, lastRound);
  while (rewards.executeStep()) {
    auto& streak = *history.add_winstreaklist();
    streak.set_win_streak(rewards.getColumn(0));
    streak.set_reward(rewards.getColumn(1));
    streak.set_log_date(rewards.getColumn(2));
    streak.set_game_no(rewards.getColumn(3));
  }
  return history;
}

std::vector<Overunder::LatestWinUser> TaiXiuRecords::TopTenWinners(Version version, int64_t sinceUnixMilliseconds) {
  std::vector<Overunder::LatestWinUser> winners;
  auto all = database_.Query(
      "SELECT nickname, SUM(paid - money) AS won FROM taixiu_bets JOIN accounts ON id = account "
      "WHERE version = ? AND time >= ? AND paid > money GROUP BY account ORDER BY won DESC LIMIT 10",
      version, sinceUnixMilliseconds);
  while (all.executeStep()) {
    auto& winner = winners.emplace_back();
    winner.set_nickname(all.getColumn(0).getString());
    winner.set_win_money(all.getColumn(1));
  }
  return winners;
}

// ---- win streaks -----------------------------------------------------------------------------------
int TaiXiuRecords::WinStreakModulo10(Version version, int64_t account) {
  return static_cast<int>(
      database_.QueryNumberOrZero("SELECT count FROM taixiu_wins WHERE version = ? AND account = ?", version, account));
}

Overunder::WinStreakToC TaiXiuRecords::UpdateWinStreak(Version version, int64_t account, int64_t round, bool isWin) {
  constexpr int maxWins = 10;
  const std::map<int, int64_t> fullRewards{{5, 50'000}, {maxWins, 200'000}};  // gold, by wins in a row
  Overunder::WinStreakToC streak;
  const int wins = isWin ? WinStreakModulo10(version, account) + 1 : 0;
  // The reward is at most what the player bet in the rounds of this streak. Otherwise, players could win large rewards
  // with tiny bets.
  const int64_t sumOfStreakBets = database_.QueryNumberOrZero(
      "SELECT SUM(money) FROM (SELECT money FROM taixiu_bets WHERE version = ? AND account = ? AND paid > money "
      "ORDER BY round DESC LIMIT ?)",
      version, account, wins);
  const auto fullReward = fullRewards.find(wins);
  const int64_t reward = fullReward == fullRewards.end() ? 0 : std::min(sumOfStreakBets, fullReward->second);
  streak.set_service_id(version);
  streak.set_win_streak(wins);
  streak.set_reward(reward);
  streak.set_ismaximum(wins == maxWins);
  database_.Run("INSERT INTO taixiu_wins VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET count = excluded.count", version,
                account, wins % maxWins);
  if (!reward) return streak;
  GrantGoldSilently(server_, account, reward, "tai xiu, wins in a row");
  database_.Run("INSERT INTO taixiu_rewards VALUES(?, ?, ?, ?, ?, ?)", version, round, account, wins, reward,
                UnixMilliseconds(server_));
  return streak;
}

}  // namespace plazio
