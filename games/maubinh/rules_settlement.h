// Calculates what each player wins or loses in a hand of Mau binh.
#pragma once
#include "games/maubinh/rules_naturals.h"
#include "protocol/room_types.h"

namespace plazio {

struct MBRoomRules {
  int64_t seedMoney = 0;  // one stake, in gold
  // Doubles the gold for a middle row that wins with a full house or better, or a top row with three of a kind.
  bool hasStrongRowBonus = false;
  bool hasAceBonus = false;  // one stake for each ace that a player has more than the opponent
};
MBRoomRules RulesOf(TuvoRoomType roomType, int64_t seedMoney);

// Returns one result for each player. The caller must set the players' ids, levels and new balances.
//
// Every player is compared with every other one. A row is worth one stake, or two if the same player wins all three. A
// foul loses all three rows. A natural wins 6 stakes, or 12 if it has one card of each rank (the dragon). All wins and
// losses add up to 0.
std::vector<Common::MBPlayerResult> Settle(const std::vector<MBCardArrangement>& players, const MBRoomRules& rules);

}  // namespace plazio
