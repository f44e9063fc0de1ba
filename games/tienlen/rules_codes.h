// Missions, hands, places and bombs of Tien len, and the numbers that messages use for them. Unknown numbers become
// None.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

enum class TienlenRoomType { Ranking, Point, Winner, Duel };

enum class MissionType {
  None = -1,
  Win,
  OneCard,
  OnePair,
  Triple,
  StraightPair4,
  Straight3,
  Straight4,
  Straight5,
  Straight6,
  Straight7
};

enum class TienlenRank { None, Rank1, Rank2, Rank3, Rank4, Win, Lose };

// Set: a bomb was played, and could still be beaten. Fire: nobody has beaten it, and it is paid.
enum class BombState { None, Set, Fire };

MissionType ParseMissionType(int code);
int ParseToInt(MissionType mission);  // returns the mission's number in messages; -1 for None

TienlenJocbo ParseTienlenJocbo(int code);  // only hands that win outright have numbers
TienlenRank ParseTienlenRank(int code);
BombState ParseBombState(int code);

}  // namespace plazio
