#include "portal/background_queue.h"

namespace plazio {

bool BackgroundQueue::TryAdd(const std::string& ipAddress, std::function<void()> work, OnDone onDone) {
  // Ten passwords take about 1 s to check, and clients wait 5 s for a reply.
  constexpr size_t maxWaitingPerAddress = 10;
  if (waiting_.Count(ipAddress) >= maxWaitingPerAddress) return false;
  waiting_.Add(ipAddress, {std::move(work), std::move(onDone)});
  StartNextTaskIfIdle();
  return true;
}

void BackgroundQueue::StartNextTaskIfIdle() {
  if (isTaskRunning_ || waiting_.IsEmpty()) return;
  isTaskRunning_ = true;
  Task next = waiting_.TakeNext();
  // A packaged_task stores an exception of the work, so that `onDone` can rethrow it.
  auto work = std::make_shared<std::packaged_task<void()>>(std::move(next.run));
  sockets_.RunInBackground([work] { (*work)(); },
                           [this, work, onDone = std::move(next.onDone)] {
                             isTaskRunning_ = false;
                             StartNextTaskIfIdle();
                             onDone(work->get_future());
                           });
}

}  // namespace plazio
