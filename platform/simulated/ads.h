// Videos without a picture: they load, play and pay after a moment, as a person and the network would have it.
#pragma once
#include "engine/stage/event.h"
#include "engine/stage/math.h"
#include "platform/ads.h"

namespace plazio {

class SimulatedAds : public Ads {
 public:
  SimulatedAds();
  ~SimulatedAds() override { frameSubscription_.end(); }

  engine::Seconds loadTime{1}, playTime{3}, failureDelay{5};
  bool canLoad = true;         // there is a video, and a network that brings it
  bool isClosedEarly = false;  // he closes it before its end

  std::string appId, adUnitId;  // the last ones asked for
  std::vector<std::string> testDevices;

  void Initialize(const std::string& id) override { appId = id; }
  void Load(const std::string& id, const std::vector<std::string>& devices) override;
  bool IsLoaded() const override { return isLoaded_; }
  void Show() override;

 private:
  void CallLater(engine::Seconds time, std::function<void()> act);
  void RunDelayedCalls();
  bool isLoaded_ = false, isLoading_ = false;
  std::vector<std::pair<double, std::function<void()>>> delayedCalls_;
  engine::Subscription frameSubscription_;
};

}  // namespace plazio
