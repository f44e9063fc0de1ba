#include "games/maubinh/controls.h"

#include "core/app_build.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "games/maubinh/game_manager.h"
#include "games/maubinh/help.h"
#include "table/room_password.h"

namespace plazio {

COMPONENT(MBUIController)

void MBUIController::UpdateRoomInfo(const Common::MBRoomInfo& roomInfo) {
  roomInfo_ = roomInfo;
  betMoneyText_->text = ToMoneyString(roomInfo.seed_money());
  channelText_->text = Format("{0}-{1}", GetString(ChannelType(roomInfo.channel_type())), roomInfo.channel_no());
  gameTypeText_->text = GetString(TuvoRoomType(roomInfo.room_type()));
  ShowRoomNumber();
}

void MBUIController::SetAbleToInvite(bool isAble) {
  inviteBtn_->Enable(isAble);
  if (AppBuild::UseAssetBundle) inviteBtn_->SetVisible(isAble);
}

void MBUIController::OnClickStart() {
  ShowStart(false);
  MBGameManager::Instance()->RequestStartGame();
}

void MBUIController::OnClickExit() { MBGameManager::Instance()->RequestExitGame(false); }
void MBUIController::OnClickInvite() { MBGameManager::Instance()->RequestInvite(); }
void MBUIController::OnBtnHelp() { PopupUtil::ShowPopup<PopupTuvoHelp>(); }

void MBUIController::ShowRoomNumber() {
  CoPlayPassWord_.Stop();
  roomText_->text = Translate("@Xito_RoomNum") + std::to_string(roomInfo_.room_no());
}

void MBUIController::OnBtnShowPassword() {
  if (!CoPlayPassWord_.IsOver()) return ShowRoomNumber();
  CoPlayPassWord_ = Start(SpellPassword(roomText_, roomInfo_.password(), roomText_->text));
}

}  // namespace plazio
