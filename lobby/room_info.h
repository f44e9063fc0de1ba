// What the room list shows about a room, and the filter for the list.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/game_ids.h"
#include "core/my_info.h"

namespace plazio {

struct LobbyRoomPlayerInfo {  // a player at a table, as the room list shows them
  PlayerText nickname;
  int64_t money = 0;  // the player's gold
  int vipType = 0;    // the VIP level; 0: none
  ProfilePhotoInfo photo;
};

struct RoomItemInfo {
  std::string roomID;                                 // identifies the room in requests to join it
  int roomNo = 0;                                     // identifies the room in the server's updates
  int roomType = 0;                                   // its meaning depends on the game, see core/room_options.h
  int64_t seedMoney = 0;                              // the stake
  bool isLocked = false;                              // the room has a password
  int maxPlayer = 0;                                  // number of seats
  std::vector<LobbyRoomPlayerInfo> playerInfos = {};  // in the order of their seats; free seats are left out

  std::string Key() const { return roomID; }           // identifies the row, so that a late tap joins no other room
  bool IsDiscardMode() const { return roomType > 1; }  // only for Xi to: the game is played with a discard
};
RoomItemInfo ConvertRoomInfo(const Common::ChannelRoomInfo& info);

// The options chosen above the room list. Each is a position in its button's list, from 1; 0: any.
struct RoomFilter {
  int stakeOption = 0, roomTypeOption = 0, playerCountOption = 0;
  int discardOption = 0;  // only for Xi to; 1: rooms without a discard, 2: rooms with it
  static std::vector<int> SelectableRoomTypes(GameType game);  // the room types from which roomTypeOption chooses
  bool Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const;
};

}  // namespace plazio
