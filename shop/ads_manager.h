// Shows videos for which the player gets gold. When a video has closed, the next one is loaded. The server decides how
// much gold the player gets.
#pragma once
#include "toolkit/indicator.h"
#include "toolkit/singleton.h"

namespace plazio {

// Loads and shows the videos for which the player gets gold.
class AdvertisementManager : public MonoSingleton<AdvertisementManager> {
 public:
  bool isTestAds = false;  // for development: loads test ads instead of real ones

  void RequestRewardBasedVideo();  // loads the next video
  bool IsVideoLoaded() const;
  // The callback runs when the player has watched the video to its end. If no video is loaded yet, this only starts to
  // load one, and the callback waits for the next video that is shown.
  void ShowRewardBasedVideo(std::function<void()> onVideoComplete);

  void AwakeEx() override;      // initialises the ad SDK, but loads no video yet
  void OnDestroyed() override;  // removes the ad SDK's handlers that use this object

 private:
  // This value is used until the remote configuration has another.
  std::string androidAdUnitId_ = "ca-app-pub-0000000000000000/0000000000";
  std::function<void()> onVideoComplete_;  // runs once, after the next video that is watched to its end
  BusyIndicator playing_;                  // blocks taps on the app until the video has closed
  FIELDS(AdvertisementManager, Component, isTestAds)
};

}  // namespace plazio
