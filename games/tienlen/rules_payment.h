// What a hand of Tien len costs beside its stake: twos and bombs that are cut or left over, hands that win as they are
// dealt, and the table's mission. Prices count in stakes.
#pragma once
#include <optional>

#include "games/tienlen/rules_codes.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Of a set that may be cut: a black two 1, a red one 2, three pairs in a row 3, four of a kind 4, four pairs in a
// row 6. Anything else is free.
int PenaltyInStakes(std::span<const CardData> set);

// Whether the play takes the price of what it beats: twos and bombs, by a bomb.
bool IsPaidBomb(std::span<const CardData> tableCards, std::span<const CardData> play);

// The sets of a lost hand that have a price, dearest first, each card in one of them at most; all twos are one set.
std::vector<std::vector<CardData>> FindPenaltySets(std::vector<CardData> hand);

struct OutrightWin {
  int code;  // 100 five pairs in a row, 200 six pairs, 300 twelve in a row, 400 four twos, 500 the dragon; see
             // rules_codes.h
  std::vector<CardData> cards;
  int PaymentInStakes() const { return code == 500 ? 26 : 13; }
};
// The highest that the hand holds; none: it is played.
std::optional<OutrightWin> BestOutrightWin(std::vector<CardData> hand);

bool CompletesMission(MissionType mission, std::span<const CardData> play);  // never Win: that is known at the end
int MissionMultiple(MissionType mission);

// What a result costs this loser, if there is enough gold. In a room for places the third of four pays the second, and
// the last one the winner. A duel multiplies what other rooms add up.
int64_t StakesOwed(const Tienlen::GameResultInfo& winner, const Tienlen::GameResultInfo& loser, int players,
                   TienlenRoomType room, int missionMultiple);

}  // namespace plazio
