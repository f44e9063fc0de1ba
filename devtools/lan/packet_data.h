// A message of the game that one player sends to another.
#pragma once
#include <string>

#include "protocol/message.h"

namespace plazio {

struct PacketData {
  PacketData() = default;
  PacketData(int playerNetWorkID, std::string playerID, const Message& data)
      : playerID(std::move(playerID)),
        playerNetWorkID(playerNetWorkID),
        command(WireName(data)),
        bytes(data.SerializeAsString()) {}

  std::string playerID;     // the sender's id, which stays the same after a reconnect; the server overwrites it
  int playerNetWorkID = 0;  // id of the sender's connection; the server overwrites it
  std::string command;      // the message's name
  std::string bytes;        // the serialized message
};

}  // namespace plazio
