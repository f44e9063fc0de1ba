// What stands round the Mau binh table: the room's plate and the buttons at the edges.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/names.h"
#include "table/table_notice.h"
#include "widgets/game_button.h"

namespace plazio {

class MBUIController : public Component {
 public:
  void UpdateRoomInfo(const Common::MBRoomInfo& roomInfo);
  void SetAbleToInvite(bool isAble);
  void SetStateExit(bool isReserve) { leavesLater_->object.SetActive(isReserve); }  // he leaves after this game
  void ShowStatus(const std::string& text) { tableNotice_->Show(text); }
  void ShowStart(bool isShown) { startGameBtn_->object.SetActive(isShown); }

 private:
  void OnClickStart();
  void OnClickExit();
  void OnClickInvite();
  void OnBtnHelp();
  void OnBtnShowPassword();
  void ShowRoomNumber();

  Common::MBRoomInfo roomInfo_;
  Running CoPlayPassWord_;
  Ref<Label> channelText_, roomText_, gameTypeText_, betMoneyText_;
  Ref<Button> startGameBtn_;
  Ref<GameButton> inviteBtn_;
  Ref<Widget> leavesLater_;
  Ref<TableNotice> tableNotice_;
  FIELDS(MBUIController, Component, OnClickStart, OnClickExit, OnClickInvite, OnBtnHelp, OnBtnShowPassword,
         channelText_, roomText_, gameTypeText_, betMoneyText_, startGameBtn_, inviteBtn_, leavesLater_, tableNotice_)
};

}  // namespace plazio
