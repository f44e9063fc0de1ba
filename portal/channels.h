// The games, and the channels that each of them has.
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

inline constexpr const char *serviceOfAllGames = "aio", *prefixOfAllGames = "AIO";  // for the app that offers them all
// All apps, as settings name those that something is on for.
inline constexpr const char* allApps = "tienlen,tienlenvs,xito,tuvo,kimbo,aio";

struct Game {
  std::string service;        // that serves it
  std::string channelPrefix;  // of its channels' ids
  Common::GameType type;
  std::string package;  // its content, for the app that offers them all; empty: it comes with another one
  bool IsServedBy(std::string_view name) const { return name == service || name == serviceOfAllGames; }
};

struct Channel {
  std::string id;  // "TIENLEN:FREE-1"
  const Game* game = nullptr;
  int type = 1, index = 1;
  std::vector<int> stakes;
  int64_t minGold = 0, maxGold = std::numeric_limits<int64_t>::max();  // whoever comes in may play at every stake
  int maxPlayers = 200;
  bool IsForFriends() const { return type == 7; }  // no strangers, so no bots either
};

std::span<const Game> Games();
const Game* FindGame(Common::GameType type);
std::span<const Channel> Channels();
const Channel* FindChannel(std::string_view id);
std::string PrefixOf(std::string_view channelId);  // in capitals

}  // namespace plazio
