// Asks for the password of a locked room.
#pragma once
#include "lobby/room_info.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupJoinRoomPassword : public PopupBase {
 public:
  void SetPopupInfo(const RoomItemInfo& room) { roomID_ = room.roomID; }
  void OnFirstFrame() override { input_->Focus(); }

 private:
  void OnBtnOK();  // joins the room, or shows an alert if the password is empty
  std::string roomID_;
  Ref<TextInput> input_;
  FIELDS(PopupJoinRoomPassword, PopupBase, OnBtnOK, input_)
};

}  // namespace plazio
