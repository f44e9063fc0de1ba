// The date in Vietnam, for all that counts by days. Times are ms since 1970, by the portal's clock.
#pragma once
#include "portal/server.h"

namespace plazio {

constexpr int64_t dayMilliseconds = 86'400'000;

inline int64_t UnixMilliseconds(const Server& server) { return server.UnixTime() * 1000; }

constexpr int64_t vietnamOffsetMilliseconds = 7 * 3'600'000;
constexpr int DayNumber(int64_t time) { return static_cast<int>((time + vietnamOffsetMilliseconds) / dayMilliseconds); }
constexpr int64_t StartOfDay(int day) { return day * dayMilliseconds - vietnamOffsetMilliseconds; }
inline std::time_t NoonInVietnam() {  // for tests: a few minutes that pass in them shall not bring the next day
  return (StartOfDay(DayNumber(std::time(nullptr) * int64_t(1000))) + dayMilliseconds / 2) / 1000;
}
inline int Today(const Server& server) {
  return DayNumber(UnixMilliseconds(server));
}  // daily limits begin anew when it changes

}  // namespace plazio
