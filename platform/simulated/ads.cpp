#include "platform/simulated/ads.h"

#include "engine/stage/stage.h"

namespace plazio {

SimulatedAds::SimulatedAds() {
  frameSubscription_ = engine::Stage::current->frameBegan.Add([this] { RunDelayedCalls(); });
}

void SimulatedAds::CallLater(engine::Seconds delay, std::function<void()> call) {
  delayedCalls_.emplace_back(engine::RealTime() + delay.count(), std::move(call));
}

void SimulatedAds::RunDelayedCalls() {
  size_t i = 0;
  while (i < delayedCalls_.size()) {  // no iterators, because a call may add others
    if (delayedCalls_[i].first > engine::RealTime()) {
      ++i;
      continue;
    }
    auto call = std::move(delayedCalls_[i].second);
    delayedCalls_.erase(delayedCalls_.begin() + static_cast<long>(i));
    call();
  }
}

void SimulatedAds::Load(const std::string& id, const std::vector<std::string>& devices) {
  adUnitId = id;
  testDevices = devices;
  if (isLoaded_ || isLoading_) return;
  isLoading_ = true;
  CallLater(canLoad ? loadTime : failureDelay, [this, isSuccess = canLoad] {
    isLoading_ = false;
    isLoaded_ = isSuccess;
    if (isSuccess && loaded) loaded();
    if (!isSuccess && failedToLoad) failedToLoad("no video");
  });
}

void SimulatedAds::Show() {
  if (!isLoaded_) return;
  isLoaded_ = false;      // each video is shown only once
  CallLater({}, [this] {  // no delay, but never called from within Show
    if (opening) opening();
    if (started) started();
  });
  CallLater(playTime, [this] {
    if (!isClosedEarly && rewarded) rewarded({1, "gold"});
    if (closed) closed();
  });
}

}  // namespace plazio
