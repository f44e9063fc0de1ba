// One round of the dice game: who has bet what, and what the dice pay. It knows neither purses nor clocks.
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
  int64_t account = 0;  // one of the crowd
  std::string nickname;
  Overunder::BettingType side = Overunder::NONE;
  int64_t money = 0;
  int64_t time = 0;  // ms since 1970
};

struct TaiXiuRound {
  static constexpr int64_t maxBet = 500'000'000;  // of one player

  int64_t number = 0;
  bool acceptsBets = true;  // for bets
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
  Stake Of(int64_t account, const std::string& crowdName = "") const;  // all that he has bet
  Pot PotOf(Overunder::BettingType side) const;

  // Whether he may, his purse aside: one side in a round, and no more than the limit.
  Overunder::BettingStatus CheckBet(int64_t account, Overunder::BettingType side, int64_t money) const;

  Overunder::BettingType Winner() const;
  int64_t PayoutOf(const Stake& stake) const { return stake.side == Winner() ? 2 * stake.money : 0; }
  std::vector<int64_t> AccountsWithBets() const;  // that have bet, each once

  // What Take keeps. Every bet asks for the sums, so nobody adds up all bets for them.
  std::vector<TaiXiuBet> bets = {};
  std::map<std::pair<int64_t, std::string>, Stake> stakes = {};  // by account, the crowd's by name
  std::map<Overunder::BettingType, Pot> pots = {};
};

}  // namespace plazio
