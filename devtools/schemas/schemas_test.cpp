#include <gtest/gtest.h>

#include "devtools/schemas/BjProto.pb.h"
#include "devtools/schemas/SampleGame.pb.h"
#include "protocol/message.h"

namespace plazio {
namespace {

using namespace com::korvex::vn::casino::protocol;
using namespace SimpleClient::protocol;

TEST(DevSchemas, CoexistWithTheMessagesOfTheGame) {
  EXPECT_EQ(Card::descriptor()->file()->message_type_count(), 4);
  EXPECT_EQ(BJGameEndNoti::descriptor()->index(), 19);
  EXPECT_EQ(RoomChatMessageReceive::descriptor()->index(), 4);
  EXPECT_EQ(WireName<GetUserInfoReq>(), "GetUserInfoReq");
}

TEST(DevSchemas, KeepTheirBinaryFormat) {
  BJPlayerNextTurnNoti turn;
  turn.add_possibleactions(HIT);
  turn.add_possibleactions(STAND);
  EXPECT_EQ(turn.SerializeAsString(), "\x12\x02\x01\x06");
  EXPECT_TRUE(Equals(Parse<BJPlayerNextTurnNoti>("\x10\x01\x10\x06"), turn));

  Card closed;
  closed.set_isfacedown(true);
  EXPECT_EQ(closed.SerializeAsString(), "\x18\x01");

  BJPlayerInfo player;
  player.set_remainingturntime(1);
  EXPECT_EQ(player.SerializeAsString(), std::string("\x15\0\0\x80\x3F", 5));

  SampleUserInfo user;
  user.set_level(5);
  EXPECT_EQ(user.SerializeAsString(), "\x28\x05");

  GetUserInfoRes reply;
  reply.mutable_user_info();
  EXPECT_EQ(reply.SerializeAsString(), std::string("\x0A\0", 2));
  EXPECT_TRUE(Parse<GetUserInfoRes>(reply.SerializeAsString()).has_user_info());
}

TEST(DevSchemas, DropUnknownFields) {
  EXPECT_EQ(Parse<GetUserInfoReq>("\x28\x05").SerializeAsString(), "");
  EXPECT_EQ(Parse<BJOpenCardResultNoti>("\x08\x01\x22\x02\x10\x05").SerializeAsString(), "\x22\x02\x10\x05");
}

}  // namespace
}  // namespace plazio
