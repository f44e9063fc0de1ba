// What takes long, as to weigh a password, is done beside the loop, one after the other, and in turns.
#pragma once
#include "portal/doors.h"
#include "portal/turns.h"

namespace plazio {

class SlowWork {
 public:
  explicit SlowWork(Doors& doors) : doors_(doors) {}
  // What follows is called in the loop. False: so much of this address waits already that none of it will happen.
  bool Add(const std::string& address, std::function<void()> work, std::function<void()> then);

 private:
  void Begin();
  struct Work {
    std::function<void()> act, then;
  };
  Doors& doors_;
  Turns<Work> waiting_;
  bool isBusy_ = false;
};

}  // namespace plazio
