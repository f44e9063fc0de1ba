// What screens show of a friend. Unknown data has default values.
#pragma once
#include "core/my_info.h"
#include "session/web_api.h"

namespace plazio {

class FriendInfo {
 public:
  void SetGameFriendInfo(const GameFriendInfo& info) { friendInfo_ = info; }
  const std::optional<GameFriendInfo>& GetGameFriendInfo() const { return friendInfo_; }
  void SetLCSInfo(const UserLCSInfo& info) { lcsInfo_ = info; }  // the friend's location

  std::string PlazioID() const { return Of(&GameFriendInfo::plazioId); }
  PlayerText Nickname() const { return friendInfo_ ? friendInfo_->nickName : PlayerText("nickname"); }
  std::string PhotoURL() const { return Of(&GameFriendInfo::photoUrl); }
  int Sex() const { return friendInfo_ ? friendInfo_->sex : 1; }
  int64_t Gold() const { return friendInfo_ ? friendInfo_->gold : -1; }
  std::string LastGiftDate() const { return Of(&GameFriendInfo::lastGiftDate); }
  std::string LastLoginDate() const { return Of(&GameFriendInfo::lastLoginDate); }
  std::string VipType() const { return Of(&GameFriendInfo::vipType); }
  std::string ChannelID() const { return lcsInfo_ ? lcsInfo_->channelId : ""; }
  // The values of these two are explained at GameFriendInfo.
  std::string SessionState() const { return lcsInfo_ ? lcsInfo_->sessionState : ""; }
  std::string SessionData() const { return lcsInfo_ ? lcsInfo_->sessionData : ""; }
  ProfilePhotoInfo GetProfileInfo() const;  // a random standard picture if the friend is unknown

 private:
  std::string Of(std::string GameFriendInfo::*field) const { return friendInfo_ ? (*friendInfo_).*field : ""; }
  std::optional<GameFriendInfo> friendInfo_;
  std::optional<UserLCSInfo> lcsInfo_;
};

FriendInfo MakeFriendInfo();  // returns the signed-in player's own data, for lists that also contain friends

struct MyInfoController {  // not used yet; MyInfo has the same methods
  static std::string UserID() { return MyInfo::Instance().UserID(); }
  static std::string PlazioID() { return MyInfo::Instance().PlazioID(); }
};

}  // namespace plazio
