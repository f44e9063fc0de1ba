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
  using MessageHandler = std::function<void(Table&, int seat, const std::string& bytes)>;  // on a message
  Common::GameType game;
  int maxPlayers = 4;                      // at most
  std::vector<int> roomTypes = {0, 1, 2};  // of its rooms
  bool HasType(int type) const { return std::ranges::count(roomTypes, type) > 0; }
  bool hasReadyMessage = true;   // else whoever has opened the table is ready for each hand
  bool hasStartButton = true;    // by a button, when he is no bot; else hands begin by themselves
  double startDelaySeconds = 2;  // seconds between the last one who is ready and a hand that begins by itself
  double turnSeconds = 0,
         shownTurnSeconds = 0;  // seconds for a turn, and those of them that screens show; the rest is for the line

  std::function<std::unique_ptr<Table>(Rooms&, Room&)> makeTable = {};
  std::map<std::string, MessageHandler> messageHandlers = {};
  static std::vector<TableKind>& All();
  static const TableKind* Of(const Game& game);  // none: the game is not open
};

class Table {
 public:
  Table(Rooms& rooms, Room& room);
  virtual ~Table() = default;
  const TableKind& kind;

  // ---- for the room
  bool IsInHand(int seat) const { return isPlaying_ && room_.seats[seat] && room_.seats[seat]->isInHand; }
  void OnPlayerEntered(int seat);
  void Left();  // somebody has, or he is not ready any more
  void HandleMessage(Call& call, int seat, const std::string& bytes);
  static bool IsTableMessage(const std::string& message);                    // of any game
  static std::map<std::string, TableKind::MessageHandler> CommonHandlers();  // what players of every game say

  // ---- what a game gives
  virtual void SendInitialState(int) {}       // he has sat down and knows it; most clients ask for the rest themselves
  virtual void AnnouncePlayer(int seat) = 0;  // to the others: he is new
  virtual void Show(int seat) = 0;            // Reply with the room, the players and a running hand, as he may see it
  virtual void SendRemainingTime(int) {}      // his screen shows the running hand now; what about its clock?
  virtual void StartHand() = 0;               // a hand of all seats that play; EndHand ends it
  virtual int MinPlayers() const { return 2; }  // for a hand
  virtual double TurnSeconds() const {
    return kind.shownTurnSeconds;
  }                                         // seconds for the present turn, as screens show it
  virtual void TellTurn() {}                // to all: whose it is, and how long it has lasted
  virtual void OnTurnTimeout() {}           // whose turn it is: he has said nothing
  virtual void TellBossCanStart(int seat);  // that he may start the next one

 protected:
  // ---- messages
  void Reply(const Message& message);  // to the player whose message it is about
  void TellAll(const Message& message, int except = -1) { rooms_.TellAll(room_, message, except); }
  void TellOne(int seat, const Message& message) { rooms_.TellOne(room_, seat, message); }
  template <class Info> void FillPlayerInfo(Info& info, int index) const;  // all that the games' records share
  template <class Info> void FillRoomInfo(Info& info) const;
  void Open(int seat);           // he has asked for the room: Here and Show
  void MarkTableOpen(int seat);  // from now on he is told what happens
  void HandleReady(int seat);    // he has said so
  bool StartByBoss(int seat);    // he wants the next hand now; false: he may not, or there are too few

  // ---- a hand
  // Something to be done later, unless the table goes on before that, or ends. What fails, as when somebody else locks
  // the database, is tried again: let a step read and pay before it changes anything.
  void Next(double seconds, std::function<void()> act);
  void After(double seconds, std::function<void()> act);  // whatever happens meanwhile, as long as there is the table
  double BotThinkingSeconds(double least, double most) {
    return std::uniform_real_distribution(least, most)(server_.botRandom);
  }
  // Somebody's turn. It is short, and clocks say so, for whoever is away or has missed a whole one since he dropped. As
  // soon as he is there again, it begins anew with all of his time.
  void StartTurnTimer(int seat, double delay = 0);  // in so many seconds, for all that screens show first
  // Whether his screen may say that it is over. Else it means the short one, and has not heard of the new one yet.
  bool IsTurnTimeOver() const { return server_.Now() - phaseStartedAt_ > TurnSeconds() - 1; }
  int PhaseSeconds() const { return static_cast<int>(server_.Now() - phaseStartedAt_); }
  std::vector<int> ShuffledDeck();                                     // the numbers of a deck
  std::optional<PresetDeal> TakePresetDeal();                          // by a test
  std::vector<int> SeatsInHand() const;                                // the seats that play it, upwards
  int NextSeat(int seat, const std::function<bool(int)>& fits) const;  // the next one upwards, himself last; or -1

  struct ReachedGoal {  // for missions; that somebody has played or won, Pay knows
    int seat;
    MissionGoal goal;
  };
  // What one has lost to another: with what he owed him `before` never more than the winner had when the hand began,
  // and could have lost himself. Else a purse of a single stake would win best, above all from bots.
  Debt LimitedDebt(int from, int to, int64_t gold, const std::vector<Debt>& before = {}) const;
  // Once in a hand, before its result is told: moves the gold and counts what everybody has done, so that he reads the
  // level that he has now. What was owed `before` comes first. What `debts` have brought or cost everybody comes back.
  std::vector<int64_t> PayAndRecordHand(const std::vector<Debt>& debts, const std::vector<ReachedGoal>& deeds,
                                        const std::vector<Debt>& before = {});
  void EndHand(double shown = 0);  // the result is out, and takes so many seconds on the screens

  Rooms& rooms_;
  Server& server_;
  Room& room_;
  int SeatCount() const { return static_cast<int>(room_.seats.size()); }
  bool IsPlaying() const { return isPlaying_; }
  bool IsResultShown() const { return server_.Now() < resultShownUntil_; }
  double phaseStartedAt_ = 0;  // a turn, or whatever else has a clock

 private:
  template <class M> static void HandleAfkMessage(Table& table, int seat, const std::string& bytes);
  void RestoreFullTurn(int seat);  // he is there again
  void MarkReady(int seat);
  void ScheduleNextHand();             // the next one
  void EndPatience();                  // unless somebody is missing, who may only have gone for a moment
  double EarliestReadyTime() const;    // since when a player is; never: nobody is
  bool CanAddBot() const;              // none come where players are invited
  bool HasEnoughReadyPlayers() const;  // enough are ready for a hand
  bool IsWaitingForBoss() const;       // when it begins
  double ReadyDeadline() const;        // for the others; never: that is for the patience of those who are ready
  bool IsPrivate() const { return room_.channel->IsForFriends() || !room_.password.empty(); }
  void TryStartHand();
  std::vector<int64_t> RefreshGold();  // of each seat; he may have got some elsewhere
  std::shared_ptr<int> stepNumber_ = std::make_shared<int>(0);
  std::pair<int, int> shortenedTurn_{-1, 0};  // whose it is, and the step that ends it
  Call* currentCall_ = nullptr;               // the message that is being answered
  bool isPlaying_ = false;
  double resultShownUntil_ = 0;  // the last hand's result; 0: there was none
  static constexpr double never = std::numeric_limits<double>::infinity();
  struct {                         // of those who are ready for the next one
    double latestStart = never;    // then it begins, whatever the others do
    bool isStartedByBoss = false;  // the boss has said so: then it is short
  } nextHand_;
  int stepFailures_ = 0;  // of the same step
};

template <class T> struct TableRegistration {
  template <class... Acts> explicit TableRegistration(TableKind kind, Acts... acts) {
    kind.makeTable = [](Rooms& rooms, Room& room) { return std::make_unique<T>(rooms, room); };
    kind.messageHandlers = Table::CommonHandlers();
    (AddMessageHandler(kind, acts), ...);
    TableKind::All().push_back(std::move(kind));
  }

 private:
  template <class M> static void AddMessageHandler(TableKind& kind, void (T::*act)(int seat, const M&)) {
    kind.messageHandlers[WireName<M>()] = [act](Table& table, int seat, const std::string& bytes) {
      (static_cast<T&>(table).*act)(seat, Parse<M>(bytes));
    };
  }
};

template <class Info> void Table::FillPlayerInfo(Info& info, int index) const {
  const Seat& seat = *room_.seats[index];
  info.set_seat_index(index);
  info.set_user_id(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_plazio_id(seat.player.plazioId);
  FillPublicProfile(server_, seat.player, info);
  info.set_player_type(!isPlaying_ || seat.isInHand ? 1 : 2);
  info.set_is_exit_reserve(seat.leavesAfterHand);
  info.set_device_type(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_is_disconnect(seat.isDisconnected);
}

template <class Info> void Table::FillRoomInfo(Info& info) const {
  info.set_channel_type(room_.channel->type);
  info.set_channel_no(room_.channel->index);
  info.set_room_id(room_.Id());
  info.set_room_no(room_.number);
  info.set_password(room_.password);
  info.set_room_type(room_.type);
  info.set_player_count(room_.PlayerCount());
  info.set_seed_money(room_.stake);
  info.set_room_owner_seat_index(room_.ownerSeat);
  info.set_boss_seat_index(room_.bossSeat);
}

}  // namespace plazio
