#include "games/rummy/panels.h"

#include "core/localizing.h"
#include "games/rummy/help.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(RummyMenuPanel)
COMPONENT(RummyIndicatorBlocker)

void RummyMenuPanel::OnFirstFrame() {
  if (HelpPopup::IsWanted(RummyConstant::HELP_POPUP_NOT_SHOW_KEY)) OnBtnHelp();
}

void RummyMenuPanel::SetRoomInfo(const Kimbo::RummyRoomStateInfo& info) {
  const ChannelType channel = ParseChannelType(info.channeltype());
  TableUIManager::SetRoomInfo(channel, info.roomno(), info.password(), info.stake());
  const int type = info.roomtype();
  gameRule_->text = Translate(type < 2 ? "@Rummy_RoomType_Mission" : "@Rummy_RoomType_NoMission") + " - " +
                    Translate(type % 2 ? "@Rummy_RoomType_NoChain" : "@Rummy_RoomType_Chain");
  ShowInviteButton(channel == ChannelType::Friend);
}

void RummyMenuPanel::AllowInvite(bool isAllowed) {
  if (inviteButton_->GetState() == GameButton::State::Hide) return;
  inviteButton_->Enable(isAllowed);
}

void RummyIndicatorBlocker::OnActive() {
  Listen(Indicator::Instance()->onIndicatorShowed.Add([this] {
    ++count;
    Cover();
  }));
  Listen(Indicator::Instance()->onIndicatorHided.Add([this] {
    count = std::max(count - 1, 0);
    Cover();
  }));
  Listen(PopupManager::Instance()->onAdjustDimPanel.Add([this](bool isShown) {
    isPanelShowing_ = isShown;
    Cover();
  }));
}

}  // namespace plazio
