// The games that the portal offers, and their channels.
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

// The name with which the app for all games logs in, and the prefix of its lobby's id.
inline constexpr const char *allGamesService = "aio", *allGamesLobbyPrefix = "AIO";
// Client settings with this value turn a feature on in every app.
inline constexpr const char* allAppIds = "tienlen,tienlenvs,xito,tuvo,kimbo,aio";

struct Game {
  std::string service;        // the name with which the game's own app logs in
  std::string channelPrefix;  // of its channels' ids
  Common::GameType type;
  std::string package;  // its download in the app for all games; empty if another game's download contains it
  // Returns whether the app that has logged in with this name offers the game.
  bool IsServedBy(std::string_view appService) const { return appService == service || appService == allGamesService; }
};

struct Channel {
  std::string id;  // "TIENLEN:FREE-1"
  const Game* game = nullptr;
  int type = Common::ChannelInfo::CHANNEL_FREE;
  int index = 1;  // among the game's channels of this type, from 1
  std::vector<int> stakes;
  // Players with less or more gold can't enter. `minGold` covers the highest stake.
  int64_t minGold = 0, maxGold = std::numeric_limits<int64_t>::max();
  int maxPlayers = 200;
  bool IsForFriends() const { return type == Common::ChannelInfo::CHANNEL_FRIEND; }  // its rooms have no bots
};

std::span<const Game> Games();
const Game* FindGame(Common::GameType type);
std::span<const Channel> Channels();
const Channel* FindChannel(std::string_view id);
std::string PrefixOf(std::string_view channelId);  // "TIENLEN" for "TIENLEN:FREE-1"; always in upper case

}  // namespace plazio
