// The popup in which the player chooses the options of a new room or of quick play. core/room_options.h says which
// options the current game has.
#pragma once
#include "lobby/room_list.h"
#include "lobby/room_options_popup.h"

namespace plazio {

class PopupCreateRoom : public RoomOptionsPopup {
 public:
  void SetPopupInfo(const ChannelStakes& channel);  // shows the options of a new room
  void ShowQuickPlayOptions(const ChannelStakes& channel);

 private:
  // Shows all options of the channel and the game, with the given ones selected.
  void ShowOptions(const ChannelStakes& channel, int stakeIndex, int roomType, int bettingRule);
  void UpdateHint();               // shows the hint about the channel and the room type, which only some games have
  void ChangeGameType(int index);  // called when the player selects a room type
  void OnBtnMaxUser();             // opens the list of possible numbers of seats
  void ChangeMaxUser(int index);   // selects seatChoices[index] as the number of seats
  void OnBtnOK();                  // creates the room, or stores the options of quick play

  bool isCreateRoom_ = true;  // false for quick play
  ChannelStakes channel_;
  int maxUserIndex_ = 0;  // index in RoomOptions::seatChoices
  Ref<Sprite> comboBoxArrow_;
  Ref<Object> seatRow_;  // the number of seats and the password; hidden for quick play, and if the number is fixed
  Ref<RidioButtonController> seedMoneyButtons_;  // one button for each stake
  Ref<Label> title_, tipText_;
  Ref<Label> maxUserText_;  // the selected number of seats
  Ref<Button> maxUser_;
  Ref<TextInput> input_;  // the new room's password
  Ref<PopupButton> btnOK_;
  FIELDS(PopupCreateRoom, RoomOptionsPopup, OnBtnOK, OnBtnMaxUser, comboBoxArrow_, seatRow_, seedMoneyButtons_, title_,
         maxUserText_, tipText_, maxUser_, input_, btnOK_)
};

}  // namespace plazio
