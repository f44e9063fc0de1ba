// Videos that earn the player gold: one is always kept ready. What he earns, the portal decides.
#pragma once
#include "toolkit/indicator.h"
#include "toolkit/singleton.h"

namespace plazio {

class AdvertisementManager : public MonoSingleton<AdvertisementManager> {
 public:
  bool isTestAds = false;

  void RequestRewardBasedVideo();
  // With none ready it only asks for one; the action then waits for the next video that is watched to its end.
  void ShowRewardBasedVideo(std::function<void()> onVideoComplete);
  bool IsVideoLoaded() const;

  void AwakeEx() override;
  void OnDestroyed() override;

 private:
  std::string androidAdUnitId_ = "ca-app-pub-0000000000000000/0000000000";  // the last one that the settings gave
  std::function<void()> onVideoComplete_;
  BusyIndicator playing_;  // no second tap reaches the app before the video covers it
  FIELDS(AdvertisementManager, Component, isTestAds)
};

}  // namespace plazio
