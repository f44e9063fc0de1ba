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

  // The sender, as the server has filled it in: the id that stays the same after a reconnect, and the connection's id.
  std::string playerID;
  int playerNetWorkID = 0;
  std::string command;  // the message's name
  std::string bytes;    // the serialized message
};

}  // namespace plazio
