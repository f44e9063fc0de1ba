// Stores the bets and results of Tài xỉu, the dice game. Each is stored in one transaction with the gold that it moves,
// so that no gold is lost or paid twice if the portal crashes.
#pragma once
#include "portal/server.h"
#include "portal/taixiu_round.h"

namespace plazio {

class TaiXiuRecords {
 public:
  using Version = Overunder::MiniGameType;  // the portal runs two versions of the game side by side
  explicit TaiXiuRecords(Server& server);   // refunds the bets of rounds that the last run of the portal didn't finish

  // Takes the gold and stores the bet. Returns false if the player has too little gold.
  bool PayAndStoreBet(Version version, int64_t round, const TaiXiuBet& bet);
  // The messages for a player who has bet in the round.
  struct PlayerResultMessages {
    int64_t account;
    Overunder::OverUnderResult result;
    Overunder::WinStreakToC streak;
  };
  // Stores the round and pays the winners. If it throws, nothing was stored or paid.
  std::vector<PlayerResultMessages> SettleRound(Version version, const TaiXiuRound& round);

  int64_t LastUsedRoundNumber(Version version);  // also counts rounds that never ended; 0 if there are none
  void AddRoundToHistory(Version version, const TaiXiuRound& round);  // only stores the dice
  // Returns the dice of the last 50 rounds up to `lastRound`.
  Overunder::GameHistoryRes LoadRoundHistory(Version version, int64_t lastRound);
  // Returns the player's bets and rewards, at most 50 of each. Leaves out rounds after `lastRound`.
  Overunder::MyHistoryBetToC LoadBetHistory(Version version, int64_t account, int64_t lastRound);
  // Returns the players who won the most gold since this time.
  std::vector<Overunder::LatestWinUser> TopTenWinners(Version version, int64_t sinceUnixMilliseconds);

  // After the 10th win in a row, counting starts again at 0.
  int WinStreakModulo10(Version version, int64_t account);

 private:
  // Counts a win, or resets the count after a loss. Pays the reward for the 5th and the 10th win in a row.
  Overunder::WinStreakToC UpdateWinStreak(Version version, int64_t account, int64_t round, bool isWin);
  Server& server_;
  Database& database_;
};

}  // namespace plazio
