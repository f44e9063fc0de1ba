// The top bar of the Mau binh table, and the button that starts a hand.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

class MBUIController : public TableUIManager {
 public:
  void UpdateRoomInfo(const Common::MBRoomInfo& roomInfo);
  void ShowStartButton(bool isShown) { startGameBtn_->object.SetActive(isShown); }
  void SetSeedMoney(int64_t money) override;
  // Enables or disables the button. The all-in-one app also shows or hides it.
  void ShowInviteButton(bool isShow) override;
  void PlaySoundExitReserve(bool) override {}  // the seat plays this sound

 private:
  void OnClickStart();
  Ref<Button> startGameBtn_;
  FIELDS(MBUIController, TableUIManager, OnClickStart, startGameBtn_)
};

}  // namespace plazio
