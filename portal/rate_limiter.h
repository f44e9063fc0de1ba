// Limits how often an action may happen: `burst` times immediately, then once every `secondsPerAction`.
// Each player or connection has its own object.
#pragma once
#include <algorithm>

namespace plazio {

struct RateLimiter {
  int burst;
  double secondsPerAction;
  // In seconds, like `now`. Each recorded action delays this time by `secondsPerAction`.
  double fullBurstAllowedAt = 0;

  // Returns 0 if the action is allowed now.
  double SecondsUntilAllowed(double now) const {
    return std::max(0.0, fullBurstAllowedAt - now - (burst - 1) * secondsPerAction);
  }
  bool IsFullBurstAllowed(double now) const { return fullBurstAllowedAt <= now; }
  void Record(double now) { fullBurstAllowedAt = std::max(fullBurstAllowedAt, now) + secondsPerAction; }
  // If the action is allowed now, records it and returns true.
  bool Allow(double now) {
    const bool isAllowed = SecondsUntilAllowed(now) == 0;
    if (isAllowed) Record(now);
    return isAllowed;
  }
};

}  // namespace plazio
