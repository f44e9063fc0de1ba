// What the player wants of a room: of a new one, or of the one that quick play shall find. It offers what
// lobby/room_form.h says about the present game.
#pragma once
#include "lobby/room_form.h"
#include "lobby/room_list.h"
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

class PopupCreateRoom : public PopupBase {
 public:
  void SetPopupInfo(const ChannelStakes& channel);
  void SetQuickPlayInfo(const ChannelStakes& channel);

 private:
  void Fill(const ChannelStakes& channel, int stake, int roomType, int bettingRule);
  void MakeRoom();
  void ShowHint();
  void ChangeGameType(int index);
  void OnBtnMaxUser();
  void ChangeMaxUser(int index);
  void HideComboBox() { comboBoxArrow_->upsideDown = false; }
  void OnBtnOK();
  int SelectedRoomType() const;

  bool isCreateRoom_ = true;
  ChannelStakes channel_;
  RoomForm form_;
  int maxUserIndex_ = 0;
  Ref<Sprite> back_, comboBoxArrow_;
  Ref<Object> head_, foot_, gameTypeRow_, bettingTypeRow_, seatRow_;
  Ref<Rows> rows_;
  Ref<RidioButtonController> seedMoneyButtons_, gameTypeButtons_, bettingTypeButtons_;
  Ref<Toggle> option_;
  Ref<Label> title_, optionText_, maxUserText_, tipText_;
  Ref<Button> maxUser_;
  Ref<TextInput> input_;
  Ref<PopupButton> btnOK_;
  FIELDS(PopupCreateRoom, PopupBase, OnBtnOK, OnBtnMaxUser, back_, comboBoxArrow_, head_, foot_, gameTypeRow_,
         bettingTypeRow_, seatRow_, rows_, seedMoneyButtons_, gameTypeButtons_, bettingTypeButtons_, option_, title_,
         optionText_, maxUserText_, tipText_, maxUser_, input_, btnOK_)
};

}  // namespace plazio
