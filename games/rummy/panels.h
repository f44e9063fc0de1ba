// The top bar of the rummy table, and the cover that blocks its touches.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

// The top bar of the table: the room's name, the stake, and the buttons for leaving, invitations and help.
class RummyMenuPanel : public TableUIManager {
 public:
  static Ref<RummyMenuPanel> Share() { return instance_; }  // null: no table is open
  void SetRoomInfo(const Kimbo::RummyRoomStateInfo& info);  // also shows or hides the invite button
  void SetSeedMoney(int64_t money) override;                // shows the stake
  void EnableInviteButton(bool isAllowed);                  // does nothing while the button is hidden
  void OnCreated() override { instance_ = *this; }
  void PlaySoundExitReserve(bool) override {}  // does nothing: RummyTableController plays the sound for every seat
  void OnFirstFrame() override;                // opens the help, unless the player has turned that off

 private:
  static inline Ref<RummyMenuPanel> instance_;
  FIELDS(RummyMenuPanel, TableUIManager)
};

// Blocks all touches on the table while the busy indicator shows or a popup is open.
class RummyIndicatorBlocker : public Component {
 public:
  void OnActive() override;  // subscribes to the busy indicator and to popups

 private:
  void UpdateCover() { cover_->SetActive(count > 0 || isPanelShowing_); }
  int count = 0;                 // busy indicators that are showing; Indicator::BlockUI counts, too
  bool isPanelShowing_ = false;  // a popup is open
  Ref<Object> cover_;
  FIELDS(RummyIndicatorBlocker, Component, cover_)
};

}  // namespace plazio
