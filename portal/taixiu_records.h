// What the dice game writes down: stakes before they are answered, and what each round paid. Gold moves in the same
// transaction, so nothing is booked twice or lost, whenever the portal ends.
#pragma once
#include "portal/server.h"
#include "portal/taixiu_round.h"

namespace plazio {

class TaiXiuRecords {
 public:
  using Version = Overunder::MiniGameType;
  explicit TaiXiuRecords(Server& server);  // gives back the stakes of a round that an earlier run did not end

  bool PlaceBet(Version version, int64_t round, const TaiXiuBet& bet);  // false: he has too little gold
  struct Outcome {                                                      // of a round, for one who has bet
    int64_t account;
    Overunder::OverUnderResult result;
    Overunder::WinStreakToC streak;
  };
  std::vector<Outcome> PayRound(Version version, const TaiXiuRound& round);  // everybody, or nobody

  int64_t LastRoundNumber(Version version);
  void Add(Version version, const TaiXiuRound& round);  // to the past ones
  Overunder::GameHistoryRes LoadRoundHistory(Version version, int64_t last);
  Overunder::MyHistoryBetToC LoadBetHistory(Version version, int64_t account, int64_t last);
  std::vector<Overunder::LatestWinUser> TopWinners(Version version, int64_t since);  // ms since 1970; the highest first

  int WinStreakOf(Version version, int64_t account);  // in a row

 private:
  Overunder::WinStreakToC UpdateWinStreak(Version version, int64_t account, int64_t round, bool isWin);
  Server& server_;
  Database& database_;
};

}  // namespace plazio
