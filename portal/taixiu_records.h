// Stores the bets and results of Tài xỉu, the dice game. Each is saved in the same transaction as the gold that it
// moves, so no gold is lost or paid twice if the portal stops at any moment.
#pragma once
#include "portal/server.h"
#include "portal/taixiu_round.h"

namespace plazio {

class TaiXiuRecords {
 public:
  using Version = Overunder::MiniGameType;
  explicit TaiXiuRecords(Server& server);  // refunds the bets of rounds that the last run of the portal didn't finish

  bool PlaceBet(Version version, int64_t round, const TaiXiuBet& bet);  // false: too little gold
  struct PlayerResult {  // what a player who has bet is told after the round
    int64_t account;
    Overunder::OverUnderResult result;
    Overunder::WinStreakToC streak;
  };
  std::vector<PlayerResult> PayRound(Version version,
                                     const TaiXiuRound& round);  // pays all players, or none if it throws

  int64_t LastRoundNumber(Version version);
  void AddRound(Version version, const TaiXiuRound& round);  // to the round history
  Overunder::GameHistoryRes LoadRoundHistory(Version version, int64_t last);
  Overunder::MyHistoryBetToC LoadBetHistory(Version version, int64_t account, int64_t last);
  std::vector<Overunder::LatestWinUser> TopWinners(Version version, int64_t since);  // `since`: ms since 1970

  int WinStreakOf(Version version, int64_t account);

 private:
  Overunder::WinStreakToC UpdateWinStreak(Version version, int64_t account, int64_t round, bool isWin);
  Server& server_;
  Database& database_;
};

}  // namespace plazio
