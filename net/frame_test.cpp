#include "net/frame.h"

#include <gtest/gtest.h>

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

const std::string pingFrame = "\x06\x12\x04Ping"s;
const std::string loginFrame =
    "\x1a\x08\x14\x12\x08LoginReq\x1a\x04serv\x22\x02id\x30\x05\x38\x0c"s + std::string(20, 'b');

// Returns the packets that a parser reads if the stream arrives in pieces of this size.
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

}  // namespace

TEST(Frame, HasTheExactBytesOfTheProtocol) {
  EXPECT_EQ(EncodeFrame(NexlowPacket(Base::Ping()).header, ""), pingFrame);
  EXPECT_EQ(EncodeFrame(LoginHeader(), std::string(20, 'b')), loginFrame);
}

TEST(Frame, AHeaderHasAtMost255Bytes) {
  Base::Header header;
  header.set_msg_name(std::string(252, 'n'));  // the header has 255 bytes, with the field's tag and length
  const std::string frame = EncodeFrame(header, "");
  EXPECT_EQ(ParseInPieces(frame, 300).at(0), std::string(252, 'n') + ":");
  header.set_seq(1);
  EXPECT_THROW(EncodeFrame(header, ""), HeaderTooLongError);
}

TEST(Frame, IsReadCorrectlyInPiecesOfAnySize) {
  const std::string stream = pingFrame + loginFrame + "\0"s + pingFrame;  // the third frame is empty
  const std::vector<std::string> expected{"Ping:", "LoginReq:" + std::string(20, 'b'), ":", "Ping:"};
  for (size_t pieceSize = 1; pieceSize <= stream.size(); ++pieceSize)
    EXPECT_EQ(ParseInPieces(stream, pieceSize), expected) << pieceSize;
}

TEST(Frame, LeavesACompressedBodyCompressed) {
  Base::Header header = LoginHeader();
  header.set_uncompress_size(100);
  PacketParser parser;
  parser.Receive(EncodeFrame(header, "block"));
  NexlowPacket frame;
  ASSERT_TRUE(parser.GetMessage(frame));
  EXPECT_EQ(frame.packet.unCompressSize, 100);
  EXPECT_EQ(frame.packet.buf, "block");
}

TEST(Frame, RejectsInvalidHeadersAndSizes) {
  const auto makeFrame = [](int bodySize, int uncompressSize) {
    Base::Header header;
    header.set_body_size(bodySize);
    header.set_uncompress_size(uncompressSize);
    const std::string bytes = header.SerializeAsString();
    return static_cast<char>(bytes.size()) + bytes;
  };
  for (const std::string& bytes :
       {"\x02\xff\xff"s, makeFrame(-1, 0), makeFrame(maxReceivedBodyBytes + 1, 0), makeFrame(0x7fffffff, 0),
        makeFrame(0, -1), makeFrame(0, maxReceivedBodyBytes + 1)}) {
    PacketParser parser;
    parser.Receive(pingFrame + bytes);
    NexlowPacket packet;
    EXPECT_TRUE(parser.GetMessage(packet));  // the frame before it is valid
    EXPECT_THROW(parser.GetMessage(packet), FrameError);
  }
  // The largest valid size is accepted. The parser waits for the body.
  EXPECT_TRUE(ParseInPieces(makeFrame(maxReceivedBodyBytes, maxReceivedBodyBytes), 100).empty());
}

}  // namespace plazio
