#include "toolkit/countdown_timer.h"

namespace plazio {

COMPONENT(CountdownTimer)

int CountdownTimer::AddCountdown(Countdown countdown) {
  countdown.id = ++countdownId_;
  countdownList_.push_back(std::move(countdown));
  return countdownId_;
}

void CountdownTimer::RemoveCountdown(int id) {
  countdownList_.remove_if([id](const Countdown& countdown) { return countdown.id == id; });
}

void CountdownTimer::OnFrame() {
  std::vector<int> ids;  // callbacks may change countdownList_
  for (const Countdown& countdown : countdownList_) ids.push_back(countdown.id);
  for (int id : ids) {
    auto found = std::ranges::find(countdownList_, id, &Countdown::id);
    if (found == countdownList_.end() || found->remainTime <= 0) continue;  // removed by a callback, or finished
    found->remainTime = std::max(0.f, found->remainTime - DeltaTime());
    const Countdown copy = *found;  // a callback may remove this countdown
    if (copy.onUpdate) copy.onUpdate(copy.remainTime);
    if (copy.remainTime <= 0 && copy.onComplete) copy.onComplete();
  }
}

}  // namespace plazio
