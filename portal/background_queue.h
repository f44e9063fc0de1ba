// Runs slow work, such as checking a password, on a second thread, so that the server's thread can handle other
// clients. It runs one task at a time. The clients' IP addresses take turns.
#pragma once
#include <future>

#include "portal/fair_queue.h"
#include "portal/socket_server.h"

namespace plazio {

class BackgroundQueue {
 public:
  explicit BackgroundQueue(SocketServer& sockets) : sockets_(sockets) {}
  using OnDone = std::function<void(std::future<void> finishedWork)>;
  // Calls `onDone` on the server's thread when the work is done. If the work threw an exception, `finishedWork.get()`
  // rethrows it. Returns false and runs nothing if too many tasks of this address are waiting.
  bool TryAdd(const std::string& ipAddress, std::function<void()> work, OnDone onDone);

 private:
  void StartNextTaskIfIdle();
  struct Task {
    std::function<void()> run;
    OnDone onDone;
  };
  SocketServer& sockets_;  // owns the second thread
  FairQueue<Task> waiting_;
  bool isTaskRunning_ = false;
};

}  // namespace plazio
