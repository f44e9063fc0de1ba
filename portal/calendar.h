// The date in Vietnam, for all that counts by days. Times are ms since 1970, by the portal's clock.
#pragma once
#include "portal/hall.h"

namespace plazio {

constexpr int64_t oneDay = 86'400'000;

inline int64_t WallClock(const Hall& hall) { return hall.UnixTime() * 1000; }

constexpr int64_t eastOfGreenwich = 7 * 3'600'000;
constexpr int DayAt(int64_t time) { return static_cast<int>((time + eastOfGreenwich) / oneDay); }
constexpr int64_t BeginOf(int day) { return day * oneDay - eastOfGreenwich; }
inline std::time_t NoonInVietnam() {  // for tests: a few minutes that pass in them shall not bring the next day
  return (BeginOf(DayAt(std::time(nullptr) * int64_t(1000))) + oneDay / 2) / 1000;
}
inline int Today(const Hall& hall) { return DayAt(WallClock(hall)); }  // daily limits begin anew when it changes

}  // namespace plazio
