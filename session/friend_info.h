// A player's profile and location in one object. So far, it is only used for the local player, because screens read
// the data of friends directly from GameFriendInfo.
#pragma once
#include "core/my_info.h"
#include "session/web_api.h"

namespace plazio {

class FriendInfo {  // unknown texts are empty, except for the nickname
 public:
  void SetGameFriendInfo(const GameFriendInfo& info) { friendInfo_ = info; }  // the profile
  const std::optional<GameFriendInfo>& GetGameFriendInfo() const { return friendInfo_; }

  // ---- not used by the app
  void SetLCSInfo(const UserLCSInfo& info) { lcsInfo_ = info; }  // the player's location
  std::string PlazioID() const { return TextOrEmpty(&GameFriendInfo::plazioId); }
  PlayerText Nickname() const { return friendInfo_ ? friendInfo_->nickName : PlayerText("nickname"); }
  std::string PhotoURL() const { return TextOrEmpty(&GameFriendInfo::photoUrl); }
  int Sex() const { return friendInfo_ ? friendInfo_->sex : 1; }         // 1: man or unknown, 2: woman
  int64_t Gold() const { return friendInfo_ ? friendInfo_->gold : -1; }  // -1 if unknown
  // Date of the local player's last daily gift to this friend, or an empty string.
  std::string LastGiftDate() const { return TextOrEmpty(&GameFriendInfo::lastGiftDate); }
  // In Vietnam's time, such as "2025-01-01 10:00:00".
  std::string LastLoginDate() const { return TextOrEmpty(&GameFriendInfo::lastLoginDate); }
  std::string VipType() const { return TextOrEmpty(&GameFriendInfo::vipType); }  // the VIP level, as a number
  std::string ChannelID() const { return lcsInfo_ ? lcsInfo_->channelId : ""; }  // the friend's lobby or channel
  // such as inRoomState, see core/game_texts.h
  std::string SessionState() const { return lcsInfo_ ? lcsInfo_->sessionState : ""; }
  // the location, as "game:type:channel:room" or only the first parts of that
  std::string SessionData() const { return lcsInfo_ ? lcsInfo_->sessionData : ""; }
  ProfilePhotoInfo GetProfileInfo() const;  // a random built-in picture if the friend is unknown

 private:
  std::string TextOrEmpty(std::string GameFriendInfo::*field) const { return friendInfo_ ? (*friendInfo_).*field : ""; }
  std::optional<GameFriendInfo> friendInfo_;  // the profile; empty if unknown
  std::optional<UserLCSInfo> lcsInfo_;        // the location
};

FriendInfo MakeFriendInfo();  // returns the local player's data, for lists that also contain friends

struct MyInfoController {  // unused; MyInfo has the same methods
  static std::string UserID() { return MyInfo::Instance().UserID(); }
  static std::string PlazioID() { return MyInfo::Instance().PlazioID(); }
};

}  // namespace plazio
