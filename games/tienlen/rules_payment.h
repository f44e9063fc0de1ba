// What players pay in Tien len: for a lost hand, for twos and bombs that were beaten by a bomb or never played, for
// outright wins, and for the mission. All amounts are in stakes.
#pragma once
#include <optional>

#include "games/tienlen/rules_codes.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Returns the penalty for a set: 1 for each black two, 2 for each red two, 3 for three consecutive pairs, 4 for four of
// a kind, 6 for four consecutive pairs, and 0 for all other sets.
int PenaltyInStakes(std::span<const CardData> set);

// Whether the play is a bomb that beats twos or another bomb, for which the beaten player pays a penalty.
bool IsPaidBomb(std::span<const CardData> tableCards, std::span<const CardData> play);

// Returns all sets among a loser's cards that cost a penalty, bombs first. Each card belongs to one set at most. All
// twos are one set.
std::vector<std::vector<CardData>> FindPenaltySets(std::vector<CardData> hand);

struct OutrightWin {
  int code;                     // one of OutrightWinCode
  std::vector<CardData> cards;  // the combination's cards, 4 to 13
  int StakesPerLoser() const { return code == OutrightWinCode::dragonStraight ? 26 : 13; }
};
// Returns the best combination with which these cards win outright, or nothing if they have to be played.
std::optional<OutrightWin> BestOutrightWin(std::vector<CardData> hand);

// Returns false for MissionType::Win, which is decided at the end of the hand.
bool CompletesMission(MissionType mission, std::span<const CardData> play);
int MissionMultiple(MissionType mission);  // a completed mission multiplies the payment by this

// Returns what `loser` has to pay, even if they have less gold. Returns 0 if both have the same place. In a Ranking
// room for four players, the third pays the second, and the last pays the winner. A Duel room multiplies the penalties,
// a Point room ignores them, and other rooms add them.
int64_t StakesOwed(const Tienlen::GameResultInfo& winner, const Tienlen::GameResultInfo& loser, int playerCount,
                   TienlenRoomType room, int missionMultiple);

}  // namespace plazio
