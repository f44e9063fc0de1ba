// What can be chosen about a room in each game: for a new one, and for quick play. One popup serves all of them.
#pragma once
#include <string>
#include <vector>

#include "core/game_ids.h"

namespace plazio {

struct PlayType {
  int roomType;  // as servers count the rooms of this game
  std::string text;
};

struct RoomForm {
  std::vector<PlayType> playTypes = {};  // none: all rooms of this game are alike
  const char* option = nullptr;          // a switch beside them; its other half of the room types counts on from 2
  bool isUpperWithOption = true;         // those from 2 on are the ones with it
  int roomType = 0, bettingRule = 0;     // chosen at first
  bool hasBettingRule = false;
  std::vector<int> seats = {};  // the first one is chosen at first
  bool hidesTwoSeats = false;   // for rooms of type 0
  bool resetsTwoSeats = false;  // when type 0 is chosen

  int RoomTypeOf(size_t playType, bool isOptionOn) const;
  int IndexOf(int roomType) const;  // among the play types
  bool IsOptionOn(int roomType) const;
};

RoomForm GetRoomForm(GameType game);  // empty for what is no game with rooms
std::vector<std::string> GetPlayTypeFilters(GameType game);

}  // namespace plazio
