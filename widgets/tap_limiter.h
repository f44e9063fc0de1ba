// What leads to a server takes no second tap right after the first, on whichever of several buttons it comes.
#pragma once
#include "engine/stage/stage.h"

namespace plazio {

class TapLimiter {
 public:
  explicit TapLimiter(Seconds interval) : interval_(interval) {}
  bool Allow() {  // false: too soon
    if (RealTime() < allowedFrom_) return false;
    allowedFrom_ = RealTime() + interval_.count();
    return true;
  }

  // Its answer is there, or it has led nowhere: the next one counts at once, or so much later.
  void AllowAfter(Seconds later = 0s) { allowedFrom_ = RealTime() + later.count(); }

 private:
  Seconds interval_;
  double allowedFrom_ = 0;
};

}  // namespace plazio
