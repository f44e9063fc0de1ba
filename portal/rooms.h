// Rooms and who sits in them. What is played there, a table does: see table.h.
#pragma once
#include <list>

#include "portal/channels.h"
#include "portal/hall.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

class Table;

struct Seat {
  Account player;        // of a bot: one that no database knows
  bool isHere = false;   // has opened the table, and may be sent what happens there
  bool isReady = false;  // for the next hand
  double readySince = 0;
  bool seesHand = false;  // has opened the table in mid-hand, and not yet said that he is ready to see it
  bool plays = false;     // in this hand
  bool leaves = false;    // after it
  bool isPutOut = false;  // the same, and he cannot take it back
  bool isAway = false;
  bool isDropped = false;          // or his app sleeps; until he has opened the table again
  bool isAsleep = false;           // dropped so: he has a line all the same
  bool hasMissedTurn = false;      // one has begun since he has dropped
  double awaitedSince = 0;         // 0: he has said that he is ready, now or for the next hand
  int missed = 0;                  // hands in a row that have begun without him
  int64_t won = 0;                 // in this hand; lost below 0
  std::set<int64_t> likedBy = {};  // of a bot, which no database knows: accounts
  bool IsBot() const { return !player.id; }
};

struct Room {
  const Channel* channel = nullptr;
  int number = 0, type = 0;
  int64_t stake = 0;
  bool betsItself = false;  // the first round of Xi to
  std::string password;
  int standingBots = 0;  // 0: a player has made the room, and it ends with its last player
  std::vector<std::optional<Seat>> seats;
  int owner = -1, boss = -1;  // the boss may start the next hand
  bool isKnown = false;       // to those who look at the channel's rooms
  std::set<int64_t> putOut;   // accounts that its owner does not want back; until he goes, or invites them
  std::unique_ptr<Table> table;

  std::string Id() const { return channel->id + '#' + std::to_string(number); }
  int Count() const {
    return static_cast<int>(std::ranges::count_if(seats, [](auto& seat) { return !!seat; }));
  }
  bool HasHuman() const {
    return std::ranges::any_of(seats, [](auto& seat) { return seat && !seat->IsBot(); });
  }
  bool IsFull() const { return Count() == int(seats.size()); }
  bool IsOpen() const { return password.empty() && !IsFull(); }  // to strangers
  bool Fits(int wantedType, int64_t wantedStake) const { return type == wantedType && stake == wantedStake; }
};

class Rooms {
 public:
  explicit Rooms(Hall& hall);
  ~Rooms();

  Room* Find(std::string_view id);
  struct Found {
    Room* room = nullptr;
    int seat = -1;
    explicit operator bool() const { return room; }
    Seat& operator*() const { return *room->seats[seat]; }
  };
  Found Of(int64_t account);  // where he sits
  bool IsInHand(int64_t account);
  Found OfBot(std::string_view plazioId);
  static bool IsBot(std::string_view plazioId) { return plazioId.starts_with('B'); }  // also one that has left

  Room& Make(const Channel& channel, int type, int64_t stake, int size, const std::string& password);
  int Sit(Room& room, Account player);  // at which seat
  void SitBot(Room& room);
  enum Why { Gone = 1, Reserved = 2, Stays = 3, NoMoney = 4 };  // as the client knows them
  void Leave(Room& room, int seat, Why why = Gone, bool isPutOut = false);
  void AskToLeave(Found player);
  void PutOut(Found player);                       // by the room's owner
  void Drop(Found player, bool isAsleep = false);  // his line is lost, or his app sleeps
  // Or had one a moment ago, and is dialling again. From another game's app he cannot come back.
  bool HasLine(const Room& room, const Seat& seat);
  void EndHand(Room& room);                         // whoever wanted to go, has to, or is not there any more, goes
  void DismissAway(Room& room);                     // whose apps say that nobody touches them
  void Clear(Room& room);                           // everybody goes: its table cannot go on
  void Hear(Call& call, const std::string& bytes);  // a message that no service knows is for his table

  void Tell(Room& room, const Message& message, int except = -1);
  void Tell(Room& room, int seat, const Message& message);
  std::vector<const Room*> In(const Channel& channel) const;
  int CountIn(const Channel& channel) const;  // players, at tables or not
  Hall& hall;

 private:
  void Stand(const Channel& channel, int type, int64_t stake, int bots);
  void KeepOpen(const Channel& channel, int type, int64_t stake);  // there is always a seat for a stranger
  void Fill(Room& room);                                           // as a standing room is without players
  void Changed(Room& room, bool isGone = false);                   // tells those who look at the channel's rooms
  void Await(Found player);                                        // not for ever: others want to sit there
  void EndIfDeserted(Room& room);
  void TellOfExit(Room& room, int seat, Why why, Common::ExitRoomToC::eExitReasonDetail detail = {});
  std::list<Room> rooms_;
  std::set<std::pair<const Channel*, int>> numbers_;  // of rooms that are there, or were a short time ago
  int bots_ = 0;
};

inline Rooms::Found SeatOf(Call& call) { return call.hall.rooms->Of(call.visit.account); }  // of him who asks
Common::ChannelRoomInfo Describe(Hall& hall, const Room& room);

}  // namespace plazio
