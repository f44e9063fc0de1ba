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

inline constexpr const char* allInOneAppId = "aio";        // identifies the all-in-one app at the login
inline constexpr const char* allInOneLobbyPrefix = "AIO";  // begins the ids of this app's lobbies
// Client settings with this value turn a feature on in every app. "tienlenvs" is Tien len for two players.
inline constexpr const char* allAppIds = "tienlen,tienlenvs,xito,tuvo,kimbo,aio";

struct Game {
  std::string ownAppId;       // identifies the app that offers only this game and its variants
  std::string channelPrefix;  // its channels' ids begin with this
  Common::GameType type;
  // The game's download in the all-in-one app. Empty if another game's download contains it.
  std::string packageName = {};
  bool IsOfferedByApp(std::string_view appId) const { return appId == ownAppId || appId == allInOneAppId; }
};

struct Channel {
  std::string id;              // "TIENLEN:FREE-1"
  const Game* game = nullptr;  // never null in Channels()
  int type = Common::ChannelInfo::CHANNEL_FREE;
  int indexWithinType = 1;  // starts at 1 in each game
  std::vector<int> stakes;
  int64_t minGoldToEnter = 0;  // covers the highest stake; also needed to join or create a room
  int64_t maxGoldToEnter = std::numeric_limits<int64_t>::max();
  int maxPlayersAndBots = 200;
  bool IsForFriends() const { return type == Common::ChannelInfo::CHANNEL_FRIEND; }  // its rooms have no bots
};

std::span<const Game> Games();
const Game* FindGame(Common::GameType type);
std::span<const Channel> Channels();
const Channel* FindChannel(std::string_view id);
std::string ChannelPrefixOf(std::string_view channelId);  // "TIENLEN" for "TIENLEN:FREE-1"; always in upper case

}  // namespace plazio
