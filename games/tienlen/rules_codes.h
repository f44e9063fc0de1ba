// Missions, outright wins, places and bombs of Tien len, and the numbers that messages use for them. Unknown numbers
// become None.
#pragma once
#include "games/tienlen/rules.h"
#include "protocol/room_types.h"

namespace plazio {

// The task of a hand's mission: to win the hand, or to play a set of this kind. A set counts only for the last player
// who played one, and only if they win the hand.
enum class MissionType {
  None = -1,
  Win,
  PlayOneCard,
  PlayPair,
  PlayTriple,
  PlayFourConsecutivePairs,
  PlayStraight3,
  PlayStraight4,
  PlayStraight5,
  PlayStraight6,
  PlayStraight7
};

// What a player's badge shows: a place from first to fourth, or only whether the player has won.
enum class TienlenRank { None, Rank1, Rank2, Rank3, Rank4, Win, Lose };

enum class BombState {
  None,
  Set,  // a bomb was played, and could still be beaten
  Fire  // nobody beat the bomb, and it is paid
};

// The numbers of outright wins in messages.
namespace OutrightWinCode {
constexpr int fiveConsecutivePairs = 100;
constexpr int sixPairs = 200;
constexpr int twelveCardStraight = 300;
constexpr int fourTwos = 400;
constexpr int dragonStraight = 500;  // one card of each rank, including a two
}  // namespace OutrightWinCode

// A penalty's number in messages: threeOfSpades, the winner's OutrightWinCode, or 0 for other penalties.
namespace PenaltyCode {
constexpr int threeOfSpades = 3;  // costs a penalty only in two-player Tien len
}  // namespace PenaltyCode

MissionType ParseMissionType(int code);
int ParseToInt(MissionType mission);  // returns the mission's number in messages, or -1 for None

TienlenJocbo ParseTienlenJocbo(int code);  // only outright wins have numbers
TienlenRank ParseTienlenRank(int code);    // reads the places 1 to 4
BombState ParseBombState(int code);

}  // namespace plazio
