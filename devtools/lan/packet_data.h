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

  std::string playerID;
  int playerNetWorkID = 0;  // the player's id in this connection
  std::string command;      // the message's name
  std::string bytes;
};

}  // namespace plazio
