// What the dice game writes down: stakes before they are answered, and what each round paid. Gold moves in the same
// transaction, so nothing is booked twice or lost, whenever the portal ends.
#pragma once
#include "portal/hall.h"
#include "portal/taixiu_round.h"

namespace plazio {

class TaiXiuBook {
 public:
  using Version = Overunder::MiniGameType;
  explicit TaiXiuBook(Hall& hall);  // gives back the stakes of a round that an earlier run did not end

  bool Take(Version version, int64_t round, const TaiXiuBet& bet);  // false: he has too little gold
  struct Outcome {                                                  // of a round, for one who has bet
    int64_t account;
    Overunder::OverUnderResult result;
    Overunder::WinStreakToC streak;
  };
  std::vector<Outcome> Pay(Version version, const TaiXiuRound& round);  // everybody, or nobody

  int64_t LastRound(Version version);
  void Add(Version version, const TaiXiuRound& round);  // to the past ones
  Overunder::GameHistoryRes History(Version version, int64_t last);
  Overunder::MyHistoryBetToC RoundsOf(Version version, int64_t account, int64_t last);
  std::vector<Overunder::LatestWinUser> Winners(Version version, int64_t since);  // ms since 1970; the highest first

  int WinsOf(Version version, int64_t account);  // in a row

 private:
  Overunder::WinStreakToC Count(Version version, int64_t account, int64_t round, bool isWin);
  Hall& hall_;
  Database& base_;
};

}  // namespace plazio
