#include "portal/background_queue.h"

namespace plazio {

bool BackgroundQueue::TryAdd(const std::string& ipAddress, std::function<void()> work, OnDone onDone) {
  // Ten passwords take about 1 s to check, and clients wait 5 s for a reply.
  constexpr size_t maxWaitingPerAddress = 10;
  if (waiting_.Count(ipAddress) >= maxWaitingPerAddress) return false;
  waiting_.Add(ipAddress, {std::move(work), std::move(onDone)});
  if (!isTaskRunning_) StartNextTask();
  return true;
}

void BackgroundQueue::StartNextTask() {
  isTaskRunning_ = !waiting_.IsEmpty();
  if (!isTaskRunning_) return;
  Task next = waiting_.TakeNext();
  // A packaged_task stores an exception of the work, so that `onDone` can rethrow it.
  auto work = std::make_shared<std::packaged_task<void()>>(std::move(next.run));
  sockets_.RunInBackground([work] { (*work)(); },
                           [this, work, onDone = std::move(next.onDone)] {
                             StartNextTask();
                             onDone(work->get_future());
                           });
}

}  // namespace plazio
