// Rooms and who sits in them. What is played there, a table does; each game has one of its own.
#pragma once
#include <array>
#include <list>

#include "portal/channels.h"
#include "portal/hall.h"

namespace plazio {

struct Seat {
  Account player;        // of a bot: one that no database knows
  bool isHere = false;   // has asked for the room, and may be sent what happens there
  bool isReady = false;  // for the next hand
  bool leaves = false, isAway = false;
  bool isDropped = false;   // until he has asked for the room again
  double awaitedSince = 0;  // 0: he has said that he is ready, now or for the next hand
  bool IsBot() const { return !player.id; }
};

class Table {
 public:
  virtual ~Table() = default;
  virtual void Came(int seat) = 0;            // the others hear of it
  virtual void Left() = 0;                    // somebody has, or he is not ready any more
  virtual bool IsInHand(int seat) const = 0;  // then he leaves after it
};

struct Room {
  const Channel* channel = nullptr;
  int number = 0, type = 0, size = 4;
  int64_t stake = 0;
  std::string password;
  int standingBots = 0;  // 0: a player has made the room, and it ends with its last player
  std::array<std::optional<Seat>, 4> seats;
  int owner = -1, boss = -1;  // the boss may start the next hand
  std::unique_ptr<Table> table;

  std::string Id() const { return channel->id + '#' + std::to_string(number); }
  int Count() const {
    return static_cast<int>(std::ranges::count_if(seats, [](auto& seat) { return !!seat; }));
  }
  bool HasHuman() const {
    return std::ranges::any_of(seats, [](auto& seat) { return seat && !seat->IsBot(); });
  }
  bool IsFull() const { return Count() >= size; }
};

class Rooms {
 public:
  explicit Rooms(Hall& hall);

  Room* Find(std::string_view id);
  struct Found {
    Room* room = nullptr;
    int seat = -1;
    explicit operator bool() const { return room; }
    Seat& operator*() const { return *room->seats[seat]; }
  };
  Found Of(int64_t account);  // where he sits

  Room& Make(const Channel& channel, int type, int64_t stake, int size, const std::string& password);
  void Sit(Room& room, Account player);
  void SitBot(Room& room);
  enum Why { Gone = 1, Reserved = 2, Stays = 3, NoMoney = 4 };  // as the client knows them
  void Leave(Room& room, int seat, Why why = Gone);
  void AskToLeave(Found player);
  void EndHand(Room& room);  // whoever wanted to go, has to, or is not there any more, goes

  void Tell(Room& room, const Message& message, int except = -1);
  void Tell(Room& room, int seat, const Message& message);
  std::vector<const Room*> In(const Channel& channel) const;
  int CountIn(const Channel& channel) const;  // players, at tables or not
  Hall& hall;

 private:
  void Fill(Room& room);                    // as a standing room is without players
  void Changed(const Room& room, int how);  // 0 added, 1 changed, 2 removed
  void Drop(const Session& session);
  void Await(Found player);  // not for ever: others want to sit there
  void EndIfDeserted(Room& room);
  std::list<Room> rooms_;
  int bots_ = 0;
};

Common::ChannelRoomInfo Describe(const Room& room);

std::unique_ptr<Table> MakeTienlenTable(Rooms& rooms, Room& room);
void OfferTienlen(Hall& hall, std::shared_ptr<Rooms> rooms);

}  // namespace plazio
