// One round of Tài xỉu, the dice game: its bets, and the rules about what they pay. TaiXiuRecords moves the gold.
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
  int64_t account = 0;  // 0 for all bots
  std::string nickname;
  Overunder::BettingType side = Overunder::NONE;
  int64_t money = 0;
  int64_t unixMilliseconds = 0;
};

struct TaiXiuRound {
  static constexpr int64_t maxBetPerPlayer = 500'000'000;  // gold in one round

  int64_t number = 0;
  bool acceptsBets = true;
  std::array<int, 3> dice{};  // 0 until they are thrown

  struct PlayerTotalBet {  // all bets of one player
    Overunder::BettingType side = Overunder::NONE;
    int64_t money = 0;
  };
  struct Pot {  // all bets on one side
    int64_t money = 0;
    int playerCount = 0;
  };
  void AddBet(const TaiXiuBet& bet);
  // For a bot, pass account 0 and its name.
  PlayerTotalBet TotalBetOf(int64_t account, const std::string& botName = "") const;
  Pot PotOf(Overunder::BettingType side) const;

  // Checks that the player bets on one side only and not more than maxBetPerPlayer. Does not check the balance.
  Overunder::BettingStatus CheckBetExceptBalance(int64_t account, Overunder::BettingType side, int64_t money) const;

  Overunder::BettingType WinningSide() const;  // only valid after the dice are thrown
  // Includes the bet, which the player has already paid.
  int64_t PayoutOf(const PlayerTotalBet& totalBet) const {
    return totalBet.side == WinningSide() ? 2 * totalBet.money : 0;
  }
  std::vector<int64_t> AccountsWithBets() const;  // without bots

  // Only AddBet changes these. The sums are stored because clients get them with every bet.
  std::vector<TaiXiuBet> bets = {};
  std::map<std::pair<int64_t, std::string>, PlayerTotalBet> totalBets = {};  // by account and, for bots, name
  std::map<Overunder::BettingType, Pot> pots = {};
};

}  // namespace plazio
