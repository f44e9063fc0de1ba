#include "platform/simulated/ads.h"

#include "engine/stage/stage.h"

namespace plazio {

SimulatedAds::SimulatedAds() {
  frameSubscription_ = engine::Stage::current->frameBegan.Add([this] { RunDelayedCalls(); });
}

void SimulatedAds::CallLater(engine::Seconds time, std::function<void()> act) {
  delayedCalls_.emplace_back(engine::RealTime() + time.count(), std::move(act));
}

void SimulatedAds::RunDelayedCalls() {
  for (size_t i = 0; i < delayedCalls_.size();) {
    if (delayedCalls_[i].first > engine::RealTime()) {
      ++i;
      continue;
    }
    auto act = std::move(delayedCalls_[i].second);
    delayedCalls_.erase(delayedCalls_.begin() + static_cast<long>(i));
    act();
  }
}

void SimulatedAds::Load(const std::string& id, const std::vector<std::string>& devices) {
  adUnitId = id;
  testDevices = devices;
  if (isLoaded_ || std::exchange(isLoading_, true)) return;
  CallLater(canLoad ? loadTime : failureDelay, [this, brings = canLoad] {
    isLoading_ = false;
    isLoaded_ = brings;
    if (brings && loaded) loaded();
    if (!brings && failedToLoad) failedToLoad("no video");
  });
}

void SimulatedAds::Show() {
  if (!std::exchange(isLoaded_, false)) return;
  CallLater({}, [this] {
    if (opening) opening();
    if (started) started();
  });
  CallLater(playTime, [this] {
    if (!isClosedEarly && rewarded) rewarded({1, "gold"});
    if (closed) closed();
  });
}

}  // namespace plazio
