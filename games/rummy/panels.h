// The top of the rummy table.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/table_ui_manager.h"

namespace plazio {

class RummyMenuPanel : public TableUIManager {
 public:
  static Ref<RummyMenuPanel> Share() { return instance_; }
  void SetRoomInfo(const Kimbo::RummyRoomStateInfo& info);
  void SetSeedMoney(int64_t money) override;
  void EnableInviteButton(bool isAllowed);  // of a button that shows
  void OnCreated() override { instance_ = *this; }
  void PlaySoundExitReserve(bool) override {}  // the table plays it for every seat
  void OnFirstFrame() override;

 private:
  static inline Ref<RummyMenuPanel> instance_;
  FIELDS(RummyMenuPanel, TableUIManager)
};

// Takes every touch of the table while something is waited for, or a popup stands above it.
class RummyIndicatorBlocker : public Component {
 public:
  void OnActive() override;

 private:
  void UpdateCover() { cover_->SetActive(count > 0 || isPanelShowing_); }
  int count = 0;  // of what is waited for
  bool isPanelShowing_ = false;
  Ref<Object> cover_;
  FIELDS(RummyIndicatorBlocker, Component, cover_)
};

}  // namespace plazio
