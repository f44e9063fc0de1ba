// The channels that the portal offers, and the games that they belong to.
#pragma once
#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct Game {
  std::string service;  // that serves it
  std::string prefix;   // of its channels' ids
  Common::GameType type;
  bool hasTable;
};

struct Channel {
  std::string id;  // "TIENLEN:FREE-1"
  int type = 1, index = 1;
  std::vector<int> stakes;
  std::vector<int64_t> limits;  // gold that a table of each stake asks for
  int64_t leastGold = 0, mostGold = std::numeric_limits<int64_t>::max();
  int mostPlayers = 200;
};

std::span<const Game> Games();
const Game* FindGame(Common::GameType type);
std::span<const Channel> Channels();
const Channel* FindChannel(std::string_view id);
std::string PrefixOf(std::string_view channelId);  // in capitals

}  // namespace plazio
