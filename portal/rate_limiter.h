// Limits how often an action may happen: `burst` times immediately, then once per interval. Times are in seconds.
// Each player or connection has its own object.
#pragma once
#include <algorithm>

namespace plazio {

struct RateLimiter {
  int burst;
  double secondsPerAction;
  // Each recorded action adds one interval to this time. An action is refused only while the time is more than
  // `burst - 1` intervals in the future.
  double intervalsEndAt = 0;

  // Returns 0 or less if the action is allowed now.
  double SecondsUntilAllowed(double now) const { return intervalsEndAt - now - (burst - 1) * secondsPerAction; }
  void Record(double now) { intervalsEndAt = std::max(intervalsEndAt, now) + secondsPerAction; }
  // If the action is allowed now, records it and returns true.
  bool Allow(double now) {
    const bool isAllowed = SecondsUntilAllowed(now) <= 0;
    if (isAllowed) Record(now);
    return isAllowed;
  }
};

}  // namespace plazio
