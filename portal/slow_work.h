// What takes long, as to weigh a password, is done beside the loop, one after the other. Addresses take turns, so that
// whoever asks for much waits for himself only.
#pragma once
#include <deque>
#include <map>

#include "portal/doors.h"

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
  std::map<std::string, std::deque<Work>> waiting_;
  std::string served_;  // the address whose turn was last
  bool isBusy_ = false;
};

}  // namespace plazio
