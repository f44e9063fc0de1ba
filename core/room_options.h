// The kinds of rooms that a game has, and what can be chosen about a room: for a new one, for quick play, and above the
// list. Types are numbers, as servers count the rooms of this game.
#pragma once
#include <boost/describe/enum.hpp>
#include <vector>

namespace plazio {

enum class RoomType { NONE = -1, Poker5, Poker7, Ranking, Point, Winner };
BOOST_DESCRIBE_ENUM(RoomType, NONE, Poker5, Poker7, Ranking, Point, Winner)
enum class TuvoRoomType { Tradition, Normal, CardPenatly };
enum class RummyRoomType { MISSION_CHAIN, MISSION_UNCHAIN, UNMISSION_CHAIN, UNIMSSION_UNCHAIN };

struct RoomKind {
  int type;
  const char* text;                // a key
  char symbol;                     // its mark in the list of rooms
  RoomType name = RoomType::NONE;  // at the tables that go by it
  int seats = 2;                   // at least: whoever chooses it with fewer gets the most again
};

struct RoomOptions {
  std::vector<RoomKind> kinds = {};  // in the order of their buttons; none: all rooms of this game are alike
  const char* extraRuleTextKey =
      nullptr;  // a switch beside them, as a key; its other half of the types counts on from 2
  const char* noExtraRuleTextKey =
      nullptr;                        // what the others are called, in games where the switch is part of a room's name
  bool isUpperWithOption = true;      // those from 2 on are the ones with it
  int roomType = 0, bettingRule = 0;  // chosen at first
  int aioRoomType = 0;                // which the app for all games looks for
  bool hasBettingRule = false;
  std::vector<int> seats = {};    // the first one is chosen at first
  bool offersFewerSeats = false;  // than a kind has at least, to whoever asks for them
  int minPlayersInFilter = 1;     // that the list can be asked for

  const RoomKind* Find(int roomType) const;  // null: there is no such one
  int RoomTypeOf(size_t kind, bool isOptionOn) const;
  int IndexOf(int roomType) const;  // among the kinds
  bool HasExtraRule(int roomType) const { return extraRuleTextKey && (roomType >= 2) == isUpperWithOption; }
};

}  // namespace plazio
