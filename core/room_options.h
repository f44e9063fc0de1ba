// The kinds of rooms that a game has, and the options for creating a room, for quick play and for filtering the list.
//
// Room types are the server's numbers, which each game counts in its own way.
#pragma once
#include <boost/describe/enum.hpp>
#include <vector>

namespace plazio {

// Xi to rooms are for hands of 5 or 7 cards. In Tien len rooms, a loser's payment depends on their place (Ranking) or
// their unplayed cards (Point), or the winner takes all (Winner).
enum class RoomType { NONE = -1, Poker5, Poker7, Ranking, Point, Winner };
BOOST_DESCRIBE_ENUM(RoomType, NONE, Poker5, Poker7, Ranking, Point, Winner)

// Rooms of Mau binh. Normal adds a bonus for strong hands, and CardPenatly also one for aces.
enum class TuvoRoomType { Tradition, Normal, CardPenatly };

// With the mission rule or without it. In a CHAIN room, players can lay off cards.
enum class RummyRoomType { MISSION_CHAIN, MISSION_UNCHAIN, UNMISSION_CHAIN, UNIMSSION_UNCHAIN };

struct RoomKind {
  int type;  // the server's number
  const char* nameTextKey;
  char symbol;                           // the letter in the list of rooms
  RoomType parsedType = RoomType::NONE;  // only for games whose tables use RoomType
  // Lowest number of seats that the player can select for this kind, except with allowsFewerThanMinSeats. If fewer
  // seats are selected when the player chooses this kind, the highest number gets selected.
  int minSeats = 2;
};

// What one game offers, not the settings of one room.
struct RoomOptions {
  std::vector<RoomKind> kinds = {};  // in the order of their buttons; empty if all rooms of the game are alike
  // Key for the name of an extra rule, which every kind of room can have; null if there is none. It doubles the room
  // types: 0 and 1 are the two kinds with one setting of the rule, 2 and 3 the same kinds with the other setting.
  const char* extraRuleTextKey = nullptr;
  // Key for the name of rooms without the extra rule. Null if the rule is not part of a room's name.
  const char* noExtraRuleTextKey = nullptr;
  bool typesFrom2HaveExtraRule = true;  // if false, types 0 and 1 have it instead
  int defaultRoomType = 0, defaultBettingRule = 0;
  int defaultAioRoomType = 0;         // in the app for all games
  bool hasBettingRule = false;        // the player can choose between the values of BettingRule
  std::vector<int> seatChoices = {};  // numbers of seats that the player can choose; the first one is the default
  // After choosing a kind, the player can still select fewer seats than its minSeats.
  bool allowsFewerThanMinSeats = false;
  int minPlayersInFilter = 1;  // lowest number of players that the filter offers

  const RoomKind* FindKind(int roomType) const;               // null if there is none
  int RoomTypeOf(size_t kindIndex, bool hasExtraRule) const;  // defaultRoomType if `kinds` has no such index
  int IndexOfKindOrZero(int roomType) const;                  // in `kinds`; 0 if there is none
  bool HasExtraRule(int roomType) const { return extraRuleTextKey && (roomType >= 2) == typesFrom2HaveExtraRule; }
};

}  // namespace plazio
