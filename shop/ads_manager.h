#pragma once
#include "toolkit/indicator.h"
#include "toolkit/singleton.h"

namespace plazio {

// Shows videos for which the player gets gold. The server decides how much. When a video closes, the next one loads.
class AdvertisementManager : public MonoSingleton<AdvertisementManager> {
 public:
  bool isTestAds = false;  // for development: loads test ads instead of real ones

  void RequestRewardBasedVideo();  // loads the next video
  bool IsVideoLoaded() const;
  // The callback runs if the player watches the video to its end. It replaces the callback of an earlier call. If no
  // video is loaded yet, this only starts to load one and does not show it later.
  void ShowRewardBasedVideo(std::function<void()> onVideoComplete);

  void AwakeEx() override;      // initialises the ad SDK, but loads no video yet
  void OnDestroyed() override;  // removes the ad SDK's handlers that use this object

 private:
  // The remote configuration can replace this id.
  std::string androidAdUnitId_ = "ca-app-pub-0000000000000000/0000000000";
  std::function<void()> onVideoComplete_;  // runs only once
  BusyIndicator busyWhileVideoPlays_;      // blocks taps on the app until the video closes
  FIELDS(AdvertisementManager, Component, isTestAds)
};

}  // namespace plazio
