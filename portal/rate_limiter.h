// Limits how often something may happen: a burst of actions at once, then one per interval.
#pragma once
#include <algorithm>

namespace plazio {

struct RateLimiter {
  int burst;
  double intervalSeconds;
  double busyUntil = 0;  // when all recorded actions would be over if each took one interval

  // 0 or less: allowed now.
  double SecondsUntilAllowed(double now) const { return busyUntil - now - (burst - 1) * intervalSeconds; }
  void Record(double now) { busyUntil = std::max(busyUntil, now) + intervalSeconds; }
  bool Allow(double now) {  // records the action only if it is allowed
    const bool isInTime = SecondsUntilAllowed(now) <= 0;
    if (isInTime) Record(now);
    return isInTime;
  }
};

}  // namespace plazio
