// What players pay at Tien len beside the stake: for twos and bombs that a bomb has beaten or that are left in the
// hand, for hands that win outright, and for the mission. All amounts are in stakes.
#pragma once
#include <optional>

#include "games/tienlen/rules_codes.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Returns the price of a set: a black two 1, a red two 2, three consecutive pairs 3, four of a kind 4, four consecutive
// pairs 6. All other sets cost nothing.
int PenaltyInStakes(std::span<const CardData> set);

// Whether the play is a bomb that wins the price of the cards that it beats, which are twos or another bomb.
bool IsPaidBomb(std::span<const CardData> tableCards, std::span<const CardData> play);

// Returns all sets of a lost hand that have a price, bombs first. Each card belongs to one set at most. All twos are
// one set.
std::vector<std::vector<CardData>> FindPenaltySets(std::vector<CardData> hand);

struct OutrightWin {
  // 100: five consecutive pairs, 200: six pairs, 300: a run of twelve, 400: four twos, 500: a dragon straight. See
  // rules_codes.h.
  int code;
  std::vector<CardData> cards;
  int PaymentInStakes() const { return code == 500 ? 26 : 13; }
};
// Returns the best way in which this hand wins outright, or nothing if the hand is played.
std::optional<OutrightWin> BestOutrightWin(std::vector<CardData> hand);

// Always false for Win, which is only known at the end.
bool CompletesMission(MissionType mission, std::span<const CardData> play);
int MissionMultiple(MissionType mission);

// Returns what this loser has to pay, even if they have less gold. In a Ranking room for four players, the third pays
// the second, and the last pays the winner. A duel multiplies the penalties, other rooms add them.
int64_t StakesOwed(const Tienlen::GameResultInfo& winner, const Tienlen::GameResultInfo& loser, int players,
                   TienlenRoomType room, int missionMultiple);

}  // namespace plazio
