// Frames: one byte with the header's length, the header, the body; the same in both directions, over every transport.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

#include "net/defines.h"
#include "net/packet.h"

namespace plazio {

constexpr int maxBodyBytes = 16 << 20;  // bytes, of a received body as it travels and of a decompressed one

struct PacketSizeOverException : std::length_error {
  PacketSizeOverException() : std::length_error("PacketSizeOverException") {}
};
struct FrameError : std::runtime_error {  // the stream cannot be read on from here
  using std::runtime_error::runtime_error;
};

// The bytes of one frame; fills in the header's body_size. A header above 255 bytes does not fit.
std::string EncodeFrame(Base::Header header, std::string_view body);

// A received frame, or a record that the library made for itself.
struct NexlowPacket {
  NexlowPacket() = default;
  explicit NexlowPacket(const Message& record);
  explicit NexlowPacket(Packet packet);

  Base::Header header;
  Packet packet;
};

// Why a reply says ERROR; UNKNOWN for a number without a name.
ErrorCode GetHeaderErrorCode(const Base::Header& header);

// Cuts the received bytes back into frames, however they were split.
class PacketParser {
 public:
  explicit PacketParser(int largestBody = maxBodyBytes) : maxBodyBytes_(largestBody) {}
  void Receive(std::string_view bytes);

  // The next whole frame, or false. Storage that the packet has is used again.
  // Throws FrameError for an unreadable header or a size out of bounds, before the body has come; nothing can be read
  // after that.
  bool GetMessage(NexlowPacket& packet);

 private:
  int maxBodyBytes_;
  std::string buffer_;
  size_t nextFrame_ = 0;  // of the first frame that was not handed out
};

}  // namespace plazio
