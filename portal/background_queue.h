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
  using OnDone = std::function<void(std::future<void> done)>;
  bool Add(const std::string& address, std::function<void()> work, OnDone then);

 private:
  void RunNext();
  struct Task {
    std::function<void()> run;
    OnDone onDone;
  };
  SocketServer& sockets_;
  FairQueue<Task> waiting_;
  bool isBusy_ = false;
};

}  // namespace plazio
