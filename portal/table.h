// What the tables of all games have in common: players sit down and get ready, bots join, hands start and are paid, and
// players leave. Each game derives a class and registers it with its message handlers in its source file:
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

// What differs between the tables of the games.
struct TableKind {
  using MessageHandler = std::function<void(Table&, int seat, const std::string& bytes)>;
  Common::GameType game;
  int maxPlayers = 4;
  std::vector<int> roomTypes = {0, 1, 2};  // see protocol/room_types.h
  std::function<int(int roomType)> minPlayers = [](int) { return 2; };
  bool HasRoomType(int type) const { return std::ranges::count(roomTypes, type) > 0; }
  bool needsReadyMessage = true;  // if false, a player is ready for each hand while the table is open in their app
  bool canBossDelayStart = true;  // hands wait up to 30 s for a human boss (Room::bossSeat) to press the start button
  double startDelaySeconds = 2;   // before a hand starts by itself, after the last player gets ready
  double turnSeconds = 0;         // longer than `shownTurnSeconds`, to allow for the network's delay
  double shownTurnSeconds = 0;    // the time for a turn that clients show, unless ShownTurnSeconds is overridden

  std::function<std::unique_ptr<Table>(Rooms&, Room&)> makeTable = {};
  std::map<std::string, MessageHandler> messageHandlers = {};  // by wire name
  static std::vector<TableKind>& All();
  static const TableKind* Find(const Game& game);  // null if the portal has no table for this game
};

class Table {
 public:
  Table(Rooms& rooms, Room& room);
  virtual ~Table() = default;
  const TableKind& kind;

  // ---- called by the room
  bool IsInHand(int seat) const { return isPlaying_ && room_.seats[seat] && room_.seats[seat]->isInHand; }
  // Announces the new player to the others and reschedules the next hand. PushTableState is called later, after the
  // reply to the new player's request for a seat.
  void OnPlayerEntered(int seat);
  void OnPlayerLeftOrUnready();
  void HandleMessage(Call& call, int seat, const std::string& bytes);
  static bool IsTableMessage(const std::string& wireName);
  static std::map<std::string, TableKind::MessageHandler> CommonHandlers();  // by wire name; each game adds its own

  // ---- implemented by each game
  // Sends the table's state to a player who just sat down. Does nothing in most games, whose clients request the state.
  virtual void PushTableState(int /*seat*/) {}
  // The reset clears the game's data about the seat's previous player.
  virtual void ResetSeatAndAnnouncePlayer(int seat) = 0;
  virtual void ReplyWithTableState(int seat) = 0;  // leaves out the cards that this player may not see
  // Called when a player's app finishes loading a hand in progress. Sends what the hand is waiting for, such as a turn.
  virtual void SendCurrentStep(int /*seat*/) {}
  // Starts a hand with the players in SeatsInHand. The game has to call EndHand when the hand is over.
  virtual void StartHand() = 0;
  // Returns how long clients show the current turn.
  virtual double ShownTurnSeconds() const { return kind.shownTurnSeconds; }
  virtual void TellTurn() {}       // tells all players whose turn it is and how long it has lasted
  virtual void OnTurnTimeout() {}  // plays for the player whose turn timed out

 protected:
  static constexpr int hiddenCardNumber = -1;  // sent in place of a card that the receiver may not see

  // ---- messages
  void Reply(const Message& message);  // answers the message that is being handled
  void TellAll(const Message& message, int exceptSeat = -1) { rooms_.TellAll(room_, message, exceptSeat); }
  // Like TellAll, sends nothing to a player whose app does not show the table.
  void TellOne(int seat, const Message& message) { rooms_.TellOne(room_, seat, message); }
  template <class Info> void FillPlayerInfo(Info& info, int seatIndex) const;  // the fields that all games have
  template <class Info> void FillRoomInfo(Info& info) const;
  // Handles the request that apps send when they open the table. In games without a ready message, it also means that
  // the player is ready.
  void OpenTableAndSendState(int seat);
  // Records that the player's app shows the table. From now on, the player gets the table's messages. If the player was
  // disconnected, the others are told that the player is back.
  void HandleTableOpened(int seat);
  // Between two hands, marks the player as ready for the next one. During a hand, the same message means that the app
  // finished loading the hand, so the player gets its current step.
  void HandlePlayerReady(int seat);
  // Handles the start button. The next hand then starts as soon as all players are ready, but at the latest after some
  // seconds. Returns false during a hand, if this player is not the boss, or if there are too few players.
  bool RequestHandStart(int seat);

  // ---- a hand
  // Schedules the table's next step. The step is cancelled if another one is scheduled before it runs, or if the table
  // is destroyed. A step that throws, for example because the database is locked, is repeated. So a step has to read
  // and pay before it changes anything else.
  void SetNextStep(double seconds, std::function<void()> step);
  void RunAfter(double seconds, std::function<void()> action);  // cancelled only if the table is destroyed
  double RandomBotThinkingSeconds(double min, double max) {
    return std::uniform_real_distribution(min, max)(server_.botRandom);
  }
  // Tells all players whose turn it is and starts its timer. `delaySeconds` gives clients time to show what happened
  // before. The turn is short if the player is AFK, or has been disconnected or paused since before their last turn. If
  // the player comes back during a short turn, it starts again with its full time.
  void StartTimedTurn(int seat, double delaySeconds = 0);
  // Returns whether less than a second of the turn is left. Only then does a client's report of a timeout count. An
  // earlier report may belong to a short turn that was restarted.
  bool IsTurnTimeNearlyOver() const { return server_.Now() - clientTimerStartedAt_ > ShownTurnSeconds() - 1; }
  int ClientTimerElapsedSeconds() const { return static_cast<int>(server_.Now() - clientTimerStartedAt_); }
  std::vector<int> ShuffledDeck();             // the numbers 0 to 51
  std::optional<PresetDeal> TakePresetDeal();  // the next cards that a test has set; otherwise nothing
  // In ascending order. Includes players who folded or have no cards left.
  std::vector<int> SeatsInHand() const;
  // Returns the first seat after `seat` for which the condition holds, or -1. Checks `seat` itself last.
  int NextSeatWhere(int seat, const std::function<bool(int)>& condition) const;

  using GoldChanges = std::vector<int64_t>;  // by seat; negative for a loss
  // SettleDebts adds 1 to the player's progress towards this goal. It counts played and won hands by itself.
  struct MissionIncrement {
    int seat;
    MissionGoal goal;
  };
  // Returns one player's debt to another. The debt is at most the gold that the winner had when the hand began, because
  // the winner could not have lost more. Without this limit, players with very little gold would have an advantage,
  // above all against bots. `alreadyShownDebts` are debts that clients showed earlier in this hand, such as those for
  // bombs. Earlier debts between the same two players count towards the limit.
  Debt DebtUpToWinnersGold(int fromSeat, int toSeat, int64_t gold,
                           const std::vector<Debt>& alreadyShownDebts = {}) const;
  // Pays `alreadyShownDebts`, then `debts`, and updates levels and missions. Returns what each seat won or lost by
  // `debts` alone, because clients showed the earlier debts during the hand. Call this once per hand, before sending
  // the result, which contains the new levels.
  GoldChanges SettleDebts(const std::vector<Debt>& debts, const std::vector<MissionIncrement>& missionProgress,
                          const std::vector<Debt>& alreadyShownDebts = {});
  // The next hand starts only after `resultSeconds`, because clients show the result for that time.
  void EndHand(double resultSeconds = 0);

  Rooms& rooms_;
  Server& server_;
  Room& room_;
  int SeatCount() const { return static_cast<int>(room_.seats.size()); }
  bool IsPlaying() const { return isPlaying_; }
  bool IsResultVisible() const { return server_.Now() < resultShownUntil_; }
  // Time from which clients count the current turn, or another phase with a timer. It is later than the real start
  // if clients first show what happened before the turn. It is earlier if the turn is short, because clients show a
  // short turn as partly over.
  double clientTimerStartedAt_ = 0;

 private:
  template <class M> static void HandleAfkMessage(Table& table, int seat, const std::string& bytes);
  void RestartShortenedTurn(int seat);  // gives a player who has returned the full time
  void MarkReady(int seat);
  void RescheduleNextHand();
  // Called when too few players are ready for a hand. Cancels the boss's start request and `latestStart`, unless a
  // player at the table may still get ready.
  void CancelStartIfImpossible();
  double FirstHumanReadyAt() const;    // when the first human player got ready; `never` if none is ready
  bool CanAddBot() const;              // never to a private room
  bool HasEnoughReadyPlayers() const;  // at least one of them must be human
  // Returns whether the next hand waits for the boss to press the start button. Does not check the other players.
  bool IsWaitingForBoss() const;
  // Returns the time from which the next hand no longer waits for anybody. `never` if only `nextHandStart_.latestStart`
  // limits the wait.
  double WaitingForPlayersEndsAt() const;
  bool IsPrivate() const { return room_.channel->IsForFriends() || !room_.password.empty(); }
  void TryStartHand();  // removes AFK players first; starts no hand if too few players remain
  // Updates the players' gold from the database, because they can receive gold elsewhere. Returns the gold by seat.
  std::vector<int64_t> ReloadGoldBySeat();

  // Number of the last step that was scheduled. Timers of older steps do nothing. A shared pointer, so that timers
  // notice when the table is destroyed.
  std::shared_ptr<int> lastStepNumber_ = std::make_shared<int>(0);
  int stepFailuresInRow_ = 0;
  struct {
    int seat = -1;
    int timeoutStepNumber = 0;  // the step that ends the turn
  } shortenedTurn_;             // the last turn that was short because its player was away
  Call* currentCall_ = nullptr;
  bool isPlaying_ = false;       // a hand is in progress
  double resultShownUntil_ = 0;  // when clients stop showing the result; 0 until the first hand ends
  static constexpr double never = std::numeric_limits<double>::infinity();
  struct {
    double latestStart = never;  // the hand starts then, even if some players are not ready
    bool isStartRequestedByBoss = false;
  } nextHandStart_;
};

template <class T> struct TableRegistration {
  // Each handler is a method of T. The type of its argument says which message it handles.
  template <class... Handlers> explicit TableRegistration(TableKind kind, Handlers... handlers) {
    kind.makeTable = [](Rooms& rooms, Room& room) { return std::make_unique<T>(rooms, room); };
    kind.messageHandlers = Table::CommonHandlers();
    (AddMessageHandler(kind, handlers), ...);
    TableKind::All().push_back(std::move(kind));
  }

 private:
  template <class M> static void AddMessageHandler(TableKind& kind, void (T::*handler)(int seat, const M&)) {
    kind.messageHandlers[WireName<M>()] = [handler](Table& table, int seat, const std::string& bytes) {
      (static_cast<T&>(table).*handler)(seat, Parse<M>(bytes));
    };
  }
};

template <class Info> void Table::FillPlayerInfo(Info& info, int seatIndex) const {
  const Seat& seat = *room_.seats[seatIndex];
  info.set_seat_index(seatIndex);
  info.set_user_id(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_plazio_id(seat.player.plazioId);
  FillPublicProfile(server_, seat.player, info);
  constexpr int plays = 1, watches = 2;  // the values of the protocol
  info.set_player_type(!isPlaying_ || seat.isInHand ? plays : watches);
  info.set_is_exit_reserve(seat.leavesAfterHand);
  info.set_device_type(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_is_disconnect(seat.mustReopenTable);
}

template <class Info> void Table::FillRoomInfo(Info& info) const {
  info.set_channel_type(room_.channel->type);
  info.set_channel_no(room_.channel->indexWithinType);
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
