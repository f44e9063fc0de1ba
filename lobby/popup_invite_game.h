// The popup with another player's invitation to a table.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupInviteGame : public PopupBase {
 public:
  static void Open(const Common::PlayerInviteToC& invitation);  // replaces an open invitation
  void SetData(const Common::PlayerInviteToC& invitation);
  void OnBtnOK();                 // joins the room
  void OnBtnCancle() { Hide(); }  // the server is not informed

 private:
  Common::PlayerInviteToC invitation_;
  Ref<Label> message_, game_;
  Ref<Label> roomType_;  // also the betting rule, if the game has one
  Ref<Label> seedMoney_;
  Ref<Sprite> emblem_;
  FIELDS(PopupInviteGame, PopupBase, OnBtnOK, OnBtnCancle, message_, game_, roomType_, seedMoney_, emblem_)
};

}  // namespace plazio
