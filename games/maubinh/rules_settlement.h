// Calculates what each player wins or loses in a game of Mau binh.
#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

struct MBRoomRules {
  int64_t seedMoney = 0;  // one stake, in gold
  // A win is worth two stakes with a full house or better in the middle hand, and with three of a kind in the top hand.
  bool hasStrongHandBonus = false;
  bool hasAceBonus = false;  // one stake for each ace that a player has more than the opponent
};
MBRoomRules RulesOf(int roomType, int64_t seedMoney);

// Returns one result for each player. Every player is compared with every other one. A hand is worth one stake, or two
// if the same player wins all three. A foul loses all three hands. A natural wins 6 stakes, and the dragon 12. All wins
// and losses add up to 0. The caller has to set the players' ids and new balances.
std::vector<Common::MBPlayerResult> Settle(const std::vector<MBCardArrangement>& players, const MBRoomRules& rules);

}  // namespace plazio
