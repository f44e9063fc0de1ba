// The two versions of the dice game, and the two sides to bet on: Tai, a sum of 11 or more, and Xiu, a lower one.
// In the protocol, Tai is OVER and Xiu is UNDER. OVER_UNDER is the first version of the game, OVER_UNDER_V2 the second.
#pragma once
#include <array>
#include <chrono>

#include "core/game_mode.h"
#include "engine/stage/math.h"
#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {

// The version whose popup was opened last. Each message of the dice game has its version in `service_id`.
inline PerRun<Overunder::MiniGameType> openedTaiXiuVersion;

constexpr int TAIXIU_NUMBER = 11;  // the smallest sum that is Tai
constexpr bool IsTai(int sum) { return sum >= TAIXIU_NUMBER; }

template <class Info> int SumOfDice(const Info& info) { return info.dice1() + info.dice2() + info.dice3(); }

template <class Info> std::array<int, 3> DiceOf(const Info& info) { return {info.dice1(), info.dice2(), info.dice3()}; }

// Converts the requested state of the round into the message that the server sends when a phase begins.
inline Overunder::GameInfoToC ToGameInfoWithoutBets(const Overunder::GameInfoReply& reply) {
  Overunder::GameInfoToC info;
  info.set_game_no(reply.game_no());
  info.set_time_count(reply.time_count());
  info.set_dice1(reply.dice1());
  info.set_dice2(reply.dice2());
  info.set_dice3(reply.dice3());
  info.set_current_state(reply.current_state());
  info.set_service_id(reply.service_id());
  return info;
}

// Returns the name of a side's picture in the opened version of the game. `kind` is "icon_", or "effect_" for the
// highlighted picture.
inline std::string SidePicture(bool isTai, const char* kind = "icon_") {
  const char* suffix = openedTaiXiuVersion == Overunder::OVER_UNDER_V2 ? "_ver02" : "";
  return std::string(kind) + (isTai ? "tai" : "xiu") + suffix;
}

inline engine::Colour TextColourOn(bool isTai) {  // colour of the sum on a side's picture
  return isTai ? engine::Colour{43, 21, 18} : engine::Colour{247, 236, 214};
}

constexpr engine::Colour gainColour{104, 214, 150}, lossColour{255, 138, 115};  // for amounts of gold

inline int64_t UnixTimeInMilliseconds() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

inline engine::Colour RowColour(bool isLighter) {  // one of the two background colours in a list
  return isLighter ? engine::Colour{106, 48, 38, 170} : engine::Colour{23, 11, 9, 120};
}

}  // namespace plazio
