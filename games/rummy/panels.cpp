#include "games/rummy/panels.h"

#include "core/game_texts.h"
#include "core/money.h"
#include "games/rummy/help.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(RummyMenuPanel)
COMPONENT(RummyIndicatorBlocker)

void RummyMenuPanel::OnFirstFrame() {
  if (HelpPopup::IsAutoOpenEnabled(RummyConstant::HELP_POPUP_NOT_SHOW_KEY)) OnBtnHelp();
}

void RummyMenuPanel::SetRoomInfo(const Kimbo::RummyRoomStateInfo& info) {
  const ChannelType channel = ParseChannelType(info.channeltype());
  channelNo_ = info.channelno();
  TableUIManager::SetRoomInfo(channel, info.roomno(), info.password(), info.stake());
  gameRule_->text = GetRoomText(GameType::Kimbo, info.roomtype());
  ShowInviteButton(channel == ChannelType::Friend);
}

void RummyMenuPanel::SetSeedMoney(int64_t money) { seedMoney_->text = ToMoneyString(money); }

void RummyMenuPanel::EnableInviteButton(bool isAllowed) {
  if (inviteButton_->GetState() == GameButton::State::Hide) return;
  inviteButton_->Enable(isAllowed);
}

void RummyIndicatorBlocker::OnActive() {
  ListenUntilInactive(Indicator::Instance()->onIndicatorShowed.Add([this] {
    ++count;
    UpdateTouchBlocker();
  }));
  ListenUntilInactive(Indicator::Instance()->onIndicatorHided.Add([this] {
    count = std::max(count - 1, 0);
    UpdateTouchBlocker();
  }));
  ListenUntilInactive(PopupManager::Instance()->onAdjustDimPanel.Add([this](bool isShown) {
    isPanelShowing_ = isShown;
    UpdateTouchBlocker();
  }));
}

}  // namespace plazio
