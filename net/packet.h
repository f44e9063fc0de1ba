// A game-server message on its way, and the collections of them that ride inside the library's own messages.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "protocol/base.pb.h"
#include "protocol/message.h"

namespace plazio {

struct Packet {
  Packet() = default;
  Packet(const Message& message, int reqTimeout = 0);  // not explicit: whoever takes a packet takes a message
  Packet(std::string command, std::string buf) : command(std::move(command)), buf(std::move(buf)) {}

  // Makes a compressed packet plain. Throws ParseError, and changes nothing, unless it decodes to the size it gives.
  Packet& Decompress();
  // The order inside a batch.
  bool operator<(const Packet& other) const;

  std::string command;     // the message's wire name
  std::string buf;         // its encoding
  int reqTimeout = 0;      // seconds, for the server; the client waits 12 at most, or 20 for 20000. 0: the default
  int retryCount = 0;      // writes after the first one; 0: the library's default
  int unCompressSize = 0;  // above 0: buf is one LZ4 block of this many decoded bytes
  int priority = 0;        // lower goes first in a batch
  int index = 0;           // place in the list that it was read from
  std::string serviceId;   // these two name the user agent that sends it; empty: the session
  std::string subId;
};

// Packets by wire name, in the order in which they were added.
class Payload {
 public:
  Payload& Add(Packet packet);  // throws std::invalid_argument when the name is taken
  Payload& AddAll(std::vector<Packet> packets);

  const Packet* GetPacket(std::string_view name) const;  // or null
  const std::vector<Packet>& Values() const { return packets_; }

  // The record that travels under M's name; none when it is not there.
  template <class M> std::optional<M> Read() const {
    const Packet* packet = GetPacket(WireName<M>());
    if (!packet) return {};
    return Parse<M>(packet->buf);
  }

 private:
  std::vector<Packet> packets_;
  std::map<std::string, size_t, std::less<>> indexByName_;  // in packets_, by name: a stranger may send thousands
};

// Packets as entries of the library's messages, and back. Only name, bytes and priority travel.
using PayloadEntries = google::protobuf::RepeatedPtrField<Base::Payload>;
Base::Payload ToPayloadEntry(const Packet& packet);
PayloadEntries ToPayloadEntries(const std::vector<Packet>& packets);
std::vector<Packet> ToPackets(const PayloadEntries& entries);
Packet ToPayload(const Base::Payload& entry);
Payload ToPayload(const PayloadEntries& entries);  // throws ParseError when two have one name

}  // namespace plazio
