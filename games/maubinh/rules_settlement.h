// What a game of Mau binh moves between its players.
#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

struct MBRoomRules {
  int64_t seedMoney = 0;
  bool hasStrongHandBonus = false;  // a won middle hand from a full house up, or three alike on top: twice
  bool hasAceBonus = false;         // each ace that one has more than the other
};
MBRoomRules RulesOf(int roomType, int64_t seedMoney);

// One result for each player. Each plays against each other one: a hand is worth the stake, all three of them twice as
// much, and a foul loses all three. A natural takes 6 stakes, the dragon 12. The changes add up to nothing; who he is
// and what he has then, the caller fills in.
std::vector<Common::MBPlayerResult> Settle(const std::vector<MBCardArrangement>& players, const MBRoomRules& rules);

}  // namespace plazio
