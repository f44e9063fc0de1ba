// Runs slow work, such as checking a password, outside the server's loop: one task at a time, with the clients'
// addresses taking turns.
#pragma once
#include <future>

#include "portal/fair_queue.h"
#include "portal/socket_server.h"

namespace plazio {

class BackgroundQueue {
 public:
  explicit BackgroundQueue(SocketServer& doors) : sockets_(doors) {}
  // Calls `then` in the server's loop when the work is done; `done.get()` rethrows what the work has thrown. Returns
  // false, and runs nothing, if too many tasks of this address are waiting.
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
