// What the tables of every game do: players come and say that they are ready, bots keep them company, a hand begins, is
// paid, and whoever has to go goes. A game derives a class and registers it in its own file, with the messages that it
// takes from its players:
//   const Tables<XitoTable> xitoTables({.game = Common::XITO, .players = 5, .types = {0, 1, 2, 3}}, &XitoTable::Bet);
//   void XitoTable::Bet(int seat, const Xito::BettingToS& bet);
#pragma once
#include <limits>
#include <numeric>

#include "portal/debts.h"
#include "portal/players.h"
#include "portal/rooms.h"

namespace plazio {

class Table;

struct TableKind {
  using Act = std::function<void(Table&, int seat, const std::string& bytes)>;  // on a message
  Common::GameType game;
  int players = 4;                     // at most
  std::vector<int> types = {0, 1, 2};  // of its rooms
  bool HasType(int type) const { return std::ranges::count(types, type) > 0; }
  bool saysReady = true;           // else whoever has opened the table is ready for each hand
  bool bossStarts = true;          // by a button, when he is no bot; else hands begin by themselves
  double pause = 2;                // seconds between the last one who is ready and a hand that begins by itself
  double turn = 0, shownTurn = 0;  // seconds for a turn, and those of them that screens show; the rest is for the line

  std::function<std::unique_ptr<Table>(Rooms&, Room&)> make = {};
  std::map<std::string, Act> messages = {};
  static std::vector<TableKind>& All();
  static const TableKind* Of(const Game& game);  // none: the game is not open
};

class Table {
 public:
  Table(Rooms& rooms, Room& room);
  virtual ~Table() = default;
  const TableKind& kind;

  // ---- for the room
  bool IsInHand(int seat) const { return isPlaying_ && room_.seats[seat] && room_.seats[seat]->plays; }
  void Came(int seat);
  void Left();  // somebody has, or he is not ready any more
  void Hear(Call& call, int seat, const std::string& bytes);
  static bool Knows(const std::string& message);          // of any game
  static std::map<std::string, TableKind::Act> Shared();  // what players of every game say

  // ---- what a game gives
  virtual void Welcome(int) {}              // he has sat down and knows it; most clients ask for the rest themselves
  virtual void Introduce(int seat) = 0;     // to the others: he is new
  virtual void Show(int seat) = 0;          // Reply with the room, the players and a running hand, as he may see it
  virtual void Remind(int) {}               // his screen shows the running hand now; what about its clock?
  virtual void Begin() = 0;                 // a hand of all seats that play; EndHand ends it
  virtual int Needed() const { return 2; }  // for a hand
  virtual double TurnTime() const { return kind.shownTurn; }  // seconds for the present turn, as screens show it
  virtual void TellTurn() {}                                  // to all: whose it is, and how long it has lasted
  virtual void RunOutOfTime() {}                              // whose turn it is: he has said nothing
  virtual void TellBoss(int seat);                            // that he may start the next one

 protected:
  // ---- messages
  void Reply(const Message& message);  // to the player whose message it is about
  void Tell(const Message& message, int except = -1) { rooms_.Tell(room_, message, except); }
  void Tell(int seat, const Message& message) { rooms_.Tell(room_, seat, message); }
  template <class Info> void DescribePlayer(Info& info, int index) const;  // all that the games' records share
  template <class Info> void DescribeRoom(Info& info) const;
  void Open(int seat);   // he has asked for the room: Here and Show
  void Here(int seat);   // from now on he is told what happens
  void Ready(int seat);  // he has said so
  bool Start(int seat);  // he wants the next hand now; false: he may not, or there are too few

  // ---- a hand
  // Something to be done later, unless the table goes on before that, or ends. What fails, as when somebody else locks
  // the database, is tried again: let a step read and pay before it changes anything.
  void Next(double seconds, std::function<void()> act);
  void After(double seconds, std::function<void()> act);  // whatever happens meanwhile, as long as there is the table
  double Think(double least, double most) { return std::uniform_real_distribution(least, most)(hall_.chance); }
  // Somebody's turn. It is short, and clocks say so, for whoever is away or has missed a whole one since he dropped. As
  // soon as he is there again, it begins anew with all of his time.
  void BeginTurn(int seat, double delay = 0);  // in so many seconds, for all that screens show first
  // Whether his screen may say that it is over. Else it means the short one, and has not heard of the new one yet.
  bool CanBeOver() const { return hall_.Now() - phaseBegan_ > TurnTime() - 1; }
  int SecondsGone() const { return static_cast<int>(hall_.Now() - phaseBegan_); }
  std::vector<int> Shuffled();                                          // the numbers of a deck
  std::optional<Deal> WrittenDeal();                                    // by a test
  std::vector<int> InHand() const;                                      // the seats that play it, upwards
  int Following(int seat, const std::function<bool(int)>& fits) const;  // the next one upwards, himself last; or -1

  struct Done {  // for missions; that somebody has played or won, Pay knows
    int seat;
    Deed deed;
  };
  // What one has lost to another: with what he owed him `before` never more than the winner had when the hand began,
  // and could have lost himself. Else a purse of a single stake would win best, above all from bots.
  Debt Lost(int from, int to, int64_t gold, const std::vector<Debt>& before = {}) const;
  // Once in a hand, before its result is told: moves the gold and counts what everybody has done, so that he reads the
  // level that he has now. What was owed `before` comes first. What `debts` have brought or cost everybody comes back.
  std::vector<int64_t> Pay(const std::vector<Debt>& debts, const std::vector<Done>& deeds,
                           const std::vector<Debt>& before = {});
  void EndHand(double shown = 0);  // the result is out, and takes so many seconds on the screens

  Rooms& rooms_;
  Hall& hall_;
  Room& room_;
  int SeatCount() const { return static_cast<int>(room_.seats.size()); }
  bool IsPlaying() const { return isPlaying_; }
  bool IsResultShown() const { return hall_.Now() < shownUntil_; }
  double phaseBegan_ = 0;  // a turn, or whatever else has a clock

 private:
  template <class M> static void Away(Table& table, int seat, const std::string& bytes);
  void GiveBackTurn(int seat);  // he is there again
  void BecomeReady(int seat);
  void PlanHand();              // the next one
  void EndPatience();           // unless somebody is missing, who may only have gone for a moment
  double FirstReady() const;    // since when a player is; never: nobody is
  bool LacksBots() const;       // none come where players are invited
  bool CanBegin() const;        // enough are ready for a hand
  bool BossDecides() const;     // when it begins
  double EndOfWaiting() const;  // for the others; never: that is for the patience of those who are ready
  bool IsForInvited() const { return room_.channel->IsForFriends() || !room_.password.empty(); }
  void BeginHand();
  std::vector<int64_t> ReadGold();  // of each seat; he may have got some elsewhere
  std::shared_ptr<int> steps_ = std::make_shared<int>(0);
  std::pair<int, int> shortTurn_{-1, 0};  // whose it is, and the step that ends it
  Call* call_ = nullptr;                  // the message that is being answered
  bool isPlaying_ = false;
  double shownUntil_ = 0;  // the last hand's result; 0: there was none
  static constexpr double never = std::numeric_limits<double>::infinity();
  struct {                   // of those who are ready for the next one
    double end = never;      // then it begins, whatever the others do
    bool isStarted = false;  // the boss has said so: then it is short
  } patience_;
  int failures_ = 0;  // of the same step
};

template <class T> struct Tables {
  template <class... Acts> explicit Tables(TableKind kind, Acts... acts) {
    kind.make = [](Rooms& rooms, Room& room) { return std::make_unique<T>(rooms, room); };
    kind.messages = Table::Shared();
    (Take(kind, acts), ...);
    TableKind::All().push_back(std::move(kind));
  }

 private:
  template <class M> static void Take(TableKind& kind, void (T::*act)(int seat, const M&)) {
    kind.messages[WireName<M>()] = [act](Table& table, int seat, const std::string& bytes) {
      (static_cast<T&>(table).*act)(seat, Parse<M>(bytes));
    };
  }
};

template <class Info> void Table::DescribePlayer(Info& info, int index) const {
  const Seat& seat = *room_.seats[index];
  info.set_seat_index(index);
  info.set_user_id(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_plazio_id(seat.player.plazioId);
  Portray(hall_, seat.player, info);
  info.set_player_type(!isPlaying_ || seat.plays ? 1 : 2);
  info.set_is_exit_reserve(seat.leaves);
  info.set_device_type(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_is_disconnect(seat.isDropped);
}

template <class Info> void Table::DescribeRoom(Info& info) const {
  info.set_channel_type(room_.channel->type);
  info.set_channel_no(room_.channel->index);
  info.set_room_id(room_.Id());
  info.set_room_no(room_.number);
  info.set_password(room_.password);
  info.set_room_type(room_.type);
  info.set_player_count(room_.Count());
  info.set_seed_money(room_.stake);
  info.set_room_owner_seat_index(room_.owner);
  info.set_boss_seat_index(room_.boss);
}

}  // namespace plazio
