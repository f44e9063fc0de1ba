#include "session/friend_info.h"

#include <gtest/gtest.h>

#include "protocol/PlazioGameProto.pb.h"

namespace plazio {
namespace {

TEST(FriendStatusInfo, OnlyFriendsInALobbyOrChannelCanBeInvited) {
  auto names = [](GameType game) {
    FriendStatusInfo friends;
    auto add = [&](const char* name, const char* state, const char* channel) {
      auto& one = friends.friendList.emplace_back();
      one.nickName = PlayerText(name);
      one.sessionState = state;
      one.channelId = channel;
    };
    add("asleep", "0", "TIENLEN:FREE-1");
    add("lobby", "1", "tienlen:LOBBY");
    add("channel", "2", "TIENLEN_1_1:FREE-1");
    add("table", "3", "TIENLEN:FREE-1");
    add("elsewhere", "2", "XITO:FREE-1");
    add("nowhere", "1", "");
    std::string found;
    for (const auto& user : friends.ConvertToChannelUserInfo(game)) found += user.nickname() + ' ';
    return found;
  };
  EXPECT_EQ(names(GameType::Tienlen), "lobby channel ");
  EXPECT_EQ(names(GameType::TienlenVS), "lobby channel ");
  EXPECT_EQ(names(GameType::Xito), "elsewhere ");
}

}  // namespace
}  // namespace plazio
