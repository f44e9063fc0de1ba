#include "net/frame.h"

#include <gtest/gtest.h>

#include <limits>

namespace plazio {
namespace {

using namespace std::string_literals;

Base::Header LoginHeader() {
  Base::Header header;
  header.set_msg_name("LoginReq");
  header.set_service("serv");
  header.set_subid("id");
  header.set_seq(5);
  header.set_timeout(12);
  return header;
}

// A frame has the header's length, the header as a protobuf message, and the body.
const std::string pingFrame = "\x06\x12\x04Ping"s;  // without a body
const std::string loginBody(20, 'b');
const std::string loginFrame = "\x1a\x08\x14\x12\x08LoginReq\x1a\x04serv\x22\x02id\x30\x05\x38\x0c"s + loginBody;

// Returns the packets that a parser reads if the stream arrives in pieces of this size. Each one is "name:body".
std::vector<std::string> ParseInPieces(const std::string& stream, size_t pieceSize) {
  std::vector<std::string> read;
  PacketParser parser;
  NexlowPacket frame;
  for (size_t i = 0; i < stream.size(); i += pieceSize) {
    parser.Receive(std::string_view(stream).substr(i, pieceSize));
    while (parser.GetMessage(frame)) read.push_back(frame.packet.command + ":" + frame.packet.buf);
  }
  return read;
}

// Returns the beginning of a frame: its header, which announces these sizes.
std::string EncodeHeader(int bodySize, int uncompressSize) {
  Base::Header header;
  header.set_body_size(bodySize);
  header.set_uncompress_size(uncompressSize);
  const std::string bytes = header.SerializeAsString();
  return static_cast<char>(bytes.size()) + bytes;
}

}  // namespace

TEST(Frame, HasTheExactBytesOfTheProtocol) {
  EXPECT_EQ(EncodeFrame(NexlowPacket(Base::Ping()).header, /*body=*/""), pingFrame);
  EXPECT_EQ(EncodeFrame(LoginHeader(), loginBody), loginFrame);
}

TEST(Frame, AHeaderHasAtMost255Bytes) {
  const std::string longestName(252, 'n');  // 255 bytes with the field's tag (1 byte) and length (2 bytes)
  Base::Header header;
  header.set_msg_name(longestName);
  const std::string frame = EncodeFrame(header, /*body=*/"");
  EXPECT_EQ(ParseInPieces(frame, frame.size()).at(0), longestName + ":");
  header.set_seq(1);  // makes the header too long
  EXPECT_THROW(EncodeFrame(header, /*body=*/""), HeaderTooLongError);
}

TEST(Frame, IsReadCorrectlyInPiecesOfAnySize) {
  const std::string stream = pingFrame + loginFrame + "\0"s + pingFrame;  // the third frame is empty
  const std::vector<std::string> expected{"Ping:", "LoginReq:" + loginBody, ":", "Ping:"};
  for (size_t pieceSize = 1; pieceSize <= stream.size(); ++pieceSize)
    EXPECT_EQ(ParseInPieces(stream, pieceSize), expected) << pieceSize;
}

TEST(Frame, LeavesACompressedBodyCompressed) {
  Base::Header header = LoginHeader();
  const int plainSize = 100;
  header.set_uncompress_size(plainSize);
  PacketParser parser;
  parser.Receive(EncodeFrame(header, "compressed"));
  NexlowPacket frame;
  ASSERT_TRUE(parser.GetMessage(frame));
  EXPECT_EQ(frame.packet.unCompressSize, plainSize);
  EXPECT_EQ(frame.packet.buf, "compressed");
}

TEST(Frame, RejectsInvalidHeaders) {
  const std::string unreadableHeader = "\x02\xff\xff";
  constexpr int tooLarge = maxReceivedBodyBytes + 1;
  constexpr int largestInt = std::numeric_limits<int>::max();
  for (const std::string& invalidHeader :
       {unreadableHeader, EncodeHeader(-1, 0), EncodeHeader(tooLarge, 0), EncodeHeader(largestInt, 0),
        EncodeHeader(0, -1), EncodeHeader(0, tooLarge)}) {
    PacketParser parser;
    parser.Receive(pingFrame + invalidHeader);
    NexlowPacket packet;
    EXPECT_TRUE(parser.GetMessage(packet));  // pingFrame is valid
    EXPECT_THROW(parser.GetMessage(packet), FrameError);
  }
}

TEST(Frame, AcceptsTheLargestSize) {  // the parser throws nothing, and waits for the body
  const std::string headerOfLargestFrame = EncodeHeader(maxReceivedBodyBytes, maxReceivedBodyBytes);
  EXPECT_TRUE(ParseInPieces(headerOfLargestFrame, headerOfLargestFrame.size()).empty());
}

}  // namespace plazio
