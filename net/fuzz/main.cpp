// Passes random bytes to the frame parser in pieces of any size. The parser must not crash or hang, and no body may be
// above the limit after decompression. The result must not depend on the size of the pieces. ./dev fuzz runs this
// program.
#include <cstdlib>

#include "net/frame.h"

namespace plazio {
namespace {

// Returns everything that the parser reads from the stream. The parser gets `pieceSize` bytes per call.
std::string ParseInPieces(std::string_view stream, size_t pieceSize) {
  std::string read;
  PacketParser parser;
  NexlowPacket frame;
  try {
    for (; !stream.empty(); stream.remove_prefix(std::min(pieceSize, stream.size()))) {
      parser.Receive(stream.substr(0, pieceSize));
      while (parser.GetMessage(frame)) {
        read += frame.header.SerializeAsString() + frame.packet.buf;
        try {
          if (frame.packet.Decompress().buf.size() > maxReceivedBodyBytes) std::abort();
          // Reads each body as a batch, whatever the name of the message is.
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

// The first byte of `data` sets the size of the pieces. The bytes after it are the stream.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::string_view stream(reinterpret_cast<const char*>(data) + 1, size - 1);
  const std::string readInPieces = plazio::ParseInPieces(stream, 1 + data[0]);
  const std::string readAtOnce = plazio::ParseInPieces(stream, size);
  if (readInPieces != readAtOnce) std::abort();
  return 0;
}
