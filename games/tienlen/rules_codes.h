// Missions, hands, places and bombs of Tien len, and the numbers that messages use for them. Unknown numbers become
// None.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

// How much the losers pay beside penalties. Ranking: depends on the place. Point: on the ranks of the cards that are
// left. Winner: one stake each. Duel (the table for two): one stake for each card that is left.
enum class TienlenRoomType { Ranking, Point, Winner, Duel };

// What a player has to do for the mission: win the hand, or play such a set. If several players do, the last one
// counts.
enum class MissionType {
  None = -1,
  Win,
  OneCard,
  OnePair,
  Triple,
  FourConsecutivePairs,
  Straight3,
  Straight4,
  Straight5,
  Straight6,
  Straight7
};

// What a player's badge shows: a place from first to fourth, or only whether the player has won.
enum class TienlenRank { None, Rank1, Rank2, Rank3, Rank4, Win, Lose };

// Set: a bomb was played, and could still be beaten. Fire: nobody has beaten it, and it is paid.
enum class BombState { None, Set, Fire };

// The numbers of hands that win outright, in messages. ParseTienlenJocbo also reads them.
namespace OutrightWinCode {
constexpr int fivePairs = 100;  // consecutive
constexpr int sixPairs = 200;
constexpr int threeToAce = 300;
constexpr int fourTwos = 400;
constexpr int dragonStraight = 500;
}  // namespace OutrightWinCode

MissionType ParseMissionType(int code);  // code: the number in messages; None if it is unknown
int ParseToInt(MissionType mission);     // returns the mission's number in messages; -1 for None

TienlenJocbo ParseTienlenJocbo(int code);  // only hands that win outright have numbers
TienlenRank ParseTienlenRank(int code);    // 1 to 4: a place; others: None
BombState ParseBombState(int code);        // 1: Set, 2: Fire, others: None

}  // namespace plazio
