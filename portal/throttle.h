// How fast somebody goes on: some at once, then one after each gap.
#pragma once
#include <algorithm>

namespace plazio {

struct Throttle {
  int atOnce;
  double gap;        // seconds
  double until = 0;  // the end of all gaps so far, laid one after the other

  double Early(double now) const { return until - now - (atOnce - 1) * gap; }  // seconds; above 0 the next is too fast
  void Count(double now) { until = std::max(until, now) + gap; }
  bool Take(double now) {  // what comes too fast is refused, and does not count
    const bool isInTime = Early(now) <= 0;
    if (isInTime) Count(now);
    return isInTime;
  }
};

}  // namespace plazio
