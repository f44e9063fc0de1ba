#include "lobby/lobby_bars.h"

#include "core/game_mode.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "core/times.h"
#include "lobby/free_gold.h"
#include "lobby/gift_box.h"
#include "lobby/missions.h"
#include "lobby/open_shop.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "toolkit/countdown_timer.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyTopBottomUI)
COMPONENT(SpreadRow)

SpreadRow::LineOptions SpreadRow::GetLineOptions() const {
  float freeWidth = size.x, count = 0;
  for (auto& child : object.Children()) {
    Widget* widget = child->IsActiveSelf() ? MainWidgetInTree(*child) : nullptr;
    if (!widget) continue;
    freeWidth -= widget->Extent().x;
    ++count;
  }
  const float gap = count > 0 ? freeWidth / count : 0;  // half a gap remains at each end
  return {.maxChildrenPerLine = 0, .gap = {gap, 0}, .cell = {}, .upwards = false};
}

void SpreadRow::OnActive() {
  Layout::OnActive();
  CallEachFrameEndUntilInactive(*this, &SpreadRow::ExtendTouchAreas);
}

void SpreadRow::ExtendTouchAreas() {
  const float gap = GetLineOptions().gap.x;
  for (auto& child : object.Children()) {
    Button* button = child->GetInTree<Button>();
    Widget* widget = MainWidgetInTree(*child);
    if (button && widget) button->area.x = widget->Extent().x + gap;
  }
}

// ---- buttons; those that open a web page are in lobby/web_pages.cpp -------------------------------------
void LobbyTopBottomUI::OnBtnShop() { OpenShopPopupWithAdverts(); }
void LobbyTopBottomUI::OnBtnFriends() { PopupUtil::ShowPopup<>("PopupFriend"); }
void LobbyTopBottomUI::OnBtnSetting() { PopupUtil::ShowPopup<>("PopupOption"); }
void LobbyTopBottomUI::OnBtnMissionInfo() { LobbyMission::Instance()->LoadMissionRequest(); }
void LobbyTopBottomUI::OnBtnVIPInfo() {
  SendWithBusyOverlay<Common::UserVipInfoReply>(*this, Common::UserVipInfoRequest());
}
void LobbyTopBottomUI::OnBtnSevenBonus() {
  SendWithBusyOverlay<Common::EventLoginBonusNoti>(*this, Common::GetEventLoginBonusInfoReq());
}
void LobbyTopBottomUI::OnBtnAdvertisement() {
  Logger::Info("Advertisement OnBtnAdvertisement");
  SendWithBusyOverlay<Common::GetAdsRewardListReply>(*this, Common::GetAdsRewardListRequest());
}
void LobbyTopBottomUI::OnBtnSafe() {
  SendWithBusyOverlay<Common::EnterSafeMoneyServiceReply>(*this, Common::EnterSafeMoneyServiceRequest());
}

void LobbyTopBottomUI::OnBtnLinkFacebook() {
  if (!connectFacebook) return;
  connectFacebook([](FacebookLoginState result) {
    // In the order of FacebookLoginState.
    const char* texts[] = {"@Popup_AlreadyConnectFacebook", "@Popup_ConnectFacebookSuccess",
                           "@Popup_ConnectFacebookFail"};
    PopupUtil::ShowAlert(Translate(texts[static_cast<int>(result)]));
  });
}

void LobbyTopBottomUI::OnActive() {
  BindEmptyRefs(*this);  // finds the buttons that modules of higher layers added
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyTopBottomUI::CheckSafeEffect);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyTopBottomUI::UpdateMailBadges);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyTopBottomUI::SetInfoMissionIcon);
  ListenUntilInactive(videoLoaded.Add([this] { ShowAdvertisementNotify(isVideoAllowedNow_, hasCountdown_); }));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyTopBottomUI::UpdateSevenDaysButton));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyTopBottomUI::RcvFreeGoldInfo));
  CheckSafeEffect();
  UpdateMailBadges();
  SetInfoMissionIcon();
  FillEventIcons(*this);
}

// ---- badges ----------------------------------------------------------------------------------------
void LobbyTopBottomUI::CheckSafeEffect() {
  const auto* player = MyInfo::Instance().GetUserInfo();
  if (!player) return;
  if (safeEffect_) safeEffect_->SetActive(player->currency_info().safe_money() > 0);
  if (!safeTitle_) return;
  const bool isPremium = player->safe_type() == Common::SafeMoneyInfo::PREMIUM;
  safeTitle_->object.SetActive(isPremium || player->safe_type() == Common::SafeMoneyInfo::SILVER);
  safeTitle_->picture = isPremium ? "fx_safe_premium" : "fx_safe_silver";
}

void LobbyTopBottomUI::SetFriendMessageCount(int count) {
  if (!friendsBadge_) return;
  friendsBadge_->SetActive(count > 0);
  friendsBadge_->GetInTree<Label>()->text = std::to_string(count);
}

void LobbyTopBottomUI::UpdateMailBadges() {
  SetFriendMessageCount(MyInfo::Instance().newMailBoxCount);
  if (giftsBadge_) UpdateNewGiftsBadge(*giftsBadge_);
}

void LobbyTopBottomUI::SetInfoMissionIcon() {
  if (missionBadge_) missionBadge_->SetActive(MyInfo::Instance().checkMissionCount > 0);
}

void LobbyTopBottomUI::UpdateSevenDaysButton(const Common::EventLoginBonusNoti& bonus) {
  const bool hasBonus = bonus.status() == 0;
  if (sevenDaysButton_) sevenDaysButton_->SetActive(hasBonus);
}

void LobbyTopBottomUI::RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info) {
  const double millisecondsToNextClaim = double(info.next_time()) - double(info.server_time());
  LobbyFreeGoldComponent::SetInfo(info.remain_count(), millisecondsToNextClaim);
}

void LobbyTopBottomUI::FillEventIcons(Component& root) {
  std::vector<LobbyEventIconInfo> events;
  if (const auto* setting = QuenvarConfigData::Instance().GetClientSetting("eventMonthlyInfo")) {
    TryOrLog(root, "eventMonthlyInfo", [&] { ReadJson(*setting, events); });
  }
  for (auto& event : events) Logger::Info("eventMonthlyInfo--->" + event.eventName);
  std::erase_if(events, [](auto& event) { return !QuenvarConfigData::IsCurrentGameIn(event.isEnableEvent); });
  size_t shownCount = 0;
  root.object.ForEachInTree<LobbyEventUI>([&](LobbyEventUI& icon) {
    const bool hasEvent = shownCount < events.size();
    icon.object.SetActive(hasEvent);
    if (!hasEvent) return;
    icon.SetInfo(events[shownCount]);
    ++shownCount;
  });
}

// ---- videos that earn gold -------------------------------------------------------------------------
void LobbyTopBottomUI::UpdateAdsRemainTime(int waitTime, bool canViewVideo, bool maxView) {
  Logger::Info("Advertisement ShowAdvertisementButton isShow " + std::to_string(waitTime));
  if (adsButton_) adsButton_->SetActive(true);
  StopVideoCountdown();
  const bool isAllowedNow = waitTime <= 0 && canViewVideo;
  const bool mustWait = waitTime > 0 && canViewVideo && !maxView;
  ShowAdvertisementNotify(isAllowedNow, /*hasCountdown=*/mustWait);
  if (!mustWait || !adsRemainTime_) return;
  countdownId_ = CountdownTimer::Instance()->AddCountdown(
      {.remainTime = static_cast<float>(waitTime),
       .onUpdate = [this](float seconds) { adsRemainTime_->text = ConvertTimeFromSecond(SaturatingCast(seconds)); },
       .onComplete = [this] { ShowAdvertisementNotify(/*isVideoAllowed=*/true, /*hasCountdown=*/true); }});
}

void LobbyTopBottomUI::StopVideoCountdown() {
  auto timer = CountdownTimer::Instance();
  if (!timer) return;
  timer->RemoveCountdown(countdownId_);
  countdownId_ = -1;
}

void LobbyTopBottomUI::ShowAdvertisementNotify(bool isVideoAllowed, bool hasCountdown) {
  Logger::Info("Advertisement ShowAdvertisementNotify");
  isVideoAllowedNow_ = isVideoAllowed;
  hasCountdown_ = hasCountdown;
  if (!adsReadyBadge_ || !adsRemainTime_) return;
  const bool canWatchNow = isVideoAllowed && isVideoLoaded && isVideoLoaded();
  adsReadyBadge_->SetActive(canWatchNow);
  adsRemainTime_->object.SetActive(hasCountdown && !canWatchNow);
}

// ---- VIP -------------------------------------------------------------------------------------------
namespace {

// Shows the reward for the player's VIP level. Without a reward, or at level 0, says that the level fell.
void ShowVipAlert(const char* rewardTextKey, int64_t gold, int level) {
  auto showAlert = [](const char* titleKey, const std::string& text) {
    PopupUtil::ShowMessagePopup(Translate(titleKey), text, Translate("@Popup_Close"), /*onOK=*/nullptr);
  };
  if (level < 1) return showAlert("@Vip_Notification", Translate("@Vip_NotifiVIp0"));
  if (gold == 0) return showAlert("@Vip_Notification", Format(Translate("@Vip_NotifiLower"), level));
  showAlert("@PopupMessage_VipRewardTitle", Format(Translate(rewardTextKey), ToMoneyString(gold), level));
}

}  // namespace

void LobbyTopBottomUI::ShowPopupVipLevelUp(int level, int64_t gold) {
  if (!showVipLevelUp) return ShowPopupVipReward(level, gold);
  showVipLevelUp(level, [level, gold] {
    if (gold) ShowPopupVipReward(level, gold);
  });
}

void LobbyTopBottomUI::ShowPopupVipReward(int level, int64_t gold) {
  ShowVipAlert("@PopupMessage_VipLevelUpReward", gold, level);
}

void LobbyTopBottomUI::ShowVipDailyReward(int64_t gold, int level) {
  ShowVipAlert("@PopupMessage_VipDailyReward", gold, level);
}

}  // namespace plazio
