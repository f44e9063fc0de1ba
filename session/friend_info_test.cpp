#include "session/friend_info.h"

#include <gtest/gtest.h>

#include "protocol/PlazioGameProto.pb.h"

namespace plazio {
namespace {

TEST(FriendStatusInfo, OnlyFriendsInALobbyOrChannelCanBeInvited) {
  auto invitableFriends = [](GameType game) {
    FriendStatusInfo friends;
    auto add = [&](const char* name, const char* state, const char* channel) {
      auto& item = friends.friendList.emplace_back();
      item.nickName = PlayerText(name);
      item.sessionState = state;
      item.channelId = channel;
    };
    // The first four names say what the state's number means.
    add("logged out", "0", "TIENLEN:FREE-1");
    add("lobby", "1", "tienlen:LOBBY");
    add("channel", "2", "TIENLEN_1_1:FREE-1");
    add("table", "3", "TIENLEN:FREE-1");
    add("other game", "2", "XITO:FREE-1");
    add("unknown", "1", "");
    std::string names;
    for (const auto& user : friends.ConvertToChannelUserInfo(game)) names += user.nickname() + ' ';
    return names;
  };
  EXPECT_EQ(invitableFriends(GameType::Tienlen), "lobby channel ");
  EXPECT_EQ(invitableFriends(GameType::TienlenVS), "lobby channel ") << "the channels of Tienlen were not accepted";
  EXPECT_EQ(invitableFriends(GameType::Xito), "other game ");
}

}  // namespace
}  // namespace plazio
