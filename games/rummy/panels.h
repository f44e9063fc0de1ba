// The top bar of the rummy table, and the cover that blocks its touches.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

class RummyMenuPanel : public TableUIManager {
 public:
  static Ref<RummyMenuPanel> Share() { return instance_; }
  void SetRoomInfo(const Kimbo::RummyRoomStateInfo& info);
  void SetSeedMoney(int64_t money) override;  // shows the stake
  void EnableInviteButton(bool isAllowed);    // does nothing while the button is hidden
  void OnCreated() override { instance_ = *this; }
  void PlaySoundExitReserve(bool) override {}  // RummyTableController plays it for every seat
  void OnFirstFrame() override;

 private:
  static inline Ref<RummyMenuPanel> instance_;
  FIELDS(RummyMenuPanel, TableUIManager)
};

// Blocks all touches on the table while the busy indicator shows or a popup is open.
class RummyIndicatorBlocker : public Component {
 public:
  void OnActive() override;

 private:
  void UpdateCover() { cover_->SetActive(count > 0 || isPanelShowing_); }
  int count = 0;                 // busy indicators that are showing
  bool isPanelShowing_ = false;  // a popup is open
  Ref<Object> cover_;
  FIELDS(RummyIndicatorBlocker, Component, cover_)
};

}  // namespace plazio
