// What a game of Mau binh moves between its players.
#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

struct MBRoomRules {
  int64_t seedMoney = 0;
  bool countsStrongHands = false;  // a won middle hand from a full house up, or three alike on top: twice
  bool countsAces = false;         // each ace that one has more than the other
};
MBRoomRules RulesOf(int roomType, int64_t seedMoney);

struct MBPlayer {
  MBCardArrangement hands;
  int64_t gold = 0;  // that he can lose
};

// Each plays against each other one. A hand is worth the stake, all three of them twice as much, and a foul loses all
// three. A natural takes 6 stakes, the dragon 12. The changes add up to nothing, and nobody loses more than he has; who
// he is and what he has then, the caller fills in.
std::vector<Common::MBPlayerResult> Settle(const std::vector<MBPlayer>& players, const MBRoomRules& rules);

}  // namespace plazio
