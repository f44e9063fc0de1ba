// Stores the bets and results of Tài xỉu, the dice game, each in the same transaction as the gold that it moves. So no
// gold is lost or paid twice, even if the portal stops at that moment.
#pragma once
#include "portal/server.h"
#include "portal/taixiu_round.h"

namespace plazio {

class TaiXiuRecords {
 public:
  using Version = Overunder::MiniGameType;
  explicit TaiXiuRecords(Server& server);  // refunds the bets of rounds that the last run of the portal didn't finish

  // Takes the gold from the player and stores the bet. Returns false if the player has too little gold.
  bool PlaceBet(Version version, int64_t round, const TaiXiuBet& bet);
  struct PlayerResult {  // the messages that a player who has bet gets at the end of the round
    int64_t account;
    Overunder::OverUnderResult result;
    Overunder::WinStreakToC streak;
  };
  // Stores the round and pays all players who have won. If it throws, nothing was stored or paid.
  std::vector<PlayerResult> StoreAndPayRound(Version version, const TaiXiuRound& round);

  int64_t LastRoundNumber(Version version);
  void AddRound(Version version, const TaiXiuRound& round);  // to the round history, without paying
  // Both histories end with the round `lastRound`.
  Overunder::GameHistoryRes LoadRoundHistory(Version version, int64_t lastRound);
  Overunder::MyHistoryBetToC LoadBetHistory(Version version, int64_t account, int64_t lastRound);
  // Returns the ten players who have won the most gold since this time.
  std::vector<Overunder::LatestWinUser> TopWinners(Version version, int64_t sinceUnixMilliseconds);

  // Returns how often the player has won in a row. After the 10th win, counting starts again at 0.
  int WinStreakOf(Version version, int64_t account);

 private:
  // Counts a win, or resets the count after a loss. Some counts bring the player a reward.
  Overunder::WinStreakToC UpdateWinStreakAndPayReward(Version version, int64_t account, int64_t round, bool isWin);
  Server& server_;
  Database& database_;
};

}  // namespace plazio
