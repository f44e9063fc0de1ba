#include "net/frame.h"

namespace plazio {

std::string EncodeFrame(Base::Header header, std::string_view body) {
  header.set_body_size(static_cast<int>(body.size()));
  const size_t headerSize = header.ByteSizeLong();
  if (headerSize > 255) throw HeaderTooLongError();
  std::string frame;
  frame.reserve(1 + headerSize + body.size());
  frame.push_back(static_cast<char>(headerSize));
  header.AppendToString(&frame);
  frame.append(body);
  return frame;
}

NexlowPacket::NexlowPacket(const Message& message) : NexlowPacket(Packet(message)) {}

NexlowPacket::NexlowPacket(Packet from) : packet(std::move(from)) { header.set_msg_name(packet.command); }

ErrorCode GetHeaderErrorCode(const Base::Header& header) {
  const int code = header.error_code();
  const int first = static_cast<int>(ErrorCode::TIMEOUT);
  const int last = static_cast<int>(ErrorCode::ALEADY_JOINED_ROOM);
  const bool hasName = code >= first && code <= last;
  return hasName ? static_cast<ErrorCode>(code) : ErrorCode::UNKNOWN;
}

void PacketParser::Receive(std::string_view bytes) {
  memStream_.erase(0, nextFrameStart_);
  nextFrameStart_ = 0;
  memStream_.append(bytes);
}

bool PacketParser::GetMessage(NexlowPacket& frame) {
  const std::string_view rest = std::string_view(memStream_).substr(nextFrameStart_);
  if (rest.empty()) return false;
  const size_t headerSize = static_cast<unsigned char>(rest[0]);
  const size_t bodyBegin = 1 + headerSize;
  if (rest.size() < bodyBegin) return false;

  Base::Header& header = frame.header;
  if (!header.ParseFromArray(rest.data() + 1, static_cast<int>(headerSize)))
    throw FrameError("unreadable frame header");
  for (int size : {header.body_size(), header.uncompress_size()}) {
    if (size < 0 || size > maxBodyBytes_) throw FrameError("frame of " + std::to_string(size) + " bytes");
  }
  if (rest.size() - bodyBegin < static_cast<size_t>(header.body_size())) return false;

  frame.packet.command = header.msg_name();
  frame.packet.buf.assign(rest.substr(bodyBegin, header.body_size()));
  frame.packet.unCompressSize = header.uncompress_size();
  nextFrameStart_ += bodyBegin + header.body_size();
  return true;
}

}  // namespace plazio
