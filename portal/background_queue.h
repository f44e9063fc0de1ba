// What takes long, as to weigh a password, is done beside the loop, one after the other, and in turns.
#pragma once
#include <future>

#include "portal/fair_queue.h"
#include "portal/socket_server.h"

namespace plazio {

class BackgroundQueue {
 public:
  explicit BackgroundQueue(SocketServer& doors) : sockets_(doors) {}
  // What follows is called in the loop, and `done.get()` throws there what the work has thrown. False: so much of this
  // address waits already that none of it will happen.
  using Then = std::function<void(std::future<void> done)>;
  bool Add(const std::string& address, std::function<void()> work, Then then);

 private:
  void RunNext();
  struct Work {
    std::function<void()> act;
    Then then;
  };
  SocketServer& sockets_;
  FairQueue<Work> waiting_;
  bool isBusy_ = false;
};

}  // namespace plazio
