// Shows videos for which the player gets gold, and always keeps the next one loaded. The server decides how much gold.
#pragma once
#include "toolkit/indicator.h"
#include "toolkit/singleton.h"

namespace plazio {

class AdvertisementManager : public MonoSingleton<AdvertisementManager> {
 public:
  bool isTestAds = false;

  void RequestRewardBasedVideo();  // loads the next video
  // The callback runs when the player has watched the video to its end. Without a loaded video, this only requests one.
  // The callback then runs after the next video.
  void ShowRewardBasedVideo(std::function<void()> onVideoComplete);
  bool IsVideoLoaded() const;

  void AwakeEx() override;
  void OnDestroyed() override;

 private:
  std::string androidAdUnitId_ = "ca-app-pub-0000000000000000/0000000000";  // stays while the configuration has none
  std::function<void()> onVideoComplete_;
  BusyIndicator playing_;  // ends when the video closes; blocks taps while the video opens
  FIELDS(AdvertisementManager, Component, isTestAds)
};

}  // namespace plazio
