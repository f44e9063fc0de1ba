#include "table/table_ui_manager.h"

#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "table/popup_room_invite.h"
#include "table/room_network_manager.h"

namespace plazio {

COMPONENT(TableUIManager)

void TableUIManager::OnActive() {
  ListenUntilInactive(leave_->clicked, &TableUIManager::OnBtnLeaveRoom);
  ListenUntilInactive(roomNameCollider_->clicked, &TableUIManager::OnBtnShowPassword);
  if (inviteButton_) ListenUntilInactive(inviteButton_->clicked, &TableUIManager::OnBtnInvite);
  if (help_) ListenUntilInactive(help_->clicked, &TableUIManager::OnBtnHelp);
  roomName_->text.clear();
  roomNameCollider_->enabled = false;
  secretRoom_->object.SetActive(false);
  ShowInviteButton(false);
  SetSeedMoney(0);
}

// ---- the room -----------------------------------------------------------------------------------
void TableUIManager::SetRoomType(RoomType roomType) {
  StopRoutines();  // such as ShowPasswordBriefly
  if (tableNotice_) tableNotice_->Hide(/*isAnimation=*/false);
  if (gameRule_) gameRule_->text = GetString(roomType);
}

void TableUIManager::SetSeedMoney(int64_t money) { seedMoney_->text = ToCommaString(money); }

void TableUIManager::SetRoomInfo(ChannelType channel, int roomNum, const std::string& password, int64_t seedMoney) {
  const std::string channelName = GetString(channel) + (channelNo_ ? "-" + std::to_string(channelNo_) : "");
  roomNameString_ = channelName + " · " + Translate("@Xito_RoomNum") + std::to_string(roomNum);
  roomName_->text = roomNameString_;
  passWord_ = password;
  roomNameCollider_->enabled = !password.empty();
  secretRoom_->object.SetActive(!password.empty());
  leavesLater_->object.SetActive(false);
  leave_->enabled = true;
  SetSeedMoney(seedMoney);
}

void TableUIManager::OnBtnShowPassword() {
  if (passwordRoutine_.IsOver()) {
    passwordRoutine_ = Start(ShowPasswordBriefly());
  } else {
    passwordRoutine_.Stop();
    roomName_->text = roomNameString_;
  }
}

// Shows one character after the other, so that players can easily tell the password to their friends.
Routine TableUIManager::ShowPasswordBriefly() {
  std::string shown;
  roomName_->text.clear();
  for (std::string_view character : SplitCharacters(passWord_)) {
    co_await 0.05s;
    shown += character;
    roomName_->text = PlayerText(shown).EscapedForMarkup();
  }
  co_await 3s;
  roomName_->text = roomNameString_;
}

void TableUIManager::OnBtnHelp() { PopupUtil::ShowPopup(helpPopup_); }

// ---- leaving ------------------------------------------------------------------------------------
void TableUIManager::OnBtnLeaveRoom() { RoomNetworkManager::SendExitRoom(/*isPause=*/false); }

void TableUIManager::ShowExitButton(bool isReserve) {
  leavesLater_->object.SetActive(isReserve);
  PlaySoundExitReserve(isReserve);
}

void TableUIManager::KickOutUserAction() {
  leavesLater_->object.SetActive(true);
  leave_->enabled = false;
}

void TableUIManager::ShowStatus(const std::string& text) {
  if (tableNotice_) tableNotice_->ShowStatus(text);
}

void TableUIManager::PlaySoundExitReserve(bool isReserve) {
  SoundManager::PlaySound(isReserve ? "e_OutVol" : "e_OutCan");
}

void TableUIManager::ShowInviteButton(bool isShow) {
  if (inviteButton_) inviteButton_->SetState(isShow ? GameButton::State::Normal : GameButton::State::Hide);
}

void TableUIManager::OnBtnInvite() { Start(PopupRoomInvite::Open()); }

}  // namespace plazio
