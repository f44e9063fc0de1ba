// The popup in which the player chooses the options of a new room for friends, in the all-in-one app. OK enters the
// channel for friends and creates the room there.
#pragma once
#include "lobby/room_options_popup.h"
#include "toolkit/config_records.h"

namespace plazio {

class AllinOneChannelSettingPanel : public RoomOptionsPopup {
 public:
  void SetInfo(const ChannelData& channel);  // selects the default options; `channel` is the one for friends
  int64_t GetStake() const;                  // returns 0 if the channel has no stakes

 private:
  void OnBtnStake();             // opens the list of stakes
  void ChangeStatke(int index);  // selects a stake
  void OnBtnOK();
  ChannelData channel_;
  int currentStakeIndex_ = 0;  // index in the channel's seedMoneyList
  Ref<Button> stake_;
  Ref<Sprite> comboBoxArrow_;
  Ref<Label> txtCurrentStatke_;
  FIELDS(AllinOneChannelSettingPanel, RoomOptionsPopup, OnBtnStake, OnBtnOK, stake_, comboBoxArrow_, txtCurrentStatke_)
};

}  // namespace plazio
