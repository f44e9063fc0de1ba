// The top of a table: the room's name, the stake, and the buttons for leaving, invitations and help. Seats, cards and
// effects have their own managers.
#pragma once
#include "core/game_ids.h"
#include "table/table_notice.h"
#include "widgets/game_button.h"

namespace plazio {

class TableUIManager : public Component {
 public:
  virtual void SetRoomType(RoomType roomType);        // also hides the status
  virtual void SetGameResultEnd() {}                  // called after the result was shown
  virtual void PlaySoundExitReserve(bool isReserve);  // called by ShowExitButton
  virtual void SetSeedMoney(int64_t money);           // shows the stake
  virtual void OnBtnHelp();

  // Shows the room's name and stake. Enables the exit button, which KickOutUserAction disables.
  void SetRoomInfo(ChannelType channel, int roomNum, const std::string& password, int64_t seedMoney);
  // Marks the exit button if the local player leaves after this hand, and plays a sound. A tap on the marked button
  // cancels the exit.
  void ShowExitButton(bool isReserve);
  void SetExitButtonVisible(bool isVisible) { leave_->object.SetActive(isVisible); }
  // Marks and disables the exit button. The room's owner removed the local player, who leaves after this hand.
  void KickOutUserAction();
  void ShowStatus(const std::string& text);  // says what the table waits for; an empty string hides the text
  virtual void ShowInviteButton(bool isShow);
  void OnActive() override;

 protected:
  int channelNo_ = 0;  // shown after the channel's name, unless it is 0
  Ref<Label> seedMoney_;
  Ref<Label> gameRule_;                          // the room's type
  Ref<Button> roomNameCollider_;                 // a tap on the room's name shows the password
  Ref<Widget> secretRoom_;                       // marks a room that has a password
  OptionalRef<GameButton> inviteButton_, help_;  // null if the table has no invitations or no help
  std::string helpPopup_;                        // name of the popup that the help button opens

 private:
  void OnBtnLeaveRoom();
  void OnBtnShowPassword();  // a second tap hides the password
  void OnBtnInvite();
  Routine ShowPasswordBriefly();
  std::string roomNameString_;
  std::string passWord_;  // empty if the room has none
  RunningRoutine passwordRoutine_;
  Ref<Label> roomName_;      // can show the password for a few seconds
  Ref<Button> leave_;        // the exit button
  Ref<Widget> leavesLater_;  // marks the exit button if the local player leaves after this hand
  OptionalRef<TableNotice> tableNotice_;
  FIELDS(TableUIManager, Component, seedMoney_, gameRule_, helpPopup_, roomName_, roomNameCollider_, leave_,
         leavesLater_, secretRoom_, tableNotice_, inviteButton_, help_)
};

}  // namespace plazio
