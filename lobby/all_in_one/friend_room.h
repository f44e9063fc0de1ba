// In the lobby of all games: how a room among friends shall be. OK enters their channel, and once the player is there,
// the lobby makes the room that was chosen here.
#pragma once
#include "lobby/room_form_popup.h"
#include "toolkit/config_records.h"

namespace plazio {

struct FriendRoom {
  GameType game;
  int64_t stake;
  int roomType, bettingRule;  // as servers count them; a switch of this game is in the type already
};

class AllinOneChannelSettingPanel : public RoomFormPopup {
 public:
  static inline PerRun<std::optional<FriendRoom>> chosen;  // by the last OK
  void SetInfo(const ChannelData& channel);                // that of friends; its stakes can be chosen
  int64_t GetStake() const;                                // 0: the channel has none

 private:
  void OnBtnStake();
  void ChangeStatke(int index);
  void OnBtnOK();
  ChannelData channel_;
  int currentStakeIndex_ = 0;
  Ref<Button> stake_;
  Ref<Sprite> comboBoxArrow_;
  Ref<Label> txtCurrentStatke_;
  FIELDS(AllinOneChannelSettingPanel, RoomFormPopup, OnBtnStake, OnBtnOK, stake_, comboBoxArrow_, txtCurrentStatke_)
};

}  // namespace plazio
