// What the tables of all games have in common: players sit down and get ready, bots join, hands start and are paid,
// players leave. Each game derives a class and registers it in its source file, with its message handlers:
//   const TableRegistration<XitoTable> xitoRegistration({.game = Common::XITO, .maxPlayers = 5}, &XitoTable::Bet);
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
  using MessageHandler = std::function<void(Table&, int seat, const std::string& bytes)>;
  Common::GameType game;
  int maxPlayers = 4;
  std::vector<int> roomTypes = {0, 1, 2};  // as numbered by the protocol
  bool HasRoomType(int type) const { return std::ranges::count(roomTypes, type) > 0; }
  bool hasReadyMessage = true;   // false: a player who has the table open is ready for each hand
  bool hasStartButton = true;    // for the boss, unless it is a bot; false: hands start by themselves
  double startDelaySeconds = 2;  // between the last player's getting ready and a hand that starts by itself
  // Clients show the shorter time. The rest allows for the network's delay.
  double turnSeconds = 0, shownTurnSeconds = 0;

  std::function<std::unique_ptr<Table>(Rooms&, Room&)> makeTable = {};
  std::map<std::string, MessageHandler> messageHandlers = {};
  static std::vector<TableKind>& All();
  static const TableKind* Find(const Game& game);  // null: the game is not available
};

class Table {
 public:
  Table(Rooms& rooms, Room& room);
  virtual ~Table() = default;
  const TableKind& kind;

  // ---- for the room
  bool IsInHand(int seat) const { return isPlaying_ && room_.seats[seat] && room_.seats[seat]->isInHand; }
  void OnPlayerEntered(int seat);
  void OnPlayerLeftOrUnready();  // a player has left, or is not ready any more
  void HandleMessage(Call& call, int seat, const std::string& bytes);
  static bool IsTableMessage(const std::string& message);                    // for a table of any game
  static std::map<std::string, TableKind::MessageHandler> CommonHandlers();  // for messages that all games have

  // ---- implemented by each game
  virtual void SendInitialState(int) {}       // to a player who has sat down; most clients ask for it themselves
  virtual void AnnouncePlayer(int seat) = 0;  // to the other players
  virtual void ReplyWithRoom(int seat) = 0;   // replies with the room and the running hand, as the player may see them
  virtual void SendCurrentStep(int) {}        // to a player whose app has loaded the running hand
  virtual void StartHand() = 0;               // with the seats that are in it; the game calls EndHand at its end
  virtual int MinPlayers() const { return 2; }                          // for a hand
  virtual double TurnSeconds() const { return kind.shownTurnSeconds; }  // of the present turn, as clients show it
  virtual void TellTurn() {}       // tells all players whose turn it is and how long it has lasted
  virtual void OnTurnTimeout() {}  // plays for the player whose time is over
  virtual void TellBossCanStart(int seat);

 protected:
  // ---- messages
  void Reply(const Message& message);  // to the message that is being handled
  void TellAll(const Message& message, int except = -1) { rooms_.TellAll(room_, message, except); }
  void TellOne(int seat, const Message& message) { rooms_.TellOne(room_, seat, message); }
  template <class Info> void FillPlayerInfo(Info& info, int index) const;  // the fields that all games have
  template <class Info> void FillRoomInfo(Info& info) const;
  void HandleRoomRequest(int seat);  // the player's app asks for the room and shows it from now on
  void MarkTableOpen(int seat);      // from now on the player gets the table's messages
  void HandleReady(int seat);
  // The boss wants the next hand now. Returns false if this player is not the boss, or too few players are there.
  bool RequestHandStart(int seat);

  // ---- a hand
  // Schedules the table's next step. It is cancelled if another step is scheduled first, or the table is destroyed. A
  // step that fails, for example because the database is locked, is repeated. So it has to read and pay before it
  // changes anything else.
  void ScheduleStep(double seconds, std::function<void()> act);
  void RunAfter(double seconds, std::function<void()> act);  // cancelled only if the table is destroyed
  double BotThinkingSeconds(double least, double most) {
    return std::uniform_real_distribution(least, most)(server_.botRandom);
  }
  // Tells all players whose turn it is and starts its timer. `delay` gives clients time to show what came before. The
  // turn is short if the player is AFK, or is disconnected and has already missed a whole turn. When the player is
  // back, the turn starts again with its full time.
  void StartTimedTurn(int seat, double delay = 0);
  // Checks a client's report that the turn's time is over. The client may still show the short turn, although the turn
  // has started again.
  bool IsTurnTimeOver() const { return server_.Now() - phaseStartedAt_ > TurnSeconds() - 1; }
  int ElapsedPhaseSeconds() const { return static_cast<int>(server_.Now() - phaseStartedAt_); }
  std::vector<int> ShuffledDeck();             // the numbers 0 to 51
  std::optional<PresetDeal> TakePresetDeal();  // set by a test
  std::vector<int> SeatsInHand() const;        // in ascending order
  // Returns the next seat upwards that fits, `seat` itself last, or -1.
  int NextSeat(int seat, const std::function<bool(int)>& fits) const;

  // Something that a player has done for a mission. PayAndRecordHand itself counts played and won hands.
  struct ReachedGoal {
    int seat;
    MissionGoal goal;
  };
  // Returns the debt of one player to another, limited to the gold that the winner had when the hand began, because
  // they could not have lost more. Debts in `before` count towards the limit. Without it, it would pay to play with
  // very little gold, above all against bots.
  Debt LimitedDebt(int from, int to, int64_t gold, const std::vector<Debt>& before = {}) const;
  // Pays the debts in `before`, then those in `debts`, and updates levels and missions. Returns what each seat has won
  // or lost by `debts`. Call it once per hand, before the result is sent, because that shows the new levels.
  std::vector<int64_t> PayAndRecordHand(const std::vector<Debt>& debts, const std::vector<ReachedGoal>& deeds,
                                        const std::vector<Debt>& before = {});
  void EndHand(double shown = 0);  // `shown`: seconds that clients need to show the result

  Rooms& rooms_;
  Server& server_;
  Room& room_;
  int SeatCount() const { return static_cast<int>(room_.seats.size()); }
  bool IsPlaying() const { return isPlaying_; }
  bool IsResultShown() const { return server_.Now() < resultShownUntil_; }
  double phaseStartedAt_ = 0;  // of the present turn, or another phase with a timer

 private:
  template <class M> static void HandleAfkMessage(Table& table, int seat, const std::string& bytes);
  void RestoreFullTurn(int seat);  // when the player is back
  void MarkReady(int seat);
  void ScheduleNextHand();
  void ResetNextHandIfAllReady();    // resets `nextHand_`, unless a seated player is not ready, who may soon be back
  double EarliestReadyTime() const;  // of all players but bots; never: none is ready
  bool CanAddBot() const;            // not in a private room
  bool HasEnoughReadyPlayers() const;
  bool IsWaitingForBoss() const;  // to start the next hand
  // Time until which the next hand waits for players who are not ready. never: only until `nextHand_.latestStart`.
  double ReadyDeadline() const;
  bool IsPrivate() const { return room_.channel->IsForFriends() || !room_.password.empty(); }
  void TryStartHand();
  std::vector<int64_t> RefreshGold();                           // by seat; players may have got some elsewhere
  std::shared_ptr<int> stepNumber_ = std::make_shared<int>(0);  // timers of older steps do nothing
  std::pair<int, int> shortenedTurn_{-1, 0};                    // seat and number of the step that ends the turn
  Call* currentCall_ = nullptr;                                 // the message that is being handled
  bool isPlaying_ = false;
  double resultShownUntil_ = 0;  // by clients; 0: no hand has ended yet
  static constexpr double never = std::numeric_limits<double>::infinity();
  struct {
    double latestStart = never;    // even if some players are not ready
    bool isStartedByBoss = false;  // by the start button; the others have only a few seconds left
  } nextHand_;
  int stepFailures_ = 0;  // of the same step, in a row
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
