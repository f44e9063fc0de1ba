// The top bar of the rummy table, and a cover that blocks touches on the table.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

class RummyMenuPanel : public TableUIManager {
 public:
  static Ref<RummyMenuPanel> Share() { return instance_; }  // null if no table is open
  void SetRoomInfo(const Kimbo::RummyRoomStateInfo& info);  // also shows or hides the invite button
  void SetSeedMoney(int64_t money) override;
  void EnableInviteButton(bool isAllowed);  // has no effect while the button is hidden
  void OnCreated() override { instance_ = *this; }
  void PlaySoundExitReserve(bool) override {}  // RummyTableController plays the sound for every seat
  void OnFirstFrame() override;                // opens the help unless the local player turned that off

 private:
  static inline Ref<RummyMenuPanel> instance_;
  FIELDS(RummyMenuPanel, TableUIManager)
};

// Blocks all touches on the table while the busy indicator is visible or a popup is open.
class RummyIndicatorBlocker : public Component {
 public:
  void OnActive() override;

 private:
  void UpdateTouchBlocker() { cover_->SetActive(count > 0 || isPanelShowing_); }
  int count = 0;                 // calls of onIndicatorShowed without a later onIndicatorHided
  bool isPanelShowing_ = false;  // a popup is open
  Ref<Object> cover_;
  FIELDS(RummyIndicatorBlocker, Component, cover_)
};

}  // namespace plazio
