// The top of a table: the room's name, the stake, and the buttons for leaving, invitations and help.
#pragma once
#include "core/game_ids.h"
#include "table/table_notice.h"
#include "widgets/game_button.h"

namespace plazio {

// Shows only the top of the table. Seats, cards and effects have their own managers.
class TableUIManager : public Component {
 public:
  virtual void SetRoomType(RoomType roomType);        // shows the type, and hides the status
  virtual void SetGameResultEnd() {}                  // is called after the result was shown
  virtual void PlaySoundExitReserve(bool isReserve);  // false: the player no longer leaves after this hand
  virtual void SetSeedMoney(int64_t money);           // shows the stake
  virtual void OnBtnHelp();

  // Shows the room's name and stake. Enables the exit button, which KickOutUserAction disables.
  void SetRoomInfo(ChannelType channel, int roomNum, const std::string& password, int64_t seedMoney);
  // Shows at the exit button whether the player leaves at the end of the hand, and plays a sound. The next tap on the
  // button cancels that.
  void ShowExitButton(bool isReserve);
  void SetExitButtonVisible(bool isVisible) { leave_->object.SetActive(isVisible); }
  // The room's owner has removed the player, who leaves at the end of the hand and can't cancel that.
  void KickOutUserAction();
  void ShowStatus(const std::string& text);  // what the table waits for; empty: nothing
  virtual void ShowInviteButton(bool isShow);
  void OnActive() override;  // subscribes to the buttons, and clears the last room's name and stake

 protected:
  int channelNo_ = 0;                            // shown after the channel's name; 0: not shown
  Ref<Label> seedMoney_, gameRule_;              // the stake; the type of the room
  Ref<Button> roomNameCollider_;                 // a tap on the room's name shows the password
  Ref<Widget> secretRoom_;                       // marks a room that has a password
  OptionalRef<GameButton> inviteButton_, help_;  // null if the table has no invitations or no help
  std::string helpPopup_;                        // name of the popup that the help button opens

 private:
  void OnBtnLeaveRoom();     // during a hand, the player leaves at its end
  void OnBtnShowPassword();  // a second tap hides it
  void OnBtnInvite();
  Routine ShowPasswordBriefly();
  std::string roomNameString_, passWord_;  // the texts that roomName_ shows; passWord_ is empty if the room has none
  RunningRoutine passwordRoutine_;         // shows the password for a few seconds instead of the room's name
  Ref<Label> roomName_;                    // for a few seconds, it can show the password instead
  Ref<Button> leave_;                      // the exit button
  Ref<Widget> leavesLater_;                // marks the exit button if the player leaves after this hand
  OptionalRef<TableNotice> tableNotice_;
  FIELDS(TableUIManager, Component, seedMoney_, gameRule_, helpPopup_, roomName_, roomNameCollider_, leave_,
         leavesLater_, secretRoom_, tableNotice_, inviteButton_, help_)
};

}  // namespace plazio
