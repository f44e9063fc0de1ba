// Any bytes, in any pieces, into the frame reader: it must not crash, hang, hold more than a frame may have, or read
// anything else than it reads from the same bytes in one piece. ./dev fuzz runs it.
#include <cstdlib>

#include "net/frame.h"

namespace plazio {
namespace {

// What the reader makes of it, as text. piece: bytes at a time.
std::string ParseInPieces(std::string_view stream, size_t piece) {
  std::string read;
  PacketParser parser;
  NexlowPacket frame;
  try {
    for (; !stream.empty(); stream.remove_prefix(std::min(piece, stream.size()))) {
      parser.Receive(stream.substr(0, piece));
      while (parser.GetMessage(frame)) {
        read += frame.header.SerializeAsString() + frame.packet.buf;
        try {
          if (frame.packet.Decompress().buf.size() > maxBodySize) std::abort();
          read += Parse<Base::MultiMessage>(frame.packet.buf).SerializeAsString();
        } catch (const ParseError&) {
          read += "unreadable body";
        }
      }
    }
  } catch (const FrameError& error) {
    read += error.what();
  }
  return read;
}

}  // namespace
}  // namespace plazio

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::string_view stream(reinterpret_cast<const char*>(data) + 1, size - 1);
  if (plazio::ParseInPieces(stream, 1 + data[0]) != plazio::ParseInPieces(stream, size)) std::abort();
  return 0;
}
