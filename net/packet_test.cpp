#include "net/packet.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <ctime>

#include "net/testing.h"

namespace plazio {

using testing::ElementsAre;
using testing::Field;

TEST(Packet, HasTheNameAndContentOfItsMessage) {
  Base::LoginReq login;
  login.set_id("42");
  const int timeoutSeconds = 12;
  const Packet packet(login, timeoutSeconds);
  EXPECT_EQ(packet.command, "LoginReq");
  EXPECT_EQ(Parse<Base::LoginReq>(packet.buf).id(), "42");
  EXPECT_EQ(packet.reqTimeout, timeoutSeconds);
  EXPECT_EQ(Packet(Base::Ping()).buf, "");
}

TEST(Packet, DecompressesOnlyToTheStatedSize) {
  const int plainSize = 1000;
  const std::string compressed = Compress(std::string(plainSize, 'x'));
  for (int wrongSize : {plainSize - 1, plainSize + 1, 1 << 20}) {
    Packet packet("Big", compressed);
    packet.unCompressSize = wrongSize;
    EXPECT_THROW(packet.Decompress(), ParseError);
    EXPECT_EQ(packet.buf, compressed);
    EXPECT_EQ(packet.unCompressSize, wrongSize);
  }
}

TEST(Packet, IsDecompressedOnlyOnce) {
  const std::string plain(1000, 'x');
  Packet packet("Big", Compress(plain));
  packet.unCompressSize = static_cast<int>(plain.size());
  EXPECT_EQ(packet.Decompress().buf, plain);
  EXPECT_EQ(packet.Decompress().buf, plain);
}

TEST(Payload, RejectsASecondEntryWithTheSameName) {
  Payload payload;
  payload.Add({"", "device"}).Add({"UserLoginInfo", "a"});  // an empty name is a name like any other
  EXPECT_THROW(payload.AddAll({{"New", "b"}, {"", "second"}, {"Never", "c"}}), std::invalid_argument);
  // "New" was added before the exception, and stays.
  EXPECT_THAT(payload.Values(),
              ElementsAre(Field(&Packet::buf, "device"), Field(&Packet::buf, "a"), Field(&Packet::buf, "b")));
  EXPECT_EQ(payload.GetPacket("")->buf, "device");
  EXPECT_EQ(payload.GetPacket("Never"), nullptr);
}

TEST(Payload, AddsThousandsOfEntriesQuickly) {
  std::vector<Packet> packets;
  for (int i = 0; i < 50'000; ++i) packets.emplace_back(std::to_string(i), "");
  // CPU time of this process, which does not depend on the load of the machine.
  const std::clock_t begin = std::clock();
  EXPECT_EQ(Payload().AddAll(std::move(packets)).GetPacket("49999")->command, "49999");
  const std::clock_t cpuSeconds = (std::clock() - begin) / CLOCKS_PER_SEC;
  EXPECT_LT(cpuSeconds, 10) << "adding is slow, as if each entry were compared with all others";
}

TEST(Payload, DistinguishesAMissingMessageFromAnEmptyOne) {
  const Payload payload = Payload().Add(Base::LoginRes());
  EXPECT_TRUE(payload.Read<Base::LoginRes>());
  EXPECT_FALSE(payload.Read<Base::LogoutRes>());
}

TEST(Payload, PacketsAreSortedByPriorityThenByPosition) {
  std::vector<Packet> packets{{"a", ""}, {"b", ""}, {"c", ""}};
  packets[0].priority = 1;  // the others have 0
  std::vector<Packet> read = ToPackets(ToPayloadEntries(packets));
  EXPECT_THAT(read, ElementsAre(Field(&Packet::index, 0), Field(&Packet::index, 1), Field(&Packet::index, 2)));
  std::sort(read.begin(), read.end());
  EXPECT_THAT(read,
              ElementsAre(Field(&Packet::command, "b"), Field(&Packet::command, "c"), Field(&Packet::command, "a")));
}

TEST(Payload, AnEntryKeepsTheBodyOfItsPacket) {
  const Packet packet("a", "body");
  EXPECT_EQ(ToPackets(ToPayloadEntries({packet})).at(0).buf, "body");
}

}  // namespace plazio
