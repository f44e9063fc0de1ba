#include "portal/slow_work.h"

namespace plazio {

bool SlowWork::Add(const std::string& address, std::function<void()> work, std::function<void()> then) {
  constexpr size_t mostWaiting = 10;  // passwords are weighed in a second; clients wait five
  std::deque<Work>& own = waiting_[address];
  if (own.size() >= mostWaiting) return false;
  own.push_back({std::move(work), std::move(then)});
  if (!isBusy_) Begin();
  return true;
}

void SlowWork::Begin() {
  isBusy_ = !waiting_.empty();
  if (!isBusy_) return;
  auto next = waiting_.upper_bound(served_);
  if (next == waiting_.end()) next = waiting_.begin();
  served_ = next->first;
  Work work = std::move(next->second.front());
  next->second.pop_front();
  if (next->second.empty()) waiting_.erase(next);
  doors_.Beside(std::move(work.act), [this, then = std::move(work.then)] {
    Begin();
    then();
  });
}

}  // namespace plazio
