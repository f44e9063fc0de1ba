// What the room list shows about a room, and the filter for the list.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/game_ids.h"
#include "core/my_info.h"

namespace plazio {

struct LobbyRoomPlayerInfo {
  PlayerText nickname;
  int64_t money = 0;  // gold
  int vipType = 0;    // the VIP level, or 0 for none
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

  std::string Key() const { return roomID; }  // identifies the row in the list
  // Returns whether the game is played with a discard, which adds 2 to the room type. Only for Xi to.
  bool IsDiscardMode() const { return roomType > 1; }
};
RoomItemInfo ConvertRoomInfo(const Common::ChannelRoomInfo& info);

// Returns false only for GameType::AIO and None.
inline bool IsCardGame(GameType game) { return !GameOf(game).roomOptions.seatChoices.empty(); }

// The options selected above the room list. Each is a position in its button's list, counted from 1, or 0 for any.
struct RoomFilter {
  int stakeOption = 0;
  int roomTypeOption = 0;  // position in SelectableRoomTypes()
  int playerCountOption = 0;
  int discardOption = 0;  // only for Xi to: 1 for rooms without a discard, 2 for rooms with it

  static std::vector<int> SelectableRoomTypes(GameType game);
  bool Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const;
};

}  // namespace plazio
