#include "lobby/popup_join_room_password.h"

#include "core/localizing.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(PopupJoinRoomPassword)

void PopupJoinRoomPassword::OnBtnOK() {
  const std::string password = input_->value;
  Hide();
  if (password.empty()) {
    PopupUtil::ShowAlert(Translate("@PopupJoinRoomPassword_FailPassword"));
  } else {
    LobbySceneManager::Instance()->ReqJoinRoom(roomID_, password);
  }
}

}  // namespace plazio
