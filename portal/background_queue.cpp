#include "portal/background_queue.h"

namespace plazio {

bool BackgroundQueue::Add(const std::string& address, std::function<void()> work, OnDone onDone) {
  constexpr size_t maxWaiting = 10;  // ten passwords take about 1 s to check, and clients wait 5 s for a reply
  if (waiting_.Count(address) >= maxWaiting) return false;
  waiting_.Add(address, {std::move(work), std::move(onDone)});
  if (!isBusy_) RunNext();
  return true;
}

void BackgroundQueue::RunNext() {
  isBusy_ = !waiting_.IsEmpty();
  if (!isBusy_) return;
  Task next = waiting_.TakeNext();
  auto work = std::make_shared<std::packaged_task<void()>>(std::move(next.run));  // keeps what the work throws
  sockets_.RunInBackground([work] { (*work)(); },
                           [this, work, onDone = std::move(next.onDone)] {
                             RunNext();
                             onDone(work->get_future());
                           });
}

}  // namespace plazio
