// In the lobby of all games: how a room among friends shall be. OK enters their channel, and makes it there.
#pragma once
#include "lobby/room_options_popup.h"
#include "toolkit/config_records.h"

namespace plazio {

class AllinOneChannelSettingPanel : public RoomOptionsPopup {
 public:
  void SetInfo(const ChannelData& channel);  // that of friends; its stakes can be chosen
  int64_t GetStake() const;                  // 0: the channel has none

 private:
  void OnBtnStake();
  void ChangeStatke(int index);
  void OnBtnOK();
  ChannelData channel_;
  int currentStakeIndex_ = 0;
  Ref<Button> stake_;
  Ref<Sprite> comboBoxArrow_;
  Ref<Label> txtCurrentStatke_;
  FIELDS(AllinOneChannelSettingPanel, RoomOptionsPopup, OnBtnStake, OnBtnOK, stake_, comboBoxArrow_, txtCurrentStatke_)
};

}  // namespace plazio
