#include "protocol/message.h"

#include <gtest/gtest.h>

#include "protocol/base.pb.h"

namespace plazio {

TEST(Message, ParsesWholeMessagesAndForgetsWhatItDoesNotKnow) {
  Base::Header header;
  header.set_msg_name("Ping");
  std::string bytes = header.SerializeAsString();
  EXPECT_TRUE(Equals(Parse<Base::Header>(bytes + "\xa0\x06\x01"), header));  // field 100
  EXPECT_EQ(Parse<Base::Header>(bytes + "\xa0\x06\x01").SerializeAsString(), bytes);
  EXPECT_THROW(Parse<Base::Header>(bytes.substr(0, 3)), ParseError);
  EXPECT_EQ(WireName<Base::Header>(), "Header");
}

}  // namespace plazio
