// The kinds of rooms that a game has, and the options for creating a room, for quick play and for filtering the list.
// `roomType` is a protocol value: a TienlenRoomType, XitoRoomType, TuvoRoomType or RummyRoomType.
#pragma once
#include <boost/describe/enum.hpp>
#include <vector>

#include "protocol/room_types.h"

namespace plazio {

// Not the protocol's `roomType`. In Xi to rooms, players get 5 or 7 cards. In Tien len rooms, a loser's payment depends
// on their place (Ranking) or their unplayed cards (Point), or the winner takes all (Winner).
enum class RoomType { NONE = -1, Poker5, Poker7, Ranking, Point, Winner };
BOOST_DESCRIBE_ENUM(RoomType, NONE, Poker5, Poker7, Ranking, Point, Winner)

struct RoomKind {
  int type;  // this kind's roomType; the lower of its two if the game has an extra rule
  const char* nameTextKey;
  char listSymbol;                       // stands for this kind in the list of rooms
  RoomType typeAsEnum = RoomType::NONE;  // this kind as a RoomType; NONE if the game's tables don't use it
  // Fewest seats that the player can choose, unless allowsSeatCountBelowUsualMin is true. If fewer seats are selected,
  // choosing this kind selects the highest number in seatChoices.
  int usualMinSeats = 2;
};

// What one game offers, not the settings of one room.
struct RoomOptions {
  std::vector<RoomKind> kinds = {};  // in the order of their buttons; empty if all rooms of the game are alike
  // The name of a rule that can be on or off in every kind of room. Null if the game has no such rule.
  const char* extraRuleTextKey = nullptr;
  // Begins the names of rooms without the extra rule. Null if the rule is not part of a room's name.
  const char* noExtraRulePrefixTextKey = nullptr;
  // If true, rooms with the extra rule have the types 2 and 3, and rooms without it 0 and 1. If false, the reverse.
  bool extraRuleAddsTwo = true;
  int defaultRoomType = 0;
  int defaultBettingRule = 0;
  int aioRoomTypeToJoin = 0;          // in public channels
  bool hasBettingRule = false;        // the player can choose between the values of BettingRule
  std::vector<int> seatChoices = {};  // numbers of seats to choose from, highest first; the first is the default
  // Whether the player can select fewer seats than usualMinSeats after choosing a kind.
  bool allowsSeatCountBelowUsualMin = false;
  int firstPlayerCountInFilter = 1;  // lowest number of players that the filter offers

  // Returns null for an unknown type. With an extra rule, all even types have one kind, and all odd types the other.
  const RoomKind* FindKind(int roomType) const;
  int ProtocolRoomType(size_t kindIndex, bool hasExtraRule) const;  // defaultRoomType if `kinds` has no such index
  int KindIndexOrFirst(int roomType) const;                         // index in `kinds`; 0 for an unknown type
  bool HasExtraRule(int roomType) const { return extraRuleTextKey && (roomType >= 2) == extraRuleAddsTwo; }
};

}  // namespace plazio
