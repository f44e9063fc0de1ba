// A room as the room list shows it, and which rooms the player wants to see.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/game_ids.h"
#include "core/my_info.h"

namespace plazio {

struct LobbyRoomPlayerInfo {
  PlayerText nickname;
  int64_t money = 0;
  int vipType = 0;
  ProfilePhotoInfo photo;
};

struct RoomItemInfo {
  std::string roomID;
  int roomNo = 0;    // what the server's updates name it by
  int roomType = 0;  // the game's own number, see core/room_options.h
  int64_t seedMoney = 0;
  bool isLocked = false;  // it has a password
  int maxPlayer = 0;
  std::vector<LobbyRoomPlayerInfo> playerInfos = {};

  std::string Key() const { return roomID; }
  bool IsDiscardMode() const { return roomType > 1; }  // in Xi to
};
RoomItemInfo ConvertRoomInfo(const Common::ChannelRoomInfo& info);

// What has been chosen above the list: the number of each option as its button counts them, from 1. 0: any.
struct RoomFilter {
  int seedMoney = 0, playType = 0, players = 0, discardMode = 0;
  static std::vector<int> RoomTypesOf(
      GameType game);  // of the rooms that playType asks for, in the order of its options
  bool Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const;
};

}  // namespace plazio
