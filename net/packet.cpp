#include "net/packet.h"

#include <lz4.h>

#include <tuple>

namespace plazio {

Packet::Packet(const Message& message, int reqTimeout)
    : command(WireName(message)), buf(message.SerializeAsString()), reqTimeout(reqTimeout) {}

Packet& Packet::Decompress() {
  if (unCompressSize <= 0) return *this;
  std::string plain(unCompressSize, '\0');
  const int size = LZ4_decompress_safe(buf.data(), plain.data(), static_cast<int>(buf.size()), unCompressSize);
  if (size != unCompressSize) throw ParseError("unreadable compressed " + command);
  buf = std::move(plain);
  unCompressSize = 0;
  return *this;
}

bool Packet::operator<(const Packet& other) const {
  return std::tie(priority, index) < std::tie(other.priority, other.index);
}

Payload& Payload::Add(Packet packet) {
  const bool isNew = indexByName_.emplace(packet.command, packets_.size()).second;
  if (!isNew) throw std::invalid_argument("a second " + packet.command + " in one payload");
  packets_.push_back(std::move(packet));
  return *this;
}

Payload& Payload::AddAll(std::vector<Packet> packets) {
  for (Packet& packet : packets) Add(std::move(packet));
  return *this;
}

const Packet* Payload::GetPacket(std::string_view name) const {
  const auto found = indexByName_.find(name);
  return found == indexByName_.end() ? nullptr : &packets_[found->second];
}

Base::Payload ToPayloadEntry(const Packet& packet) {
  Base::Payload entry;
  entry.set_command(packet.command);
  entry.set_data(packet.buf);
  entry.set_priority(packet.priority);
  return entry;
}

PayloadEntries ToPayloadEntries(const std::vector<Packet>& packets) {
  PayloadEntries entries;
  for (const Packet& packet : packets) *entries.Add() = ToPayloadEntry(packet);
  return entries;
}

Packet ToPayload(const Base::Payload& entry) {
  Packet packet(entry.command(), entry.data());
  packet.priority = entry.priority();
  return packet;
}

std::vector<Packet> ToPackets(const PayloadEntries& entries) {
  std::vector<Packet> packets;
  for (const Base::Payload& entry : entries) {
    packets.push_back(ToPayload(entry));
    packets.back().index = static_cast<int>(packets.size()) - 1;
  }
  return packets;
}

Payload ToPayload(const PayloadEntries& entries) {
  try {
    return Payload().AddAll(ToPackets(entries));
  } catch (const std::invalid_argument& error) {
    throw ParseError(error.what());
  }
}

}  // namespace plazio
