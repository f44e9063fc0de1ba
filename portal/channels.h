// The games and their channels.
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

inline constexpr const char *allGamesService = "aio", *allGamesPrefix = "AIO";  // of the app that offers all games
// The value of client settings that turn something on in every app.
inline constexpr const char* allApps = "tienlen,tienlenvs,xito,tuvo,kimbo,aio";

struct Game {
  std::string service;        // the name that its own app logs in with
  std::string channelPrefix;  // of its channels' ids
  Common::GameType type;
  std::string package;  // its download in the app for all games; empty: part of another game's
  bool IsServedBy(std::string_view name) const { return name == service || name == allGamesService; }
};

struct Channel {
  std::string id;  // "TIENLEN:FREE-1"
  const Game* game = nullptr;
  int type = 1, index = 1;
  std::vector<int> stakes;
  int64_t minGold = 0, maxGold = std::numeric_limits<int64_t>::max();  // to enter; minGold is enough for each stake
  int maxPlayers = 200;
  bool IsForFriends() const { return type == 7; }  // without bots
};

std::span<const Game> Games();
const Game* FindGame(Common::GameType type);
std::span<const Channel> Channels();
const Channel* FindChannel(std::string_view id);
std::string PrefixOf(std::string_view channelId);  // in upper case

}  // namespace plazio
