// What leads to a server takes no second tap right after the first, on whichever of several buttons it comes.
#pragma once
#include "engine/stage/stage.h"

namespace plazio {

class Taps {
 public:
  explicit Taps(Seconds interval) : interval_(interval) {}
  bool Take() {  // false: too soon
    if (RealTime() < next_) return false;
    next_ = RealTime() + interval_.count();
    return true;
  }

  // Its answer is there, or it has led nowhere: the next one counts at once, or so much later.
  void GiveBack(Seconds later = 0s) { next_ = RealTime() + later.count(); }

 private:
  Seconds interval_;
  double next_ = 0;
};

}  // namespace plazio
