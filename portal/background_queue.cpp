#include "portal/background_queue.h"

namespace plazio {

bool BackgroundQueue::Add(const std::string& address, std::function<void()> work, OnDone then) {
  constexpr size_t mostWaiting = 10;  // ten passwords take about 1 s to check, and clients wait 5 s for a reply
  if (waiting_.Count(address) >= mostWaiting) return false;
  waiting_.Add(address, {std::move(work), std::move(then)});
  if (!isBusy_) RunNext();
  return true;
}

void BackgroundQueue::RunNext() {
  isBusy_ = !waiting_.IsEmpty();
  if (!isBusy_) return;
  Task work = waiting_.TakeNext();
  auto task = std::make_shared<std::packaged_task<void()>>(std::move(work.run));
  sockets_.RunInBackground([task] { (*task)(); },
                           [this, task, then = std::move(work.onDone)] {
                             RunNext();
                             then(task->get_future());
                           });
}

}  // namespace plazio
