#include "shop/video_reward.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "lobby/gift_box.h"
#include "lobby/lobby_bars.h"
#include "lobby/lobby_scene.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "shop/ads_manager.h"
#include "toolkit/countdown_timer.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyRewardVideos)
COMPONENT(PopupAdvertisementReward)
COMPONENT(PopupClaimVideoReward)

using LimitReason = Common::GetAdsRewardListReply;  // the reply's type contains the reasons

namespace {

std::string TranslateWithValue(const char* textKey, const char* placeholder, const std::string& value) {
  return boost::replace_all_copy(Translate(textKey), placeholder, value);
}

// Updates the lobby's button for videos. `waitTime` is in seconds, or -1 if the player can't watch another video.
// `canViewVideo` is true if the player may watch one now or after `waitTime`.
void UpdateAdsUI(int waitTime, bool canViewVideo) {
  Stage::current->ForEach<LobbyTopBottomUI>(
      [&](LobbyTopBottomUI& bars) { bars.UpdateAdsRemainTime(waitTime, canViewVideo, /*maxView=*/!canViewVideo); });
}

// Returns the key of the message that says why the player can't watch another video today. Returns null if the player
// can watch one now or after the waiting time.
const char* VideoLimitTextKey(const VideoProgress& state) {
  switch (state.reason) {
    case LimitReason::MAX_VIEW_ACCOUNT_PER_DAY: return "@Ads_AccountLimitWatching";
    case LimitReason::MAX_VIEW_DEVICE_PER_DAY: return "@Ads_DeviceLimitWatching";
    case LimitReason::MAX_VIEW_ACCOUNT_DEVICE_PER_DAY: return "@Ads_LimitWatching";
    default: break;
  }
  const bool hasLimitWithoutWait = state.reason != LimitReason::NONE && state.waitTime <= 0;
  const bool isLimitReached = hasLimitWithoutWait || state.currentViewToday >= state.maxViewToday;
  return isLimitReached ? "@Ads_LimitWatching" : nullptr;
}

// The server's numbers may be so wrong that their difference doesn't fit into an int.
int SaturatingDifference(int a, int b) { return SaturatingCast(double(a) - b); }

}  // namespace

// ---- the lobby's button ----------------------------------------------------------------------------
void LobbyRewardVideos::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementVideoReward));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementAvailableInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementUpdateLobbyNotify));
  LobbyTopBottomUI::isVideoLoaded = [] {
    auto ads = AdvertisementManager::Instance();
    return ads && ads->IsVideoLoaded();
  };
  AdvertisementManager::Instance()->RequestRewardBasedVideo();
}

void LobbyRewardVideos::ReqAdvertisementVideoReward() {
  SendWithBusyOverlay<Common::GetAdsRewardListReply>(*this, Common::GetAdsRewardListRequest());
}

void LobbyRewardVideos::ReqAdvertisementAvailable() {
  BrovikNetworkSender::Send(Common::GetAdvertisementAvailableRequest());
}

void LobbyRewardVideos::RcvAdvertisementVideoReward(const Common::GetAdsRewardListReply& reply) {
  if (auto* oldPopup = PopupUtil::FindPopup<PopupAdvertisementReward>()) oldPopup->Hide();
  std::vector<int64_t> stepRewards;
  for (auto& item : reply.adsrewarditeminfo()) stepRewards.push_back(item.gold());
  VideoProgress state = VideoProgress::Of(reply);
  state.reason = reply.reasonlimittype();
  if (auto* popup = PopupUtil::ShowPopup<PopupAdvertisementReward>()) popup->SetData(state, stepRewards);
  if (state.reason != LimitReason::NONE) UpdateAdsUI(/*waitTime=*/-1, /*canViewVideo=*/false);
}

void LobbyRewardVideos::RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info) {
  Common::AdvertisementAvailableReply reply;
  reply.set_waittime(info.waittime());
  reply.set_canviewvideo(info.canviewvideo());
  RcvAdvertisementUpdateLobbyNotify(reply);
}

void LobbyRewardVideos::RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply) {
  Logger::Info("canViewVideo " + ToString(reply.canviewvideo()));
  constexpr int assumedVideosLeft = 5;  // until the server sends the number
  UpdateAdsUI(reply.waittime(), reply.canviewvideo());
  int& videosLeft = MyInfo::Instance().rewardAdsCount;
  if (reply.canviewvideo() && !videosLeft) videosLeft = assumedVideosLeft;
}

// ---- the popup -------------------------------------------------------------------------------------
void PopupAdvertisementReward::SetData(const VideoProgress& state, std::vector<int64_t> stepRewards) {
  FacebookTrackingManager::LogPlazioEvent("Open-AdsRewardVideo", std::to_string(state.currentViewToday));
  Logger::Info(Format("currentView: {0}--viewRequire: {1}--currentViewToday: {2}--maxViewToday: {3}", state.currentView,
                      state.viewRequire, state.currentViewToday, state.maxViewToday));
  state_ = state;
  MyInfo::Instance().rewardAdsCount = SaturatingDifference(state.maxViewToday, state.currentViewToday);
  StopCountdown();
  btnClaimButton_->object.SetActive(false);
  const char* limitTextKey = VideoLimitTextKey(state);
  if (state.waitTime > 0 || limitTextKey) btnWatchButton_->object.SetActive(false);
  std::ranges::sort(stepRewards);
  for (size_t i = 0; i < std::min(stepRewards.size(), adsRewardItemUIArray_.size()); ++i) {
    adsRewardItemUIArray_[i]->FindDescendant("caption")->Get<Label>()->text = Format(Translate("@Ui_VideoStep"), i + 1);
    adsRewardItemUIArray_[i]->FindDescendant("gold")->Get<Label>()->text = ToMoneyString(stepRewards[i]);
  }
  txtToday_->text = Format(Translate("@Ui_WatchedToday"), state.DailyProgressText());
  today_->value = state.maxViewToday > 0 ? float(state.currentViewToday) / float(state.maxViewToday) : 0;
  UpdateStatusTextPosition();
  if (limitTextKey) {
    txtNextWatchRemain_->text = Translate(limitTextKey);
    return;
  }
  btnWatchButton_->ChangeButtonText(TranslateWithValue("@Ads_WatchButton", "{view}", state.StepProgressText()));
  if (state.waitTime <= 0) return ShowVideoAvailable();
  const int missingVideos = SaturatingDifference(state.viewRequire, state.currentView);
  const std::string stepText = missingVideos > 0 ? Format(Translate("@Ads_VideosLeft"), missingVideos) + " " : "";
  auto showTimeLeft = [this, stepText](float secondsLeft) {
    const std::string time = ConvertTimeFromSecond(SaturatingCast(std::ceil(secondsLeft)));
    txtNextWatchRemain_->text = stepText + TranslateWithValue("@Ads_WatchRemain", "{time}", time);
  };
  countdown_ = CountdownTimer::Instance()->AddCountdown({.remainTime = static_cast<float>(state.waitTime),
                                                         .onUpdate = showTimeLeft,
                                                         .onComplete = [this] { ShowVideoAvailable(); }});
}

void PopupAdvertisementReward::ShowVideoAvailable() {
  StopCountdown();
  btnWatchButton_->object.SetActive(!btnClaimButton_->object.IsActiveSelf());
  txtNextWatchRemain_->text = Translate("@Ads_WatchRemainReady");
  UpdateStatusTextPosition();
}

void PopupAdvertisementReward::UpdateStatusTextPosition() {
  const bool hasButton = btnWatchButton_->object.IsActiveSelf() || btnClaimButton_->object.IsActiveSelf();
  txtNextWatchRemain_->pivot.x = hasButton ? 1 : 0.5f;
  txtNextWatchRemain_->size.x = hasButton ? 480 : 820;
  txtNextWatchRemain_->object.position = hasButton ? Vec3{434, -148} : Vec3{0, -224};
}

void PopupAdvertisementReward::StopCountdown() {
  const int countdown = std::exchange(countdown_, -1);
  if (countdown >= 0) CountdownTimer::Instance()->RemoveCountdown(countdown);
}

void PopupAdvertisementReward::OnBtnWatch() {
  FacebookTrackingManager::LogPlazioEvent("Watching VideoAds", std::to_string(state_.currentView));
  auto ads = AdvertisementManager::Instance();
  if (!ads->IsVideoLoaded()) {
    txtNextWatchRemain_->text = Translate("@Ads_NoVideo");
    return Logger::Error("No Video Ads");
  }
  ads->ShowRewardBasedVideo(WhileAlive([this] {
    Logger::Info("Advertisement video play completed");
    Start(ReqConsumeGacha());  // reports the video to the server
  }));
}

Routine PopupAdvertisementReward::ReqConsumeGacha() {
  Logger::Info("ReqConsumeGacha-VideoPlayComplete");
  // The connection may be lost during the video. After the video, the app needs a moment to notice that.
  co_await 0.5s;
  co_await WaitUntilReconnected();
  if (auto lobby = LobbySceneManager::Instance())
    lobby->TryResumConnect();  // enters the lobby, which the request needs
  Logger::Info("ReqConsumeGacha----->");
  const auto reply = co_await Ask<Common::ConsumeGachaReply>(Common::ConsumeGachaRequest());
  if (!reply) {  // The server may have counted the video, so request the progress again.
    co_await WaitUntilReconnected();
    if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementVideoReward();
    co_return;
  }
  Logger::Info("RcvConsumeGaCha----->");
  SetData(VideoProgress::Of(*reply), /*stepRewards=*/{});
  const bool hasVideosLeftToday = reply->currentviewtoday() != reply->maxviewtoday();
  UpdateAdsUI(reply->waittime(), hasVideosLeftToday);
  UpdateReward(reply->goldreward());
}

void PopupAdvertisementReward::UpdateReward(int64_t gold) {
  goldReward_ = gold;
  if (state_.currentView < state_.viewRequire) return;
  btnWatchButton_->object.SetActive(false);
  btnClaimButton_->object.SetActive(true);
  btnClaimButton_->ChangeButtonText(TranslateWithValue("@Ads_Draw", "{view}", state_.StepProgressText()));
  UpdateStatusTextPosition();
  if (auto box = LobbyGiftBoxUI::Instance()) box->ReqMailBox();  // the reward is in the gift box
}

void PopupAdvertisementReward::OnBtnGetReward() {
  FacebookTrackingManager::LogPlazioEvent("Get-AdsReward", /*detail=*/"", goldReward_);
  auto* popup = PopupUtil::ShowPopup<PopupClaimVideoReward>();
  if (!popup) return;
  auto returnToLobby = [self = Ref(*this)] {
    if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementAvailable();
    if (self) self->Hide();
  };
  auto returnToVideos = [] {
    if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementVideoReward();
  };
  popup->SetData(goldReward_, returnToLobby, returnToVideos);
}

void PopupAdvertisementReward::OnBtnClose() {
  FacebookTrackingManager::LogPlazioEvent("OpenAdsReward-Time", std::to_string(GameTime() - openedAt_));
  Hide();
}

// ---- the reward ------------------------------------------------------------------------------------
void PopupClaimVideoReward::SetData(int64_t gold, std::function<void()> onBtnHome, std::function<void()> onBtnBack) {
  onBtnHome_ = std::move(onBtnHome);
  onBtnBack_ = std::move(onBtnBack);
  txtMoney_->text = TranslateWithValue("@Ads_GoldReward", "{gold}", MakeStringMoney(gold));
}

void PopupClaimVideoReward::CallThenHide(std::function<void()> callback) {
  if (callback) callback();
  Hide();
}

}  // namespace plazio
