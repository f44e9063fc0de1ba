// An invitation to another player's table.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupInviteGame : public PopupBase {
 public:
  static void Open(const Common::PlayerInviteToC& invitation);  // in place of one that still shows
  void SetData(const Common::PlayerInviteToC& invitation);
  void OnBtnOK();
  void OnBtnCancle();

  // ---- the one that he has accepted last: a build of all games enters its channel before it joins
  static inline PerRun<bool> IsJoiningFriendRoom;  // the player is on his way to that channel
  static void ResetState();                        // there is no such way any more
  static const std::string& GetRoomID() { return roomID_; }
  static const std::string& GetPassword() { return password_; }

 private:
  static inline PerRun<std::string> roomID_, password_;
  Common::PlayerInviteToC invitation_;
  Ref<Label> message_, game_, roomType_, seedMoney_;
  Ref<Sprite> emblem_;
  FIELDS(PopupInviteGame, PopupBase, OnBtnOK, OnBtnCancle, message_, game_, roomType_, seedMoney_, emblem_)
};

}  // namespace plazio
