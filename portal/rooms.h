// Rooms and the players in them. The game itself is played by the room's table, see table.h.
#pragma once
#include <list>

#include "portal/channels.h"
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

class Table;

struct Seat {
  Account player;             // a bot's account is not in the database
  bool hasTableOpen = false;  // the player's app shows the table and gets its messages
  bool isReady = false;
  double becameReadyAt = 0;
  bool isLoadingHand = false;  // opened the table during a hand; the app can't show the hand yet
  bool isInHand = false;
  bool leavesAfterHand = false;
  bool isKicked = false;  // by the room's owner; leaves after the hand and can't cancel that
  bool isAfk = false;
  bool isDisconnected = false;      // or the app is paused; until the player opens the table again
  bool isAppPaused = false;         // the app is in the background; its connection may still be open
  bool hasMissedTurn = false;       // a turn has begun since the player was disconnected
  double seatTimeoutStartedAt = 0;  // time from which the table has waited for this player; 0: it does not wait
  int missedHands = 0;              // hands in a row that have started without this player
  int64_t goldChange = 0;           // in this hand; below 0 if lost
  std::set<int64_t> likedBy = {};   // accounts that like this bot; likes of players are in the database
  bool IsBot() const { return !player.id; }
};

struct Room {
  const Channel* channel = nullptr;
  int number = 0, type = 0;
  int64_t stake = 0;
  bool hasAutomaticFirstBets = false;  // the table places the bets of the first round (Xi to)
  std::string password;
  int initialBots = 0;  // 0: a player has created the room, and it is deleted when its last player leaves
  std::vector<std::optional<Seat>> seats;
  int ownerSeat = -1, bossSeat = -1;  // the boss may start the next hand
  bool isAnnounced = false;           // the players in the channel know of the room
  std::set<int64_t> kickedAccounts;   // can't come back until the owner leaves or invites them
  std::unique_ptr<Table> table;

  std::string Id() const { return channel->id + '#' + std::to_string(number); }
  int PlayerCount() const {
    return static_cast<int>(std::ranges::count_if(seats, [](auto& seat) { return !!seat; }));
  }
  bool HasHuman() const {
    return std::ranges::any_of(seats, [](auto& seat) { return seat && !seat->IsBot(); });
  }
  bool IsFull() const { return PlayerCount() == int(seats.size()); }
  bool IsJoinable() const { return password.empty() && !IsFull(); }  // by a stranger
  bool HasTypeAndStake(int wantedType, int64_t wantedStake) const { return type == wantedType && stake == wantedStake; }
};

class Rooms {
 public:
  explicit Rooms(Server& server);
  ~Rooms();

  Room* Find(std::string_view id);
  struct RoomSeat {
    Room* room = nullptr;
    int seat = -1;
    explicit operator bool() const { return room; }
    Seat& operator*() const { return *room->seats[seat]; }
  };
  RoomSeat FindSeat(int64_t account);  // the player's seat, if they are at a table
  bool IsInHand(int64_t account);
  RoomSeat FindBot(std::string_view plazioId);
  static bool IsBotId(std::string_view plazioId) { return plazioId.starts_with('B'); }  // also for a bot that has left

  Room& CreateRoom(const Channel& channel, int type, int64_t stake, int size, const std::string& password);
  int AddPlayer(Room& room, Account player);  // returns the seat's number
  void AddBot(Room& room);
  enum ExitType { Immediate = 1, AfterHand = 2, Cancelled = 3, NoMoney = 4 };  // the values of the protocol
  void RemovePlayer(Room& room, int seat, ExitType why = Immediate, bool isPutOut = false);
  void HandleLeaveRequest(RoomSeat player);
  void Kick(RoomSeat player);                                     // for the room's owner
  void MarkDisconnected(RoomSeat player, bool isAsleep = false);  // also if the app is paused
  // Also true for 10 s after the connection was lost. False if the player is in another game's app, which can't show
  // this table.
  bool IsConnectedOrReconnecting(const Room& room, const Seat& seat);
  // Removes players who asked to leave, were kicked, are disconnected, never play or have too little gold.
  void RemovePlayersAfterHand(Room& room);
  void RemoveAfkPlayers(Room& room);                         // whose apps report that nobody touches them
  void RemoveAllHumans(Room& room);                          // removes all players when the table can't go on
  void HandleMessage(Call& call, const std::string& bytes);  // for the player's table

  void TellAll(Room& room, const Message& message, int except = -1);
  void TellOne(Room& room, int seat, const Message& message);
  std::vector<const Room*> RoomsIn(const Channel& channel) const;
  int PlayerCount(const Channel& channel) const;  // at tables or not, bots included
  Server& server;

 private:
  void CreateBotRoom(const Channel& channel, int type, int64_t stake, int bots);
  // Creates a room with bots unless a stranger can already join one like it.
  void EnsureJoinableRoom(const Channel& channel, int type, int64_t stake);
  // Removes all players and puts the room's initial bots at a new table.
  void ResetWithBots(Room& room);
  void SendRoomUpdate(Room& room, bool isGone = false);  // sends the change to players who see the list of rooms
  // Frees the seat if the player doesn't get ready in time, because others may want it.
  void StartSeatTimeout(RoomSeat player);
  void ResetOrDeleteIfNoHumans(Room& room);
  void TellExit(Room& room, int seat, ExitType why, Common::ExitRoomToC::eExitReasonDetail detail = {});
  std::list<Room> rooms_;
  std::set<std::pair<const Channel*, int>> usedRoomNumbers_;  // also those of rooms deleted in the last hour
  int createdBots_ = 0;
};

inline Rooms::RoomSeat FindCallerSeat(Call& call) { return call.server.rooms->FindSeat(call.connection.account); }
Common::ChannelRoomInfo ToChannelRoomInfo(Server& server, const Room& room);

}  // namespace plazio
