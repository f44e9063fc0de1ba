// Days in Vietnam's time zone, for daily limits and rewards. Days are numbered from 1970.
#pragma once
#include "portal/server.h"

namespace plazio {

constexpr int64_t dayMilliseconds = 86'400'000;

inline int64_t UnixMilliseconds(const Server& server) { return server.UnixTime() * 1000; }  // exact to the second

constexpr int64_t vietnamOffsetMilliseconds = 7 * 3'600'000;
constexpr int VietnamDayNumber(int64_t unixMilliseconds) {
  return static_cast<int>((unixMilliseconds + vietnamOffsetMilliseconds) / dayMilliseconds);
}
constexpr int64_t VietnamDayStartMilliseconds(int day) { return day * dayMilliseconds - vietnamOffsetMilliseconds; }
// Tests start at noon, so that the day doesn't change while they run.
inline std::time_t TodaysVietnamNoonForTests() {
  const int today = VietnamDayNumber(std::time(nullptr) * int64_t(1000));
  const int64_t noonMilliseconds = VietnamDayStartMilliseconds(today) + dayMilliseconds / 2;
  return noonMilliseconds / 1000;
}
inline int VietnamToday(const Server& server) { return VietnamDayNumber(UnixMilliseconds(server)); }

}  // namespace plazio
