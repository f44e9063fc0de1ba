#include "games/maubinh/controls.h"

#include "core/app_build.h"
#include "core/game_texts.h"
#include "core/money.h"
#include "games/maubinh/game_manager.h"

namespace plazio {

COMPONENT(MBUIController)

void MBUIController::UpdateRoomInfo(const Common::MBRoomInfo& roomInfo) {
  channelNo_ = roomInfo.channel_no();
  SetRoomInfo(ChannelType(roomInfo.channel_type()), roomInfo.room_no(), roomInfo.password(), roomInfo.seed_money());
  gameRule_->text = GetString(TuvoRoomType(roomInfo.room_type()));
  // Unlike at other tables, the room's name can always be tapped, and its lock icon is always hidden.
  roomNameCollider_->enabled = true;
  secretRoom_->object.SetActive(false);
}

void MBUIController::SetSeedMoney(int64_t money) { seedMoney_->text = MakeStringMoney(money); }

void MBUIController::ShowInviteButton(bool isShow) {
  inviteButton_->Enable(isShow);
  if (AppBuild::IsAllInOne()) inviteButton_->SetVisible(isShow);
}

void MBUIController::OnClickStart() {
  ShowStartButton(false);
  MBGameManager::Instance()->RequestStartGame();
}

}  // namespace plazio
