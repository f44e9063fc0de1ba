#include "lobby/seven_days.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "session/network.h"

namespace plazio {

COMPONENT(PopupSevenDayItem)
COMPONENT(PopupSevenDayBonus)
COMPONENT(LobbySevenDayBonus)

void PopupSevenDayItem::ShowInfo(int64_t money, int day) {
  TxtMoneyBonus_->text = ToMoneyString(money);
  txtDay_->text = Translate("@@DayBonus_TitleItem") + ' ' + std::to_string(day + 1);
}

void PopupSevenDayItem::ShowAnimationCheck(bool isCheck) {
  if (isCheck) {
    Start(AnimationCheck());
    return;
  }
  RewardSprite_->alpha = 0.5f;
  for (auto& sprite : {CheckSprite_, Star1Tran_, Star2Tran_}) sprite->object.SetActive(true);
}

Routine PopupSevenDayItem::AnimateStar(Ref<Sprite> star, Seconds delay) {
  star->object.SetActive(true);
  star->RotateTo({0, 0, 360}, 2s);
  co_await delay;
  co_await star->ScaleTo(1.5f, 0.3s);
  co_await star->ScaleTo(1, 0.2s);
  star->object.SetActive(false);
}

Routine PopupSevenDayItem::AnimationCheck() {
  txtDay_->text = Translate("@Ui_Today");
  BorderSprite_->object.SetActive(true);
  const float size = RewardSprite_->object.scale.x;
  co_await RewardSprite_->ScaleTo(size * 1.2f, 0.5s);
  co_await RewardSprite_->ScaleTo(size, 0.3s);
  co_await RewardSprite_->ShakeRotation(5, 0.5s);
  Start(AnimateStar(Star1Tran_, 0s));
  co_await AnimateStar(Star2Tran_, 0.2s);
  CheckSprite_->object.SetActive(true);
  CheckSprite_->object.scale = {2, 2, 1};
  co_await CheckSprite_->ScaleTo(1, 0.3s).With(InBack);
  RewardSprite_->alpha = 0.5f;
}

void PopupSevenDayBonus::ShowInfo(const Common::EventLoginBonusNoti& noti) {
  for (int i = 0; i < std::min<int>(noti.rewards_size(), static_cast<int>(ListItem_.size())); ++i) {
    PopupSevenDayItem& item = *ListItem_[i];
    const int day = i + 1;
    item.ShowInfo(noti.rewards(i), i);
    if (day <= noti.last_login_day()) item.ShowAnimationCheck(day == noti.last_login_day() && !noti.is_received());
  }
  const std::string& date = noti.to_date();  // "2030-01-31 23:59:59.0"
  const size_t dayLength = std::min(date.find(' '), date.size());
  const std::string day = date.substr(0, dayLength), time = date.substr(std::min(dayLength + 1, date.size()));
  TxtTimeEnd_->text = Format(Translate("@DaysBonus_TimeEnd"), time.substr(0, time.find('.')), day);
}

void LobbySevenDayBonus::OnFirstFrame() {
  Listen(ClientNetwork::AddHandler(this, &LobbySevenDayBonus::RcvEventLoginBonus));
  Listen(Stage::current->onSceneLoaded, &LobbySevenDayBonus::OnSceneLoaded);
}

void LobbySevenDayBonus::RcvEventLoginBonus(const Common::EventLoginBonusNoti& noti) {
  if (!noti.show_popup() || PopupUtil::FindPopup<PopupSevenDayBonus>()) return;
  pendingBonus_ = noti;
  ShowPendingBonus();
}

void LobbySevenDayBonus::OnSceneLoaded(const std::string&) {
  // In the next frame. Now, the popup would be closed with those of the old scene, or the lobby would get the back key
  // first.
  CallLater(0s, &LobbySevenDayBonus::ShowPendingBonus);
}

void LobbySevenDayBonus::ShowPendingBonus() {
  if (!pendingBonus_ || GameModeManager::GetSceneMode() != GameModeManager::SceneMode::Lobby) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupSevenDayBonus>()) popup->ShowInfo(*pendingBonus_);
  pendingBonus_.reset();
}

}  // namespace plazio
