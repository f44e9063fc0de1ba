// Rooms and who sits in them. What is played there, a table does: see table.h.
#pragma once
#include <list>

#include "portal/channels.h"
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

class Table;

struct Seat {
  Account player;             // of a bot: one that no database knows
  bool hasTableOpen = false;  // has opened the table, and may be sent what happens there
  bool isReady = false;       // for the next hand
  double readySince = 0;
  bool isLoadingHand = false;    // has opened the table in mid-hand, and not yet said that he is ready to see it
  bool isInHand = false;         // in this hand
  bool leavesAfterHand = false;  // after it
  bool isKicked = false;         // the same, and he cannot take it back
  bool isAfk = false;
  bool isDisconnected = false;     // or his app sleeps; until he has opened the table again
  bool isAppPaused = false;        // dropped so: he has a line all the same
  bool hasMissedTurn = false;      // one has begun since he has dropped
  double notReadySince = 0;        // 0: he has said that he is ready, now or for the next hand
  int missedHands = 0;             // hands in a row that have begun without him
  int64_t goldChange = 0;          // in this hand; lost below 0
  std::set<int64_t> likedBy = {};  // of a bot, which no database knows: accounts
  bool IsBot() const { return !player.id; }
};

struct Room {
  const Channel* channel = nullptr;
  int number = 0, type = 0;
  int64_t stake = 0;
  bool isFirstRoundAutomatic = false;  // the first round of Xi to
  std::string password;
  int initialBots = 0;  // 0: a player has made the room, and it ends with its last player
  std::vector<std::optional<Seat>> seats;
  int ownerSeat = -1, bossSeat = -1;  // the boss may start the next hand
  bool isAnnounced = false;           // to those who look at the channel's rooms
  std::set<int64_t> kickedAccounts;   // accounts that its owner does not want back; until he goes, or invites them
  std::unique_ptr<Table> table;

  std::string Id() const { return channel->id + '#' + std::to_string(number); }
  int PlayerCount() const {
    return static_cast<int>(std::ranges::count_if(seats, [](auto& seat) { return !!seat; }));
  }
  bool HasHuman() const {
    return std::ranges::any_of(seats, [](auto& seat) { return seat && !seat->IsBot(); });
  }
  bool IsFull() const { return PlayerCount() == int(seats.size()); }
  bool IsJoinable() const { return password.empty() && !IsFull(); }  // to strangers
  bool Fits(int wantedType, int64_t wantedStake) const { return type == wantedType && stake == wantedStake; }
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
  RoomSeat Of(int64_t account);  // where he sits
  bool IsInHand(int64_t account);
  RoomSeat FindBot(std::string_view plazioId);
  static bool IsBot(std::string_view plazioId) { return plazioId.starts_with('B'); }  // also one that has left

  Room& Make(const Channel& channel, int type, int64_t stake, int size, const std::string& password);
  int Sit(Room& room, Account player);  // at which seat
  void AddBot(Room& room);
  enum ExitType { Immediate = 1, AfterHand = 2, Cancelled = 3, NoMoney = 4 };  // as the client knows them
  void Leave(Room& room, int seat, ExitType why = Immediate, bool isPutOut = false);
  void HandleLeaveRequest(RoomSeat player);
  void Kick(RoomSeat player);                                     // by the room's owner
  void MarkDisconnected(RoomSeat player, bool isAsleep = false);  // his line is lost, or his app sleeps
  // Or had one a moment ago, and is dialling again. From another game's app he cannot come back.
  bool IsConnectedOrReconnecting(const Room& room, const Seat& seat);
  void RemovePlayersAfterHand(Room& room);  // whoever wanted to go, has to, or is not there any more, goes
  void RemoveAfkPlayers(Room& room);        // whose apps say that nobody touches them
  void Clear(Room& room);                   // everybody goes: its table cannot go on
  void HandleMessage(Call& call, const std::string& bytes);  // a message that no service knows is for his table

  void TellAll(Room& room, const Message& message, int except = -1);
  void TellOne(Room& room, int seat, const Message& message);
  std::vector<const Room*> In(const Channel& channel) const;
  int PlayerCount(const Channel& channel) const;  // players, at tables or not
  Server& server;

 private:
  void CreateBotRoom(const Channel& channel, int type, int64_t stake, int bots);
  void EnsureJoinableRoom(const Channel& channel, int type, int64_t stake);  // there is always a seat for a stranger
  void ResetWithBots(Room& room);                                            // as a standing room is without players
  void Changed(Room& room, bool isGone = false);  // tells those who look at the channel's rooms
  void StartSeatTimeout(RoomSeat player);         // not for ever: others want to sit there
  void ResetOrDeleteIfNoHumans(Room& room);
  void TellOfExit(Room& room, int seat, ExitType why, Common::ExitRoomToC::eExitReasonDetail detail = {});
  std::list<Room> rooms_;
  std::set<std::pair<const Channel*, int>> usedRoomNumbers_;  // of rooms that are there, or were a short time ago
  int createdBots_ = 0;
};

inline Rooms::RoomSeat CallerSeat(Call& call) {
  return call.server.rooms->Of(call.connection.account);
}  // of him who asks
Common::ChannelRoomInfo ToChannelRoomInfo(Server& server, const Room& room);

}  // namespace plazio
