#include "platform/simulated/ads.h"

#include "engine/stage/stage.h"

namespace plazio {

SimulatedAds::SimulatedAds() {
  frames_ = engine::Stage::current->frameBegan.Add([this] { ActOnTime(); });
}

void SimulatedAds::After(engine::Seconds time, std::function<void()> act) {
  due_.emplace_back(engine::RealTime() + time.count(), std::move(act));
}

void SimulatedAds::ActOnTime() {
  for (size_t i = 0; i < due_.size();) {
    if (due_[i].first > engine::RealTime()) {
      ++i;
      continue;
    }
    auto act = std::move(due_[i].second);
    due_.erase(due_.begin() + static_cast<long>(i));
    act();
  }
}

void SimulatedAds::Load(const std::string& id, const std::vector<std::string>& devices) {
  adUnitId = id;
  testDevices = devices;
  if (isLoaded_ || std::exchange(isLoading_, true)) return;
  After(canLoad ? loadTime : untilFailure, [this, brings = canLoad] {
    isLoading_ = false;
    isLoaded_ = brings;
    if (brings && loaded) loaded();
    if (!brings && failedToLoad) failedToLoad("no video");
  });
}

void SimulatedAds::Show() {
  if (!std::exchange(isLoaded_, false)) return;
  After({}, [this] {
    if (opening) opening();
    if (started) started();
  });
  After(playTime, [this] {
    if (!isLeftEarly && rewarded) rewarded({1, "gold"});
    if (closed) closed();
  });
}

}  // namespace plazio
