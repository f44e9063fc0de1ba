// Asks for the password of a locked room.
#pragma once
#include "lobby/room_info.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupJoinRoomPassword : public PopupBase {
 public:
  void SetPopupInfo(const RoomItemInfo& room) { roomID_ = room.roomID; }  // the room to join
  void OnFirstFrame() override { input_->Focus(); }                       // the player can type at once

 private:
  void OnBtnOK();  // closes the popup, and joins the room; without a password, only shows an alert
  std::string roomID_;
  Ref<TextInput> input_;  // the password
  FIELDS(PopupJoinRoomPassword, PopupBase, OnBtnOK, input_)
};

}  // namespace plazio
