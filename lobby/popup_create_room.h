// The popup in which the player chooses the options of a new room or of quick play. core/room_options.h says which
// options the present game has.
#pragma once
#include "lobby/room_list.h"
#include "lobby/room_options_popup.h"

namespace plazio {

class PopupCreateRoom : public RoomOptionsPopup {  // also for the options of quick play
 public:
  void SetPopupInfo(const ChannelStakes& channel);      // for a new room
  void SetQuickPlayInfo(const ChannelStakes& channel);  // for quick play

 private:
  // Shows all options that the channel and the game have, and selects the given ones.
  void Fill(const ChannelStakes& channel, int stakeIndex, int roomType, int bettingRule);
  void UpdateHint();               // about the channel and the room type; only some games have a hint
  void ChangeGameType(int index);  // called after the player has chosen another room type
  void OnBtnMaxUser();             // opens the list of possible numbers of seats
  void ChangeMaxUser(int index);   // selects the number of seats; index: in RoomOptions::seatChoices
  void OnBtnOK();                  // creates the room, or stores the options of quick play

  bool isCreateRoom_ = true;  // false: the popup has the options of quick play
  ChannelStakes channel_;
  int maxUserIndex_ = 0;  // in RoomOptions::seatChoices
  Ref<Sprite> comboBoxArrow_;
  Ref<Object> seatRow_;                          // the choice of the number of seats; hidden if there is none
  Ref<RidioButtonController> seedMoneyButtons_;  // one button for each stake
  Ref<Label> title_, maxUserText_, tipText_;     // maxUserText_: the selected number of seats
  Ref<Button> maxUser_;                          // opens the list of possible numbers of seats
  Ref<TextInput> input_;                         // the new room's password
  Ref<PopupButton> btnOK_;
  FIELDS(PopupCreateRoom, RoomOptionsPopup, OnBtnOK, OnBtnMaxUser, comboBoxArrow_, seatRow_, seedMoneyButtons_, title_,
         maxUserText_, tipText_, maxUser_, input_, btnOK_)
};

}  // namespace plazio
