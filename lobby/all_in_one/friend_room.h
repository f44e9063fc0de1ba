// The popup for the options of a room for friends in the app for all games. OK enters the channel for friends and
// creates the room there.
#pragma once
#include "lobby/room_options_popup.h"
#include "toolkit/config_records.h"

namespace plazio {

// The popup in which the player sets up a new room for friends.
class AllinOneChannelSettingPanel : public RoomOptionsPopup {
 public:
  void SetInfo(const ChannelData& channel);  // selects the default options. channel: the one for friends
  int64_t GetStake() const;                  // the selected stake; 0: the channel has no stakes

 private:
  void OnBtnStake();             // opens the list of stakes
  void ChangeStatke(int index);  // selects another stake
  void OnBtnOK();                // enters the channel for friends and creates the room there
  ChannelData channel_;          // the channel for friends
  int currentStakeIndex_ = 0;    // in the channel's seedMoneyList
  Ref<Button> stake_;            // opens the list of stakes
  Ref<Sprite> comboBoxArrow_;
  Ref<Label> txtCurrentStatke_;  // the selected stake
  FIELDS(AllinOneChannelSettingPanel, RoomOptionsPopup, OnBtnStake, OnBtnOK, stake_, comboBoxArrow_, txtCurrentStatke_)
};

}  // namespace plazio
