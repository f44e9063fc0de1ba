// The rules of one round of Tài xỉu, the dice game: its bets, and what they pay. TaiXiuRecords moves the gold.
#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct TaiXiuBet {
  int64_t account = 0;  // 0: a bot
  std::string nickname;
  Overunder::BettingType side = Overunder::NONE;
  int64_t money = 0;
  int64_t time = 0;  // ms since 1970
};

struct TaiXiuRound {
  static constexpr int64_t maxBet = 500'000'000;  // in gold, per player and round

  int64_t number = 0;
  bool acceptsBets = true;
  std::array<int, 3> dice{};

  struct Stake {
    Overunder::BettingType side = Overunder::NONE;
    int64_t money = 0;
  };
  struct Pot {
    int64_t money = 0;
    int players = 0;
  };
  void AddBet(const TaiXiuBet& bet);
  // The sum of a player's bets. Bots have account 0 and are told apart by `crowdName`.
  Stake StakeOf(int64_t account, const std::string& crowdName = "") const;
  Pot PotOf(Overunder::BettingType side) const;

  // Checks the rules, but not the player's balance: a player bets on one side per round, and at most maxBet.
  Overunder::BettingStatus CheckBet(int64_t account, Overunder::BettingType side, int64_t money) const;

  Overunder::BettingType Winner() const;
  int64_t PayoutOf(const Stake& stake) const { return stake.side == Winner() ? 2 * stake.money : 0; }
  std::vector<int64_t> AccountsWithBets() const;  // without bots

  // Changed by AddBet only. The sums are stored because clients get them with every bet.
  std::vector<TaiXiuBet> bets = {};
  std::map<std::pair<int64_t, std::string>, Stake> stakes = {};  // by account; bots' by 0 and their name
  std::map<Overunder::BettingType, Pot> pots = {};
};

}  // namespace plazio
