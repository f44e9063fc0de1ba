// The frame format, the same in both directions and over every transport: one byte with the header's length, the
// header, the body.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

#include "net/defines.h"
#include "net/packet.h"

namespace plazio {

constexpr int maxReceivedBodyBytes = 16 << 20;  // limit for a received body, compressed and decompressed

// Only thrown when a frame is encoded.
struct HeaderTooLongError : std::length_error {
  HeaderTooLongError() : std::length_error("a frame's header is longer than 255 bytes") {}
};
// The received bytes are not a valid frame. Nothing more can be read from this connection.
struct FrameError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Returns the bytes of one frame, with the header's body_size filled in. Throws HeaderTooLongError.
std::string EncodeFrame(Base::Header header, std::string_view body);

// A message with its header: a received frame, a message of a batch, or one that the library sends to its own session.
struct NexlowPacket {
  NexlowPacket() = default;
  explicit NexlowPacket(const Message& message);
  explicit NexlowPacket(Packet packet);

  Base::Header header;
  Packet packet;
};

// Returns the error code of a reply whose result is ERROR, or UNKNOWN if the code has no name.
ErrorCode GetHeaderErrorCode(const Base::Header& header);

// Splits the received bytes into frames. Frames may arrive in pieces or several together.
class PacketParser {
 public:
  explicit PacketParser(int maxBodyBytes = maxReceivedBodyBytes) : maxBodyBytes_(maxBodyBytes) {}
  void Receive(std::string_view bytes);  // only stores the bytes; GetMessage reads them

  // Fills `frame` with the next frame, reusing its memory. A compressed body stays compressed. Returns false if no
  // frame is complete yet.
  //
  // Throws FrameError if a header is unreadable or announces a body above the limit. The parser can't be used after
  // that.
  bool GetMessage(NexlowPacket& frame);

 private:
  int maxBodyBytes_;
  std::string memStream_;      // received bytes; those before nextFrameStart_ are no longer needed
  size_t nextFrameStart_ = 0;  // position in memStream_ of the next frame to return
};

}  // namespace plazio
