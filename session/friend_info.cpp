#include "session/friend_info.h"

#include "engine/content/texts.h"
#include "protocol/PlazioGameProto.pb.h"
#include "toolkit/random.h"

namespace plazio {

ProfilePhotoInfo FriendInfo::GetProfileInfo() const {
  if (!friendInfo_) return {RandomBetween(1, 2), ""};
  return {friendInfo_->sex, friendInfo_->photoUrl, friendInfo_->plazioId == MyInfo::Instance().PlazioID()};
}

FriendInfo MakeFriendInfo() {
  const MyInfo& me = MyInfo::Instance();
  GameFriendInfo own;
  own.plazioId = me.PlazioID();
  own.nickName = me.NIckname();
  own.photoUrl = me.GetProfileInfo().photoURL;
  own.sex = me.GetProfileInfo().avatarID;
  own.gold = me.GameMoney();
  own.vipType = std::to_string(me.GetCurrentVIP());
  FriendInfo info;
  info.SetGameFriendInfo(own);
  return info;
}

std::vector<Common::ChannelUserInfo> FriendStatusInfo::ConvertToChannelUserInfo(GameType gameType) const {
  constexpr const char *loggedOut = "0", *inRoom = "3";
  const std::string prefix = GetChannelIDPrefix(BaseGameOf(gameType));
  std::vector<Common::ChannelUserInfo> users;
  for (const FriendStatusInfoItem& one : friendList) {
    if (one.sessionState == loggedOut || one.sessionState == inRoom) continue;
    if (LowerCase(one.channelId).find(prefix) == std::string::npos) continue;
    Common::ChannelUserInfo& user = users.emplace_back();
    user.set_user_id(std::to_string(one.id));
    user.set_plazio_id(one.plazioId);
    user.set_nickname(one.nickName.raw);
    user.set_game_money(one.gold);
    user.set_level(static_cast<float>(one.level));
    user.set_sex(one.sex);
    user.set_photo_path(one.photoUrl);
  }
  return users;
}

}  // namespace plazio
