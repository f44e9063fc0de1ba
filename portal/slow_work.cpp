#include "portal/slow_work.h"

namespace plazio {

bool SlowWork::Add(const std::string& address, std::function<void()> work, std::function<void()> then) {
  constexpr size_t mostWaiting = 10;  // passwords are weighed in a second; clients wait five
  if (waiting_.Count(address) >= mostWaiting) return false;
  waiting_.Add(address, {std::move(work), std::move(then)});
  if (!isBusy_) Begin();
  return true;
}

void SlowWork::Begin() {
  isBusy_ = !waiting_.IsEmpty();
  if (!isBusy_) return;
  Work work = waiting_.TakeNext();
  doors_.Beside(std::move(work.act), [this, then = std::move(work.then)] {
    Begin();
    then();
  });
}

}  // namespace plazio
