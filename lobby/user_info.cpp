#include "lobby/user_info.h"

#include "core/grades.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_friends.h"
#include "lobby/open_shop.h"
#include "table/remain_time.h"
#include "toolkit/random.h"
#include "widgets/vip_icon.h"

namespace plazio {

COMPONENT(LobbyUserInfoUI)

void LobbyUserInfoUI::OnActive() {
  if (profile_) ListenUntilInactive(profile_->clicked, &LobbyUserInfoUI::OnBtnProfilePhoto);
  ListenUntilInactive(buyGoldButton_->clicked.Add(OpenShopPopupWithAdverts));
  ListenUntilInactive(buyZirbelButton_->clicked.Add(OpenTopUpTabInShop));
  ListenUntilInactive(playTimeButton_->clicked, &LobbyUserInfoUI::OnBtnTime);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyUserInfoUI::Refresh);
  Refresh();
}

void LobbyUserInfoUI::Refresh() {
  const MyInfo& me = MyInfo::Instance();
  const float level = me.Level();
  userDetails_->SetActive(me.isInitialized);
  profilePhoto->SetInfo(me.GetProfileInfo());
  levelIcon_->picture = GetLevelIcon(level);
  levelText_->text = Format("LV. {0}", WholeLevel(level));
  levelGauge_->value = level - std::floor(level);
  vipIcon_->SetActive(LobbyVIP::HasIcon(me.GetCurrentVIP()));
  vipText_->text = Format("VIP {0}", me.GetCurrentVIP());
  // Once visible, the premium currency stays visible, even if the server or the configuration disables it.
  if (me.isInitialized && !me.IsHideZirbel() && QuenvarConfigData::Instance().GetClientFlag("eventEnable1")) {
    buyZirbelButton_->object.SetActive(true);
  }
  goldText_->text = me.isInitialized ? ToMoneyString(me.GameMoney()) : "";
  cashText_->text = ToMoneyString(me.Zirbel());
  classIconFrame_->SetActive(me.ClassType() > 0);
  classIcon_->picture = GetClassSpriteName(me.ClassType());
}

void LobbyUserInfoUI::ShowCoinEffect() {
  coinEffect_->object.SetActive(true);
  coinEffect_->Play();
  CancelCalls(&LobbyUserInfoUI::HideCoinEffect);
  CallLater(2s, &LobbyUserInfoUI::HideCoinEffect);
}

// ---- buttons ---------------------------------------------------------------------------------------
void LobbyUserInfoUI::OnBtnProfilePhoto() { PopupUtil::ShowPopup<>("PopupMyInfo"); }

void LobbyUserInfoUI::OnBtnPlayerInfo() {
  LobbyFriends::showPlayerInfo(MyInfo::Instance().PlazioID(), profilePhoto.Get());
}

void LobbyUserInfoUI::OnBtnTime() {
  const bool isShown = remainTimeBubble_->IsActive();
  CancelCalls(&LobbyUserInfoUI::HideRemainTimeBubble);
  remainTimeBubble_->SetActive(!isShown);
  if (isShown) return;
  const int secondsSinceStart = static_cast<int>(GameTime());
  remainTime_->text = secondsSinceStart < PlayMaxTime
                          ? Format(Translate("@Lobby_PlayTimeLeft"), GetTimeString(PlayMaxTime - secondsSinceStart))
                          : Translate("@Xito_PlayOver3Hour");
  CallLater(3s, &LobbyUserInfoUI::HideRemainTimeBubble);
}

void LobbyUserInfoUI::HideRemainTimeBubble() { remainTimeBubble_->SetActive(false); }

Routine LobbyUserInfoUI::PlaySparklesForever() {
  while (!iconEffectList_.empty()) {
    co_await Seconds(RandomBetween(2.f, 4.f));
    Animator& effect = *iconEffectList_[RandomBetween<size_t>(0, iconEffectList_.size() - 1)];
    effect.object.SetActive(true);
    co_await effect.Play();
    effect.object.SetActive(false);
  }
}

}  // namespace plazio
