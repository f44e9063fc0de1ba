#include "lobby/user_info.h"

#include "core/grades.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "table/bubbles.h"
#include "table/countdowns.h"
#include "toolkit/random.h"
#include "widgets/vip_mark.h"

namespace plazio {

COMPONENT(LobbyUserInfoUI)

void LobbyUserInfoUI::OnActive() {
  if (profile_) Listen(profile_->clicked, &LobbyUserInfoUI::OnBtnProfilePhoto);
  Listen(goldCharge_->clicked, &LobbyUserInfoUI::OnBtnCharge);
  Listen(cashCharge_->clicked, &LobbyUserInfoUI::OnBtnCharge);
  Listen(time_->clicked, &LobbyUserInfoUI::OnBtnTime);
  if (auto* known = MyInfo::Instance().GetUserInfo()) SetUserInfo(*known);  // back from a table
  isInitialized_ = false;  // what he has won or lost there is still to be told
}

void LobbyUserInfoUI::SetUserInfo(const Common::UserInfo& info) {
  isInitialized_ = true;
  profilePhoto->SetInfo(ProfilePhotoInfo{info.sex(), info.photo_path()});
  const float level = info.level();  // the fraction: how far he is to the next one
  levelIcon_->picture = "Img_GradeB_" + std::to_string(ConvertLevelToGrade(level));
  levelText_->text = Format("LV. {0}", static_cast<int>(level));
  levelGauge_->value = level - std::floor(level);
  OnUpdateVip(info.curent_vip_level());
  // Once the premium currency has been shown it stays.
  if (!info.is_hide_zirbel() && QuenvarConfigData::Instance().GetClientFlag("eventEnable1")) {
    cashCharge_->object.SetActive(true);
  }
  UpdateUserCurrencyInfo();
}

void LobbyUserInfoUI::UpdateUserCurrencyInfo() {
  const auto* player = MyInfo::Instance().GetUserInfo();
  if (!player) return;
  const auto& owned = player->currency_info();
  goldText_->text = ToMoneyString(owned.game_money());
  cashText_->text = ToMoneyString(owned.zirbel());
  if (classIcon_) classIcon_->picture = GetClassSpriteName(owned.class_type());
}

void LobbyUserInfoUI::OnUpdateVip(int currentVip) {
  vipIcon_->SetActive(LobbyVIP::HasMark(currentVip));
  vipText_->text = Format("VIP {0}", currentVip);
}

// ---- buttons ---------------------------------------------------------------------------------------
void LobbyUserInfoUI::OnBtnProfilePhoto() { PopupUtil::ShowPopup<>("PopupMyInfo"); }

void LobbyUserInfoUI::OnBtnCharge() { LobbySceneManager::ShowNotice(Translate("@Shop_Update_Mess")); }

// Tables remind whoever has played for three hours; here he sees it coming.
void LobbyUserInfoUI::OnBtnTime() {
  const bool isShown = remainTimeBubble_->IsActive();
  CancelCalls(&LobbyUserInfoUI::HideTime);
  remainTimeBubble_->SetActive(!isShown);
  if (isShown) return;
  const int played = static_cast<int>(Now());
  remainTime_->text = played < BubbleManager::PlayMaxTime
                          ? Format(Translate("@Lobby_PlayTimeLeft"), GetRemainTime(played))
                          : Translate("@Xito_PlayOver3Hour");
  CallLater(3s, &LobbyUserInfoUI::HideTime);
}

void LobbyUserInfoUI::HideTime() { remainTimeBubble_->SetActive(false); }

Routine LobbyUserInfoUI::Glitter() {  // now and then, here or there
  while (!iconEffectList_.empty()) {
    co_await Seconds(RandomBetween(2.f, 4.f));
    Animator& effect = *iconEffectList_[RandomBetween<size_t>(0, iconEffectList_.size() - 1)];
    effect.object.SetActive(true);
    co_await effect.Play();
    effect.object.SetActive(false);
  }
}

}  // namespace plazio
