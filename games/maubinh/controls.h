// The top bar of the Mau binh table, and the button that starts a game.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

class MBUIController : public TableUIManager {
 public:
  // Shows the name of the room, its stake and its rules in the top bar.
  void UpdateRoomInfo(const Common::MBRoomInfo& roomInfo);
  void ShowStartButton(bool isShown) { startGameBtn_->object.SetActive(isShown); }
  void SetSeedMoney(int64_t money) override;  // shows the stake
  // If not shown, the button is disabled. The build for several games also hides it.
  void ShowInviteButton(bool isShow) override;
  void PlaySoundExitReserve(bool) override {}  // does nothing, because the seat plays the sound

 private:
  void OnClickStart();  // hides the button, and asks the server to start the game
  Ref<Button> startGameBtn_;
  FIELDS(MBUIController, TableUIManager, OnClickStart, startGameBtn_)
};

}  // namespace plazio
