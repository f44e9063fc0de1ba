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
  std::vector<int> running;
  for (const Countdown& countdown : countdownList_) running.push_back(countdown.id);
  for (int id : running) {  // a callback may add and remove countdowns
    auto found = std::ranges::find(countdownList_, id, &Countdown::id);
    if (found == countdownList_.end() || found->remainTime <= 0) continue;
    found->remainTime = std::max(0.f, found->remainTime - FrameTime());
    const Countdown now = *found;
    if (now.onUpdate) now.onUpdate(now.remainTime);
    if (now.remainTime <= 0 && now.onComplete) now.onComplete();
  }
}

}  // namespace plazio
