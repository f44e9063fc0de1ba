// Limits requests to a server: after a tap, more taps are ignored for a while, even on other buttons that share
// the same TapLimiter.
#pragma once
#include "engine/stage/stage.h"

namespace plazio {

class TapLimiter {
 public:
  explicit TapLimiter(Seconds interval) : interval_(interval) {}
  bool Allow() {  // returns false if the tap comes too soon; otherwise counts it
    if (RealTime() < allowedFrom_) return false;
    allowedFrom_ = RealTime() + interval_.count();
    return true;
  }

  // Allows the next tap after `delay`, whatever the interval is. Call this when the request ends.
  void AllowNextTap(Seconds delay = 0s) { allowedFrom_ = RealTime() + delay.count(); }

 private:
  Seconds interval_;
  double allowedFrom_ = 0;  // RealTime()
};

}  // namespace plazio
