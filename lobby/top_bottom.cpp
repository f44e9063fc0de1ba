#include "lobby/top_bottom.h"

#include <boost/algorithm/string/case_conv.hpp>

#include "core/game_mode.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "core/times.h"
#include "lobby/free_gold.h"
#include "lobby/lobby_scene.h"
#include "lobby/missions.h"
#include "lobby/pages.h"
#include "session/ask.h"
#include "toolkit/json_records.h"

namespace plazio {

COMPONENT(LobbyTopBottomUI)

// ---- buttons ---------------------------------------------------------------------------------------
namespace {

void OpenGiftPage() {
  OpenGifts([] {
    if (auto lobby = LobbySceneManager::Instance()) lobby->CallLater(0.1s, &LobbySceneManager::ReqUserInfoRefresh);
  });
}

void LinkFacebook() {
  if (!LobbyTopBottomUI::connectFacebook) return;
  LobbyTopBottomUI::connectFacebook([](FacebookLoginState result) {
    const char* texts[] = {"@Popup_AlreadyConnectFacebook", "@Popup_ConnectFacebookSuccess",
                           "@Popup_ConnectFacebookFail"};
    PopupUtil::Tell(Translate(texts[static_cast<int>(result)]));
  });
}

}  // namespace

void LobbyTopBottomUI::OnActive() {
  TieFields(*this);  // also to what rooms above have put here
  const std::pair<const char*, std::function<void()>> buttons[] = {
      {"shop", OpenShop},
      {"news", OpenNews},
      {"event", OpenGiftPage},
      {"leaderboard", OpenRanking},
      {"monthlyEvent", OpenMonthlyEvent},
      {"friends", [] { PopupUtil::ShowPopup<>("PopupFriend"); }},
      {"settings", [] { PopupUtil::ShowPopup<>("PopupOption"); }},
      {"facebook", LinkFacebook},
      {"vip", [this] { AskFor<Common::UserVipInfoReply>(*this, Common::UserVipInfoRequest()); }},
      {"sevenBonus", [this] { AskFor<Common::EventLoginBonusNoti>(*this, Common::GetEventLoginBonusInfoReq()); }},
      {"mission", [] { LobbyMission::Instance()->LoadMissionRequest(); }},
      {"advertisement", [this] { AskFor<Common::GetAdsRewardListReply>(*this, Common::GetAdsRewardListRequest()); }},
      {"safe", [this] { AskFor<Common::EnterSafeMoneyServiceReply>(*this, Common::EnterSafeMoneyServiceRequest()); }},
  };
  for (auto [name, act] : buttons) {
    if (Object* button = object.FindBelow(name)) Listen(button->Get<Button>()->clicked.Add(act));
  }
  Listen(MyInfo::Instance().changed, &LobbyTopBottomUI::CheckSafeEffect);
  Listen(MyInfo::Instance().changed, &LobbyTopBottomUI::CheckMessages);
  Listen(MyInfo::Instance().changed, &LobbyTopBottomUI::CheckMissions);
  Listen(ClientNetwork::AddHandler(this, &LobbyTopBottomUI::RcvSevenBonus));
  Listen(ClientNetwork::AddHandler(this, &LobbyTopBottomUI::RcvFreeGoldInfo));
  CheckSafeEffect();
  CheckMessages();
  CheckMissions();
  ShowEvents(*this);
}

// ---- what they tell --------------------------------------------------------------------------------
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
  if (!friendsMark_) return;
  friendsMark_->SetActive(count > 0);
  friendsMark_->GetBelow<Label>()->text = std::to_string(count);
}

void LobbyTopBottomUI::CheckMissions() {
  if (missionMark_) missionMark_->SetActive(MyInfo::Instance().checkMissionCount > 0);
}

void LobbyTopBottomUI::RcvSevenBonus(const Common::EventLoginBonusNoti& bonus) {
  if (sevenBonus_) sevenBonus_->SetActive(bonus.status() == 0);
}

void LobbyTopBottomUI::RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info) {
  LobbyFreeGoldComponent::SetInfo(info.remain_count(), info.next_time() - info.server_time());
}

void LobbyTopBottomUI::ShowEvents(Component& icons) {
  std::vector<LobbyEventIconInfo> events;
  if (const auto* setting = QuenvarConfigData::Instance().GetClientSetting("eventMonthlyInfo")) {
    Guard(icons, "eventMonthlyInfo", [&] { ReadJson(*setting, events); });
  }
  // What is on for "tienlenvs" is on for "tienlen" too.
  const std::string game =
      boost::to_lower_copy(std::string(boost::describe::enum_to_string(GameModeManager::GetCurrentGameMode(), "")));
  std::erase_if(events, [&](auto& event) { return event.isEnableEvent.find(game) == std::string::npos; });
  size_t next = 0;
  icons.object.EachBelow<LobbyEventUI>([&](LobbyEventUI& icon) {
    const bool isUsed = next < events.size();
    icon.object.SetActive(isUsed);
    if (isUsed) icon.SetInfo(events[next++]);
  });
}

// ---- videos that earn gold -------------------------------------------------------------------------
void LobbyTopBottomUI::UpdateAdsRemainTime(int waitTime, bool canViewVideo, bool maxView) {
  if (advertisement_) advertisement_->SetActive(true);
  if (!adsReady_ || !adsRemainTime_) return;
  countdown_.Stop();
  const bool mustWait = waitTime > 0 && canViewVideo && !maxView;
  ShowAdvertisementNotify(waitTime <= 0 && canViewVideo, mustWait);
  if (mustWait) countdown_ = Start(CountToNextVideo(waitTime));
}

Routine LobbyTopBottomUI::CountToNextVideo(int seconds) {
  while (seconds-- > 0) {
    adsRemainTime_->text = ConvertTimeFromSecond(seconds);
    co_await 1s;
  }
  ShowAdvertisementNotify(true, true);
}

void LobbyTopBottomUI::ShowAdvertisementNotify(bool isReady, bool isWaiting) {
  const bool isLoaded = isReady && isVideoLoaded && isVideoLoaded();
  adsReady_->SetActive(isLoaded);
  adsRemainTime_->object.SetActive(isWaiting && !isLoaded);
}

// ---- VIP -------------------------------------------------------------------------------------------
namespace {

void ShowVipMessage(const char* key, int64_t gold, int level) {
  if (level < 1) {
    PopupUtil::ShowMessagePopup(Translate("@Vip_Notification"), Translate("@Vip_NotifiVIp0"), Translate("@Popup_Close"),
                                nullptr);
    return;
  }
  PopupUtil::ShowMessagePopup(Translate("@PopupMessage_VipRewardTitle"),
                              Format(Translate(key), ToMoneyString(gold), level), Translate("@Popup_Close"), nullptr);
}

}  // namespace

void LobbyTopBottomUI::ShowPopupVipLevelUp(int level, int64_t gold) {
  if (!showVipLevelUp) return ShowPopupVipReward(level, gold);
  showVipLevelUp(level, gold, [level, gold] { ShowPopupVipReward(level, gold); });
}

void LobbyTopBottomUI::ShowPopupVipReward(int level, int64_t gold) {
  ShowVipMessage("@PopupMessage_VipLevelUpReward", gold, level);
}

void LobbyTopBottomUI::ShowVipDailyReward(int64_t gold, int level) {
  ShowVipMessage("@PopupMessage_VipDailyReward", gold, level);
}

}  // namespace plazio
