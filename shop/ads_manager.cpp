#include "shop/ads_manager.h"

#include "core/game_mode.h"
#include "core/remote_config.h"
#include "lobby/lobby_bars.h"
#include "platform/ads.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(AdvertisementManager)

namespace {

// The remote configuration can replace the ids for Android, but not those for iOS.
constexpr const char* defaultAndroidAppId = "ca-app-pub-0000000000000000~0000000000";
constexpr const char* iosAppId = "ca-app-pub-0000000000000002~0000000002";
constexpr const char* iosAdUnitId = "ca-app-pub-0000000000000002/0000000002";
// Used if AdvertisementManager::isTestAds is set.
constexpr const char* testAppId = "ca-app-pub-0000000000000001~0000000001";
constexpr const char* testAdUnitId = "ca-app-pub-0000000000000001/0000000001";
const std::vector<std::string> testDeviceIds{"SIMULATOR", "0123456789ABCDEF"};  // these always get test ads

// Returns the remote setting whose key is `keyPrefix` and the current game's name. The all-in-one app uses Xito's
// settings until the player chooses a game.
std::string GetSettingOfCurrentGame(const std::string& keyPrefix, const std::string& defaultValue) {
  const std::string game = GetGameIDString(BaseGameOf(GameModeManager::GetCurrentGameMode()));
  return QuenvarConfigData::Instance().GetClientText(keyPrefix + (game.empty() ? "Xito" : game), defaultValue);
}

bool IsIos() { return Device::Platform() == "iOS"; }

std::string AppId(bool isTestAds) {
  if (isTestAds) return testAppId;
  return IsIos() ? iosAppId : GetSettingOfCurrentGame("AdmobAndroidAppId", defaultAndroidAppId);
}

}  // namespace

void AdvertisementManager::AwakeEx() {
  if (!Ads::current) return;  // this device can't show ads
  Logger::Info("AdvertisementManager OnInitialize");
  Ads& ads = *Ads::current;
  ads.Initialize(AppId(isTestAds));
  auto logEvent = [](const char* event) { return [event] { Logger::Info(event); }; };
  ads.loaded = [] {
    Logger::Info("HandleRewardBasedVideoLoaded--->");
    LobbyTopBottomUI::videoLoaded();
  };
  ads.opening = logEvent("HandleRewardBasedVideoOpened--->");
  ads.started = logEvent("HandleRewardBasedVideoStarted--->");
  ads.leavingApplication = logEvent("HandleRewardBasedVideoLeftApplication--->");
  ads.failedToLoad = [this](const std::string& message) {
    Logger::Info("HandleRewardBasedVideoFailedToLoad--->" + message);
    RequestRewardBasedVideo();
  };
  ads.rewarded = [this](const Ads::Reward& reward) {
    Logger::Info("HandleRewardBasedVideoRewarded--->" + std::to_string(reward.amount) + " " + reward.type);
    const auto onVideoComplete = std::exchange(onVideoComplete_, {});
    if (onVideoComplete) onVideoComplete();
  };
  ads.closed = [this] {
    Logger::Info("HandleRewardBasedVideoClosed--->");
    busyWhileVideoPlays_.End();
    RequestRewardBasedVideo();
  };
  Logger::Info("AdvertisementManager OnInitialize is done");
}

void AdvertisementManager::OnDestroyed() {
  Logger::Info("AdvertisementManager OnDestroy");
  if (!Ads::current) return;
  Ads::current->failedToLoad = {};
  Ads::current->rewarded = {};
  Ads::current->closed = {};
}

void AdvertisementManager::RequestRewardBasedVideo() {
  androidAdUnitId_ = GetSettingOfCurrentGame("AdmobAndroidAdUnitId", androidAdUnitId_);
  if (!Ads::current) return;
  const std::string adUnitId = IsIos() ? iosAdUnitId : androidAdUnitId_;
  Ads::current->Load(isTestAds ? testAdUnitId : adUnitId, testDeviceIds);
  Logger::Info("admob ads video requesting");
}

void AdvertisementManager::ShowRewardBasedVideo(std::function<void()> onVideoComplete) {
  onVideoComplete_ = std::move(onVideoComplete);
  if (IsVideoLoaded()) {
    busyWhileVideoPlays_.Begin();
    Ads::current->Show();
    Logger::Info("Loaded---->ShowRewardBasedVideo");
  } else {
    RequestRewardBasedVideo();
    Logger::Info("Ads not ready yet--->ShowRewardBasedVideo");
  }
}

bool AdvertisementManager::IsVideoLoaded() const { return Ads::current && Ads::current->IsLoaded(); }

}  // namespace plazio
