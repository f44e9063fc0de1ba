// Simulates videos: they load, play and give the reward after a moment, without showing anything.
#pragma once
#include "engine/stage/event.h"
#include "engine/stage/math.h"
#include "platform/ads.h"

namespace plazio {

class SimulatedAds : public Ads {
 public:
  SimulatedAds();

  engine::Seconds loadTime{1};
  engine::Seconds playTime{3};
  engine::Seconds failureDelay{5};  // how long a failed attempt to load takes
  bool canLoad = true;
  bool isClosedEarly = false;  // the player closes the video before its end

  std::string appId, adUnitId;  // set by the last calls of Initialize and Load
  std::vector<std::string> testDevices;

  void Initialize(const std::string& id) override { appId = id; }
  void Load(const std::string& id, const std::vector<std::string>& devices) override;
  bool IsLoaded() const override { return isLoaded_; }
  void Show() override;

 private:
  void CallLater(engine::Seconds delay, std::function<void()> call);
  void RunDelayedCalls();
  bool isLoaded_ = false, isLoading_ = false;
  std::vector<std::pair<double, std::function<void()>>> delayedCalls_;  // each with the RealTime() when it is due
  engine::ScopedSubscription frameSubscription_;
};

}  // namespace plazio
