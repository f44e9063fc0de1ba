// Serialized messages, and lists of them. The library's own messages can contain such a list as their payload.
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

// A serialized message with its sending options.
struct Packet {
  Packet() = default;
  // Implicit, so that functions with a Packet parameter also accept a message.
  Packet(const Message& message, int reqTimeout = 0);
  Packet(std::string command, std::string buf) : command(std::move(command)), buf(std::move(buf)) {}

  // Decompresses the body if it is compressed. Throws ParseError, and changes nothing, if the data is damaged or
  // unCompressSize is wrong.
  Packet& Decompress();
  // The order in which the messages of a batch (MultiMessage) are handled: by priority, then by index.
  bool operator<(const Packet& other) const;

  std::string command;  // the message's wire name
  std::string buf;      // the serialized message
  // Seconds to wait for the reply; 0 means the library's default. A value above the default counts as milliseconds,
  // because some callers pass them. The client then waits at least for the default time. The server gets the value
  // unchanged.
  int reqTimeout = 0;
  int retryCount = 0;            // how often the request is sent again; 0 means the library's default
  int unCompressSize = 0;        // above 0 if buf is an LZ4 block; its decompressed size in bytes
  int priority = 0;              // in a batch; lower ones are handled first
  int index = 0;                 // position in the received batch
  std::string serviceId, subId;  // of the user agent that sends the packet; empty if the session sends it
};

// A list of packets in the order in which they were added, each with a different wire name.
class Payload {
 public:
  Payload& Add(Packet packet);                   // throws std::invalid_argument if the name exists already
  Payload& AddAll(std::vector<Packet> packets);  // throws like Add; the packets before the rejected one stay added

  const Packet* GetPacket(std::string_view name) const;  // null if there is none
  const std::vector<Packet>& Values() const { return packets_; }

  // Returns the message of class M, or nothing if there is none. Throws ParseError if the message is unreadable.
  template <class M> std::optional<M> Read() const {
    const Packet* packet = GetPacket(WireName<M>());
    if (!packet) return {};
    return Parse<M>(packet->buf);
  }

 private:
  std::vector<Packet> packets_;
  // Positions in packets_. Without this map, adding thousands of packets would be slow.
  std::map<std::string, size_t, std::less<>> indexByName_;
};

// Conversion between packets and the entries of the library's messages. Only name, body and priority are transferred.
using PayloadEntries = google::protobuf::RepeatedPtrField<Base::Payload>;
Base::Payload ToPayloadEntry(const Packet& packet);
PayloadEntries ToPayloadEntries(const std::vector<Packet>& packets);
std::vector<Packet> ToPackets(const PayloadEntries& entries);
Packet ToPayload(const Base::Payload& entry);      // returns a Packet, in spite of its name
Payload ToPayload(const PayloadEntries& entries);  // throws ParseError if two entries have the same name

}  // namespace plazio
