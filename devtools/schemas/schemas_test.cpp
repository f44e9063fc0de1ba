#include <gtest/gtest.h>

#include "devtools/schemas/BjProto.pb.h"
#include "devtools/schemas/SampleGame.pb.h"
#include "protocol/message.h"

namespace plazio {
namespace {

using namespace com::korvex::vn::casino::protocol;
using namespace SimpleClient::protocol;

// A program can contain these schemas and the game's own messages, although some names are in both.
TEST(DevSchemas, CoexistWithTheMessagesOfTheGame) {
  // Each schema still has all its messages.
  const auto countMessagesInFileOf = [](const google::protobuf::Descriptor* message) {
    return message->file()->message_type_count();
  };
  EXPECT_EQ(countMessagesInFileOf(Card::descriptor()), 4);
  EXPECT_EQ(countMessagesInFileOf(BJGameEndNoti::descriptor()), 20);
  EXPECT_EQ(countMessagesInFileOf(RoomChatMessageReceive::descriptor()), 5);
  EXPECT_EQ(WireName<GetUserInfoReq>(), "GetUserInfoReq") << "the name contains the schema's package";
}

// In a serialized message, the first byte of a field is its number * 8 + its wire type. The types are 0 for a whole
// number, 2 for data that begins with its length, and 5 for a float.
TEST(DevSchemas, KeepTheirBinaryFormat) {
  BJPlayerNextTurnNoti turn;
  turn.add_possibleactions(HIT);
  turn.add_possibleactions(STAND);
  EXPECT_EQ(turn.SerializeAsString(), "\x12\x02\x01\x06") << "a list of enum values was not written as one field";
  EXPECT_TRUE(Equals(Parse<BJPlayerNextTurnNoti>("\x10\x01\x10\x06"), turn))
      << "a list with one field for each value was not read";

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
  reply.mutable_user_info();  // adds an empty record
  EXPECT_EQ(reply.SerializeAsString(), std::string("\x0A\0", 2));
  EXPECT_TRUE(Parse<GetUserInfoRes>(reply.SerializeAsString()).has_user_info());
}

TEST(DevSchemas, DropUnknownFields) {
  const std::string unknownField = "\x08\x01", playerResults = "\x22\x02\x10\x05";
  EXPECT_EQ(Parse<GetUserInfoReq>(unknownField).SerializeAsString(), "");
  EXPECT_EQ(Parse<BJOpenCardResultNoti>(unknownField + playerResults).SerializeAsString(), playerResults);
}

}  // namespace
}  // namespace plazio
