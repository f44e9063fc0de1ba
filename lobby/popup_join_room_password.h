// Asks for the password of a locked room.
#pragma once
#include "core/popup_button.h"
#include "lobby/room_info.h"
#include "toolkit/escape_signal.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupJoinRoomPassword : public PopupBase, public IEscapeSignalReceiver {
 public:
  void SetPopupInfo(const RoomItemInfo& room) { roomID_ = room.roomID; }
  void OnReceiveEscape() override { Hide(); }
  void OnActive() override;

 private:
  void OnBtnOK();
  std::string roomID_;
  Ref<TextInput> input_;
  Ref<PopupButton> btnOK_, btnCancle_;
  FIELDS(PopupJoinRoomPassword, PopupBase, input_, btnOK_, btnCancle_)
};

}  // namespace plazio
