// How fast somebody goes on: some at once, then one after each gap.
#pragma once
#include <algorithm>

namespace plazio {

struct RateLimiter {
  int burst;
  double intervalSeconds;  // seconds
  double busyUntil = 0;    // the end of all gaps so far, laid one after the other

  double SecondsUntilAllowed(double now) const {
    return busyUntil - now - (burst - 1) * intervalSeconds;
  }  // seconds; above 0 the next is too fast
  void Record(double now) { busyUntil = std::max(busyUntil, now) + intervalSeconds; }
  bool Allow(double now) {  // what comes too fast is refused, and does not count
    const bool isInTime = SecondsUntilAllowed(now) <= 0;
    if (isInTime) Record(now);
    return isInTime;
  }
};

}  // namespace plazio
