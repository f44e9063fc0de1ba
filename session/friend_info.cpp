#include "session/friend_info.h"

#include "core/game_texts.h"
#include "engine/content/texts.h"
#include "protocol/PlazioGameProto.pb.h"
#include "toolkit/random.h"

namespace plazio {

ProfilePhotoInfo FriendInfo::GetProfileInfo() const {
  if (!friendInfo_) return {RandomBetween(1, 2), ""};  // the built-in picture of a man or a woman
  const bool isSignedInPlayer = friendInfo_->plazioId == MyInfo::Instance().PlazioID();
  return {friendInfo_->sex, friendInfo_->photoUrl, isSignedInPlayer};
}

FriendInfo MakeFriendInfo() {
  const MyInfo& me = MyInfo::Instance();
  GameFriendInfo ownInfo;
  ownInfo.plazioId = me.PlazioID();
  ownInfo.nickName = me.NIckname();
  ownInfo.photoUrl = me.GetProfileInfo().photoURL;
  ownInfo.sex = me.GetProfileInfo().avatarID;  // the built-in pictures are numbered by sex
  ownInfo.gold = me.GameMoney();
  ownInfo.vipType = std::to_string(me.GetCurrentVIP());
  FriendInfo info;
  info.SetGameFriendInfo(ownInfo);
  return info;
}

// Declared in session/web_api.h.
std::vector<Common::ChannelUserInfo> FriendStatusInfo::ConvertToChannelUserInfo(GameType gameType) const {
  const std::string prefix = GetChannelIDPrefix(BaseGameOf(gameType));
  std::vector<Common::ChannelUserInfo> users;
  for (const FriendStatusInfoItem& item : friendList) {
    if (item.sessionState == signedOutState || item.sessionState == inRoomState) continue;
    if (LowerCase(item.channelId).find(prefix) == std::string::npos) continue;
    Common::ChannelUserInfo& user = users.emplace_back();
    user.set_user_id(std::to_string(item.id));
    user.set_plazio_id(item.plazioId);
    user.set_nickname(item.nickName.raw);
    user.set_game_money(item.gold);
    user.set_level(static_cast<float>(item.level));
    user.set_sex(item.sex);
    user.set_photo_path(item.photoUrl);
  }
  return users;
}

}  // namespace plazio
