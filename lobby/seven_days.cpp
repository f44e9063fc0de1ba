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

void PopupSevenDayItem::ShowInfo(int64_t money, int dayIndex) {
  TxtMoneyBonus_->text = ToMoneyString(money);
  txtDay_->text = Translate("@@DayBonus_TitleItem") + ' ' + std::to_string(dayIndex + 1);  // this key has two "@"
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
  const int dayCount = std::min(noti.rewards_size(), static_cast<int>(ListItem_.size()));
  for (int i = 0; i < dayCount; ++i) {
    PopupSevenDayItem& item = *ListItem_[i];
    item.ShowInfo(noti.rewards(i), i);
    const int day = i + 1;
    const bool isToday = day == noti.last_login_day();
    if (day <= noti.last_login_day()) item.ShowAnimationCheck(isToday && !noti.is_received());
  }
  const std::string& endsAt = noti.to_date();  // "2030-01-31 23:59:59.0"
  const size_t dateLength = std::min(endsAt.find(' '), endsAt.size());
  const std::string date = endsAt.substr(0, dateLength);
  const std::string time = endsAt.substr(std::min(dateLength + 1, endsAt.size()));
  const std::string timeWithoutFraction = time.substr(0, time.find('.'));
  TxtTimeEnd_->text = Format(Translate("@DaysBonus_TimeEnd"), timeWithoutFraction, date);
}

void LobbySevenDayBonus::OnFirstFrame() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySevenDayBonus::RcvEventLoginBonus));
  ListenUntilInactive(Stage::current->onSceneLoaded, &LobbySevenDayBonus::OnSceneLoaded);
}

void LobbySevenDayBonus::RcvEventLoginBonus(const Common::EventLoginBonusNoti& noti) {
  if (!noti.show_popup() || PopupUtil::FindPopup<PopupSevenDayBonus>()) return;
  pendingBonus_ = noti;
  ShowPendingBonus();
}

void LobbySevenDayBonus::OnSceneLoaded(const std::string&) {
  // Wait for the next frame. A popup that opens now would close with those of the old scene, or the lobby would
  // receive the back key before the popup.
  CallLater(0s, &LobbySevenDayBonus::ShowPendingBonus);
}

void LobbySevenDayBonus::ShowPendingBonus() {
  if (!pendingBonus_ || GameModeManager::GetSceneMode() != GameModeManager::SceneMode::Lobby) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupSevenDayBonus>()) popup->ShowInfo(*pendingBonus_);
  pendingBonus_.reset();
}

}  // namespace plazio
