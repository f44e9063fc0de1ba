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

using Limit = Common::GetAdsRewardListReply;

namespace {

std::string TranslateWithValue(const char* key, const char* place, const std::string& value) {
  return boost::replace_all_copy(Translate(key), place, value);
}

void UpdateAdsUI(int waitTime, bool canViewVideo, bool isOver) {
  Stage::current->ForEach<LobbyTopBottomUI>(
      [&](LobbyTopBottomUI& bars) { bars.UpdateAdsRemainTime(waitTime, canViewVideo, isOver); });
}

// Returns the text that says why the player can't watch another video today. Null if they can, now or after the wait.
const char* VideoLimitTextKey(const VideoState& state) {
  switch (state.reason) {
    case Limit::MAX_VIEW_ACCOUNT_PER_DAY: return "@Ads_AccountLimitWatching";
    case Limit::MAX_VIEW_DEVICE_PER_DAY: return "@Ads_DeviceLimitWatching";
    case Limit::MAX_VIEW_ACCOUNT_DEVICE_PER_DAY: return "@Ads_LimitWatching";
    default: break;
  }
  const bool isEndless = state.reason != Limit::NONE && state.waitTime <= 0;  // the limit doesn't end with a wait
  return isEndless || state.currentViewToday >= state.maxViewToday ? "@Ads_LimitWatching" : nullptr;
}

}  // namespace

// ---- the lobby's button ----------------------------------------------------------------------------
void LobbyRewardVideos::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementVideoReward));
  Listen(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementAvailableInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbyRewardVideos::RcvAdvertisementUpdateLobbyNotify));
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
  if (auto* old = PopupUtil::FindPopup<PopupAdvertisementReward>()) old->Hide();
  std::vector<int64_t> steps;
  for (auto& item : reply.adsrewarditeminfo()) steps.push_back(item.gold());
  VideoState state = VideoState::Of(reply);
  state.reason = reply.reasonlimittype();
  if (auto* popup = PopupUtil::ShowPopup<PopupAdvertisementReward>()) popup->SetData(state, steps);
  if (state.reason != Limit::NONE) UpdateAdsUI(-1, false, true);
}

void LobbyRewardVideos::RcvAdvertisementAvailableInfo(const Common::AdvertisementAvailableInfo& info) {
  Common::AdvertisementAvailableReply reply;
  reply.set_waittime(info.waittime());
  reply.set_canviewvideo(info.canviewvideo());
  RcvAdvertisementUpdateLobbyNotify(reply);
}

void LobbyRewardVideos::RcvAdvertisementUpdateLobbyNotify(const Common::AdvertisementAvailableReply& reply) {
  Logger::Info("canViewVideo " + ToString(reply.canviewvideo()));
  constexpr int usualCount = 5;  // until the server has sent how many are left
  UpdateAdsUI(reply.waittime(), reply.canviewvideo(), false);
  int& left = MyInfo::Instance().rewardAdsCount;
  if (reply.canviewvideo() && !left) left = usualCount;
}

// ---- the popup -------------------------------------------------------------------------------------
void PopupAdvertisementReward::SetData(const VideoState& state, std::vector<int64_t> steps) {
  FacebookTrackingManager::LogPlazioEvent("Open-AdsRewardVideo", std::to_string(state.currentViewToday));
  Logger::Info(Format("currentView: {0}--viewRequire: {1}--currentViewToday: {2}--maxViewToday: {3}", state.currentView,
                      state.viewRequire, state.currentViewToday, state.maxViewToday));
  state_ = state;
  MyInfo::Instance().rewardAdsCount = SaturatingCast(double(state.maxViewToday) - state.currentViewToday);
  StopCountdown();
  btnClaimButton_->object.SetActive(false);
  const char* whyNone = VideoLimitTextKey(state);
  if (state.waitTime > 0 || state.reason != Limit::NONE || whyNone) btnWatchButton_->object.SetActive(false);
  std::ranges::sort(steps);
  for (size_t i = 0; i < std::min(steps.size(), adsRewardItemUIArray_.size()); ++i) {
    adsRewardItemUIArray_[i]->FindDescendant("caption")->Get<Label>()->text = Format(Translate("@Ui_VideoStep"), i + 1);
    adsRewardItemUIArray_[i]->FindDescendant("gold")->Get<Label>()->text = ToMoneyString(steps[i]);
  }
  txtToday_->text = Format(Translate("@Ui_WatchedToday"), state.Progress());
  today_->value = state.maxViewToday > 0 ? float(state.currentViewToday) / float(state.maxViewToday) : 0;
  PositionStatusText();
  if (whyNone) {
    txtNextWatchRemain_->text = Translate(whyNone);
    return;
  }
  btnWatchButton_->ChangeButtonText(TranslateWithValue("@Ads_WatchButton", "{view}", state.StepProgress()));
  if (state.waitTime <= 0) return ShowVideoAvailable();
  const int missing = SaturatingCast(double(state.viewRequire) - state.currentView);
  const std::string gold = missing > 0 ? Format(Translate("@Ads_VideosLeft"), missing) + " " : "";
  countdown_ = CountdownTimer::Instance()->AddCountdown(
      {.remainTime = static_cast<float>(state.waitTime),
       .onUpdate =
           [this, gold](float left) {
             txtNextWatchRemain_->text =
                 gold + TranslateWithValue("@Ads_WatchRemain", "{time}",
                                           ConvertTimeFromSecond(SaturatingCast(std::ceil(left))));
           },
       .onComplete = [this] { ShowVideoAvailable(); }});
}

void PopupAdvertisementReward::ShowVideoAvailable() {
  StopCountdown();
  btnWatchButton_->object.SetActive(!btnClaimButton_->object.IsActiveSelf());
  txtNextWatchRemain_->text = Translate("@Ads_WatchRemainReady");
  PositionStatusText();
}

void PopupAdvertisementReward::PositionStatusText() {  // in place of the buttons if none is shown
  const bool isBeside = btnWatchButton_->object.IsActiveSelf() || btnClaimButton_->object.IsActiveSelf();
  txtNextWatchRemain_->pivot.x = isBeside ? 1 : 0.5f;
  txtNextWatchRemain_->size.x = isBeside ? 480 : 820;
  txtNextWatchRemain_->object.position = isBeside ? Vec3{434, -148} : Vec3{0, -224};
}

void PopupAdvertisementReward::StopCountdown() {
  if (countdown_ >= 0) CountdownTimer::Instance()->RemoveCountdown(std::exchange(countdown_, -1));
}

void PopupAdvertisementReward::OnBtnWatch() {
  FacebookTrackingManager::LogPlazioEvent("Watching VideoAds", std::to_string(state_.currentView));
  auto ads = AdvertisementManager::Instance();
  if (!ads->IsVideoLoaded()) {
    txtNextWatchRemain_->text = Translate("@Ads_NoVideo");
    return Logger::Error("No Video Ads");
  }
  ads->ShowRewardBasedVideo(WhileAlive([this] { VideoCompleted(); }));
}

void PopupAdvertisementReward::VideoCompleted() {
  Logger::Info("Advertisement video play completed");
  Start(ReqConsumeGacha());
}

Routine PopupAdvertisementReward::ReqConsumeGacha() {  // the connection may be lost after a video
  Logger::Info("ReqConsumeGacha-VideoPlayComplete");
  co_await 0.5s;
  co_await WaitUntilReconnected();
  if (auto lobby = LobbySceneManager::Instance()) lobby->TryResumConnect();
  Logger::Info("ReqConsumeGacha----->");
  const auto answer = co_await Ask<Common::ConsumeGachaReply>(Common::ConsumeGachaRequest());
  if (!answer) {  // the video may have been counted
    co_await WaitUntilReconnected();
    if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementVideoReward();
    co_return;
  }
  Logger::Info("RcvConsumeGaCha----->");
  const auto& reply = *answer;
  SetData(VideoState::Of(reply), {});
  UpdateAdsUI(reply.waittime(), reply.currentviewtoday() != reply.maxviewtoday(), false);
  UpdateReward(reply.goldreward());
}

void PopupAdvertisementReward::UpdateReward(int64_t gold) {
  goldReward_ = gold;
  if (state_.currentView < state_.viewRequire) return;
  btnWatchButton_->object.SetActive(false);
  btnClaimButton_->object.SetActive(true);
  btnClaimButton_->ChangeButtonText(TranslateWithValue("@Ads_Draw", "{view}", state_.StepProgress()));
  PositionStatusText();
  if (auto box = LobbyGiftBoxUI::Instance()) box->ReqMailBox();  // the reward is in the gift box
}

void PopupAdvertisementReward::OnBtnGetReward() {
  FacebookTrackingManager::LogPlazioEvent("Get-AdsReward", "", goldReward_);
  auto* popup = PopupUtil::ShowPopup<PopupClaimVideoReward>();
  if (!popup) return;
  popup->SetData(
      goldReward_,
      [self = Ref(*this)] {
        if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementAvailable();
        if (self) self->Hide();
      },
      [] {
        if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementVideoReward();
      });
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

void PopupClaimVideoReward::RunThenHide(std::function<void()> act) {
  if (act) act();
  Hide();
}

}  // namespace plazio
