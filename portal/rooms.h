// Rooms and the players in them. Each room has a table, which runs the game (table.h).
#pragma once
#include <list>

#include "portal/channels.h"
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

class Table;

struct Seat {
  // A copy of the account. The gold is loaded again for each hand. The accounts of bots are not in the database.
  Account player;
  bool hasTableOpen = false;   // the player's app shows the table and receives its messages
  bool isReady = false;        // for the next hand; only valid between hands
  double becameReadyAt = 0;    // seconds by Server::Now; only valid while the player is ready
  bool isLoadingHand = false;  // the table was opened during a hand, and the app can't show the hand yet
  bool isInHand = false;
  bool leavesAfterHand = false;
  bool isKicked = false;  // the room's owner removed the player, who can't cancel leaving
  // Reported by the player's app. Also set before a player is removed for not being ready, so that they see the reason.
  bool isAfk = false;
  bool mustReopenTable = false;  // because the player was disconnected or paused the app
  bool isAppPaused = false;      // the app is in the background; its connection may still be open
  // The player was disconnected or had paused the app when their last turn started. If they stay away, their next turns
  // are short. False again when the player opens the table.
  bool hadTurnWhileDisconnected = false;
  double readyTimeoutStartedAt = 0;   // by Server::Now; 0 if the player has no time limit for getting ready
  int consecutiveHandsSatOut = 0;     // hands that started without this player
  int64_t settledGoldChange = 0;      // the player's win or loss in this hand; 0 until the hand is paid
  std::set<int64_t> botLikedBy = {};  // accounts that like this bot; likes for humans are in the database
  bool IsBot() const { return !player.id; }
};

struct Room {
  const Channel* channel = nullptr;
  int number = 0;  // unique in the channel
  int type = 0;    // depends on the game, see protocol/room_types.h
  int64_t stake = 0;
  bool hasAutomaticFirstBets = false;  // the table places the bets of the first round (Xi to)
  std::string password;
  int botsAfterReset = 0;  // 0 if a player created the room, which is then deleted when the last player leaves
  std::vector<std::optional<Seat>> seats;
  int ownerSeat = -1;                 // of the player who may kick others
  int bossSeat = -1;                  // of the player who may start the next hand
  bool isAnnouncedInChannel = false;  // the room was sent to the players in the channel
  std::set<int64_t> kickedAccounts;   // can't come back until the owner leaves or invites them
  std::unique_ptr<Table> table;

  std::string Id() const { return channel->id + '#' + std::to_string(number); }
  int PlayerCount() const {
    return static_cast<int>(std::ranges::count_if(seats, [](auto& seat) { return seat.has_value(); }));
  }
  bool HasHuman() const {
    return std::ranges::any_of(seats, [](auto& seat) { return seat && !seat->IsBot(); });
  }
  bool IsFull() const { return PlayerCount() == int(seats.size()); }
  bool IsJoinableWithoutPassword() const { return password.empty() && !IsFull(); }
  bool HasTypeAndStake(int wantedType, int64_t wantedStake) const { return type == wantedType && stake == wantedStake; }
};

class Rooms {
 public:
  explicit Rooms(Server& server);
  ~Rooms();

  Room* Find(std::string_view id);
  struct RoomSeat {  // a seat and its room; converts to false if there is none
    Room* room = nullptr;
    int seat = -1;
    explicit operator bool() const { return room; }
    Seat& operator*() const { return *room->seats[seat]; }
    Seat* operator->() const { return &*room->seats[seat]; }
  };
  RoomSeat FindSeat(int64_t account);
  bool IsInHand(int64_t account);
  RoomSeat FindBot(std::string_view plazioId);
  static bool IsBotId(std::string_view plazioId) { return plazioId.starts_with('B'); }  // also for a bot that has left

  // The new room is empty. The caller must add a player, because a room is deleted only when its last player leaves.
  Room& CreateRoom(const Channel& channel, int roomType, int64_t stake, int seatCount, const std::string& password);
  // Returns the number of the seat. The room must not be full. Its first human player becomes owner and boss.
  int AddPlayerToFreeSeat(Room& room, Account player);
  void AddBot(Room& room);
  // The values of the protocol. LeaveCancelled takes back an earlier AfterHand.
  enum ExitType { Immediate = 1, AfterHand = 2, LeaveCancelled = 3, NoMoney = 4 };
  // Frees the seat immediately, even during a hand. `type` and `isKicked` only tell the players the reason.
  void RemovePlayer(Room& room, int seat, ExitType type = Immediate, bool isKicked = false);
  // Removes a player who asks to leave. During a hand, waits until its end. A second request cancels the first.
  void HandleLeaveRequest(RoomSeat player);
  // Removes the player at the owner's request. During a hand, waits until its end. The player can't come back until the
  // owner leaves or invites them.
  void Kick(RoomSeat player);
  // Tells the others that the player is disconnected. A player who is in no hand is no longer ready, and loses the seat
  // if they are not ready again in time.
  void HandleDisconnect(RoomSeat player);
  void HandleAppPause(RoomSeat player);  // also counts as a disconnect
  // A connection counts only if its app offers the room's game. A disconnected player is expected back for 10 s.
  bool IsConnectedOrExpectedBack(const Room& room, const Seat& seat);
  // Removes players who asked to leave, were kicked, are disconnected and not expected back, never play, or have too
  // little gold. The others lose their seat if they are not ready for the next hand in time. Bots with little gold get
  // more.
  void RemoveLeaversAfterHand(Room& room);
  void RemoveAfkPlayers(Room& room);
  void RemoveAllHumans(Room& room);  // called when the table can't go on
  // Passes a message that no service handles to the caller's table. If the caller has no seat but their app is opening
  // a table, makes the app leave it.
  void PassMessageToTable(Call& call, const std::string& bytes);

  void TellAll(Room& room, const Message& message, int exceptSeat = -1);  // calls TellOne for each player
  // Sends nothing if the player's app does not show the table.
  void TellOne(Room& room, int seat, const Message& message);
  std::vector<const Room*> RoomsIn(const Channel& channel) const;
  int PlayerCount(const Channel& channel) const;  // counts players with and without a seat, and bots
  Server& server;

 private:
  void CreateRoomWithBots(const Channel& channel, int roomType, int64_t stake, int botCount);
  // Creates a room with bots unless a stranger can already join a room with this type and stake.
  void EnsureJoinableRoom(const Channel& channel, int roomType, int64_t stake);
  void ResetWithBots(Room& room);
  // Sends the room's current state to the players in its channel, who see the list of rooms.
  void SendRoomUpdateToChannel(Room& room);
  enum RoomUpdateType { Added, Changed, Removed };  // the values of the protocol
  void SendRoomUpdateToChannel(const Room& room, RoomUpdateType type);
  // Removes the player if they don't get ready in time, because others may want the seat.
  void StartReadyTimeout(RoomSeat player);
  // Does nothing while humans are in the room. Deletes a room that a player created. Resets a room that the portal
  // created, but deletes it if it has no password and strangers can join another such room with its type and stake.
  void DeleteOrResetIfNoHumans(Room& room);
  // Tells the players at the table that one of them leaves, will leave or stays.
  void TellAllExitStatus(Room& room, int seat, ExitType type,
                         Common::ExitRoomToC::eExitReasonDetail reason = Common::ExitRoomToC::REASON_NONE);
  std::list<Room> rooms_;
  std::set<std::pair<const Channel*, int>> reservedRoomNumbers_;  // includes those of rooms deleted in the last hour
  int nextBotNumber_ = 0;                                         // for the next bot's id and name
};

// Returns the seat of the player who sent the message, if they are at a table.
inline Rooms::RoomSeat FindCallerSeat(Call& call) {
  return call.server.rooms->FindSeat(call.connection.authenticatedAccount);
}
Common::ChannelRoomInfo ToChannelRoomInfo(Server& server, const Room& room);

}  // namespace plazio
