#include "portal/table.h"

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {

namespace {
constexpr double readyTimeoutSeconds = 20;  // for players who are not ready yet; their phone may have to open the table
constexpr double botJoinDelaySeconds = 0.5;  // after a player got ready
constexpr double maxDelayAfterBossStartSeconds =
    4;                                       // after the boss has started a hand; others may still see the last result
constexpr double maxStartDelaySeconds = 30;  // that ready players wait for others
constexpr double afkTimeoutSeconds = 60;     // after a hand, if no other hand starts
constexpr double absentTurnSeconds = 3;      // for disconnected and AFK players
constexpr int maxStepFailures = 30;          // of one step, a second apart; then the hand is given up
}  // namespace

std::vector<TableKind>& TableKind::All() {
  static std::vector<TableKind> all;
  return all;
}
const TableKind* TableKind::Find(const Game& game) {
  auto found = std::ranges::find(All(), game.type, &TableKind::game);
  return found == All().end() ? nullptr : &*found;
}

Table::Table(Rooms& rooms, Room& room)
    : kind(*TableKind::Find(*room.channel->game)), rooms_(rooms), server_(rooms.server), room_(room) {}

// ---- messages -------------------------------------------------------------------------------------
template <class M> void Table::HandleAfkMessage(Table& table, int seat, const std::string& bytes) {
  Seat& player = *table.room_.seats[seat];
  if (player.isDisconnected) return;  // the app has to open the table first
  player.isAfk = Parse<M>(bytes).istimeoutexit();
  if (!player.isAfk) table.RestoreFullTurn(seat);
  if (seat == table.room_.bossSeat) table.ScheduleNextHand();  // the next hand does not wait for an AFK boss
}

std::map<std::string, TableKind::MessageHandler> Table::CommonHandlers() {
  const TableKind::MessageHandler open = [](Table& table, int seat, auto&) { table.HandleRoomRequest(seat); };
  const TableKind::MessageHandler ready = [](Table& table, int seat, auto&) { table.HandleReady(seat); };
  const TableKind::MessageHandler start = [](Table& table, int seat, auto&) { table.RequestHandStart(seat); };
  return {{"RoomInfoRequest", open},
          {"AIORoomInfoRequest", open},
          {"AIOReadyGameToS", ready},
          {"StartGameToS", start},
          {"AIOStartGameToS", start},
          {"TienLenTimeOutExitToS", HandleAfkMessage<Tienlen::TienLenTimeOutExitToS>},
          {"XitoTimeOutExitToS", HandleAfkMessage<Xito::XitoTimeOutExitToS>},
          {"TuvoTimeOutExitToS", HandleAfkMessage<Common::TuvoTimeOutExitToS>},
          {"KimboTimeOutExitToS", HandleAfkMessage<Kimbo::KimboTimeOutExitToS>}};
}

bool Table::IsTableMessage(const std::string& message) {
  return std::ranges::any_of(TableKind::All(), [&](auto& kind) { return kind.messageHandlers.contains(message); });
}

void Table::HandleMessage(Call& call, int seat, const std::string& bytes) {
  struct CallScope {
    Call*& call;
    ~CallScope() { call = nullptr; }
  } answering{currentCall_ = &call};
  const std::string& name = call.header.msg_name();
  const auto act = kind.messageHandlers.find(name);
  if (act == kind.messageHandlers.end()) return server_.LogError(name + " is not offered at this table");
  act->second(*this, seat, bytes);
}

void Table::Reply(const Message& message) { currentCall_->Reply(message); }

void Table::TellBossCanStart(int seat) { TellOne(seat, Aiocommon::AIOBossCanStartGameNoti()); }

// ---- sitting down and getting ready ---------------------------------------------------------------
void Table::OnPlayerEntered(int seat) {
  AnnouncePlayer(seat);
  if (room_.seats[seat]->IsBot()) MarkReady(seat);
  ScheduleNextHand();
}

void Table::OnPlayerLeftOrUnready() {
  // ScheduleNextHand would not do this if a bot can join.
  if (!HasEnoughReadyPlayers()) ResetNextHandIfAllReady();
  ScheduleNextHand();
}

void Table::MarkTableOpen(int seat) {
  Seat& player = *room_.seats[seat];
  player.hasMissedTurn = player.isAppPaused = false;
  if (std::exchange(player.isDisconnected, false)) {
    Common::DisconnectRoomToC back;
    back.set_seat_index(seat);
    TellAll(back, seat);
    RestoreFullTurn(seat);
  }
  player.hasTableOpen = true;
  player.isLoadingHand = isPlaying_;
}

void Table::HandleRoomRequest(int seat) {
  MarkTableOpen(seat);
  ReplyWithRoom(seat);
  if (!kind.hasReadyMessage) HandleReady(seat);
}

void Table::HandleReady(int seat) {
  Seat& player = *room_.seats[seat];
  if (player.isDisconnected) return;  // the app has to open the table first
  // The hand that the app was loading is over. The app reports the player ready again after its result.
  if (std::exchange(player.isLoadingHand, false) && !isPlaying_) return;
  player.seatTimeoutStartedAt = 0;
  if (isPlaying_) return SendCurrentStep(seat);
  MarkReady(seat);
  ScheduleNextHand();
}

// A second call does not change the time, so a player can't delay a hand by repeating it.
void Table::MarkReady(int seat) {
  Seat& player = *room_.seats[seat];
  if (!std::exchange(player.isReady, true)) player.becameReadyAt = server_.Now();
}

// ---- when the next hand begins --------------------------------------------------------------------
// Plans the next hand anew whenever something has changed between two hands. The next hand waits until clients have
// shown the last result, a player is ready, bots have joined and enough players are ready. It starts when there is
// nobody else to wait for, at the latest at `latestStart`.
void Table::ScheduleNextHand() {
  if (isPlaying_) return;
  ++*stepNumber_;  // cancels the former plan
  const double now = server_.Now(), waitsSince = EarliestReadyTime();
  if (IsResultShown()) return ScheduleStep(resultShownUntil_ - now, [this] { ScheduleNextHand(); });
  if (waitsSince == never) return void(nextHand_ = {});
  if (CanAddBot()) return ScheduleStep(waitsSince + botJoinDelaySeconds - now, [this] { rooms_.AddBot(room_); });
  if (!HasEnoughReadyPlayers()) return ResetNextHandIfAllReady();
  nextHand_.latestStart = std::min(
      nextHand_.latestStart, now + (nextHand_.isStartedByBoss ? maxDelayAfterBossStartSeconds : maxStartDelaySeconds));
  if (IsWaitingForBoss()) TellBossCanStart(room_.bossSeat);
  ScheduleStep(std::min(nextHand_.latestStart, ReadyDeadline()) - now, [this] { TryStartHand(); });
}

void Table::ResetNextHandIfAllReady() {
  if (std::ranges::all_of(room_.seats, [](auto& seat) { return !seat || seat->isReady; })) nextHand_ = {};
}

double Table::EarliestReadyTime() const {
  double first = never;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady && !seat->IsBot()) first = std::min(first, seat->becameReadyAt);
  }
  return first;
}

bool Table::CanAddBot() const {
  const auto bots = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->IsBot(); });
  return !IsPrivate() && !room_.IsFull() && bots < server_.options.maxBotsPerTable;
}

bool Table::HasEnoughReadyPlayers() const {
  const auto ready = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->isReady; });
  return ready >= MinPlayers() && EarliestReadyTime() < never;
}

bool Table::IsWaitingForBoss() const {
  const Seat& boss = *room_.seats[room_.bossSeat];
  return kind.hasStartButton && !nextHand_.isStartedByBoss && boss.isReady && !boss.isAfk && !boss.IsBot();
}

double Table::ReadyDeadline() const {
  if (IsWaitingForBoss()) return never;
  const auto isAwaited = [](auto& seat) { return seat && !seat->isReady && !seat->isAfk; };
  if (nextHand_.isStartedByBoss) {
    // Players who have the table open may still be reading the last result.
    return std::ranges::any_of(room_.seats, [&](auto& seat) { return isAwaited(seat) && seat->hasTableOpen; }) ? never
                                                                                                               : 0;
  }
  // Invited players may still be on their way. Without a start button they would miss the first hand, so it waits
  // longer. The boss can start it at once.
  const bool isGathering =
      !kind.hasStartButton && IsPrivate() && !room_.initialBots && !room_.IsFull() && !resultShownUntil_;
  const double pause = isGathering ? readyTimeoutSeconds : kind.startDelaySeconds;
  double end = resultShownUntil_ + pause;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady) end = std::max(end, seat->becameReadyAt + pause);
    if (isAwaited(seat)) end = std::max(end, seat->seatTimeoutStartedAt + readyTimeoutSeconds);
  }
  return end;
}

bool Table::RequestHandStart(int seat) {
  if (isPlaying_ || seat != room_.bossSeat) return false;
  nextHand_.isStartedByBoss = true;
  HandleReady(seat);  // a player who starts a hand is ready for it
  return nextHand_.isStartedByBoss;
}

// ---- a hand ---------------------------------------------------------------------------------------
void Table::ScheduleStep(double seconds, std::function<void()> act) {
  server_.RunAfter(seconds, [this, step = ++*stepNumber_, steps = std::weak_ptr(stepNumber_), act = std::move(act)] {
    const auto now = steps.lock();
    if (!now || *now != step) return;
    try {
      act();
      stepFailures_ = 0;
    } catch (const std::exception& error) {
      server_.LogError(room_.Id() + ": " + error.what());
      if (++stepFailures_ > maxStepFailures) return rooms_.RemoveAllHumans(room_);
      if (*now == step) ScheduleStep(1, act);
    }
  });
}
void Table::RunAfter(double seconds, std::function<void()> act) {
  server_.RunAfter(seconds, [steps = std::weak_ptr(stepNumber_), act = std::move(act)] {
    if (auto alive = steps.lock()) act();
  });
}

void Table::StartTimedTurn(int seat, double delay) {
  Seat& player = *room_.seats[seat];
  const bool isGone = player.hasMissedTurn && (player.isAppPaused || !rooms_.IsConnectedOrReconnecting(room_, player));
  player.hasMissedTurn = player.isDisconnected;  // reset if the player comes back during this turn
  const bool isShort = isGone || player.isAfk;
  const double shown = isShort ? absentTurnSeconds : TurnSeconds();
  // The action of a connected player may still be on its way when the shown time is over.
  const double forLine = isGone ? 0 : kind.turnSeconds - kind.shownTurnSeconds;
  phaseStartedAt_ = server_.Now() + delay - (TurnSeconds() - shown);
  TellTurn();
  ScheduleStep(delay + shown + forLine, [this] { OnTurnTimeout(); });
  if (isShort) shortenedTurn_ = {seat, *stepNumber_};
}

void Table::RestoreFullTurn(int seat) {
  if (shortenedTurn_ == std::pair(seat, *stepNumber_)) StartTimedTurn(seat);
}

std::vector<int> Table::ShuffledDeck() {
  std::vector<int> deck(52);
  std::iota(deck.begin(), deck.end(), 0);
  std::ranges::shuffle(deck, server_.secureRandom);
  return deck;
}

std::optional<PresetDeal> Table::TakePresetDeal() {
  if (server_.testState.presetDeals.empty()) return {};
  PresetDeal deal = server_.testState.presetDeals.front();
  server_.testState.presetDeals.pop_front();
  return deal;
}

std::vector<int> Table::SeatsInHand() const {
  std::vector<int> seats;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (IsInHand(seat)) seats.push_back(seat);
  }
  return seats;
}

int Table::NextSeat(int seat, const std::function<bool(int)>& fits) const {
  for (int i = 1; i <= SeatCount(); ++i) {
    if (fits((seat + i) % SeatCount())) return (seat + i) % SeatCount();
  }
  return -1;
}

std::vector<int64_t> Table::RefreshGold() {
  std::vector<int64_t> gold(SeatCount());
  for (int i = 0; i < SeatCount(); ++i) {
    auto& seat = room_.seats[i];
    if (seat && !seat->IsBot()) seat->player.gold = server_.accounts.Find(seat->player.id)->gold;
    if (seat) gold[i] = seat->player.gold;
  }
  return gold;
}

void Table::TryStartHand() {
  rooms_.RemoveAfkPlayers(room_);
  if (!HasEnoughReadyPlayers()) return;  // AFK players may have left
  RefreshGold();
  nextHand_ = {};
  isPlaying_ = true;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    seat->isInHand = seat->isReady;
    seat->missedHands = seat->isInHand ? 0 : seat->missedHands + 1;
  }
  ScheduleStep(0, [this] { StartHand(); });  // a separate step: if it fails, only StartHand is repeated
}

Debt Table::LimitedDebt(int from, int to, int64_t gold, const std::vector<Debt>& before) const {
  int64_t most = room_.seats[to]->player.gold;
  for (const Debt& debt : before) most -= debt.fromSeat == from && debt.toSeat == to ? debt.amount : 0;
  return {from, to, std::min(gold, most)};
}

std::vector<int64_t> Table::PayAndRecordHand(const std::vector<Debt>& debts, const std::vector<ReachedGoal>& deeds,
                                             const std::vector<Debt>& before) {
  const std::vector<int64_t> had = RefreshGold();
  std::vector<int64_t> purses = had;
  PayDebts(purses, before);
  std::vector<int64_t> won = purses;
  PayDebts(purses, debts);
  std::vector<BalanceChange> changes;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    won[seat] = purses[seat] - won[seat];
    if (purses[seat] != had[seat]) changes.push_back({room_.seats[seat]->player.id, purses[seat] - had[seat]});
  }
  server_.database.InTransaction([&] {
    if (!server_.accounts.ApplyHandResult(room_.Id(), changes))
      throw std::logic_error("somebody pays more than he has");
    for (int i = 0; i < SeatCount(); ++i) {
      auto& seat = room_.seats[i];
      if (!seat || !seat->isInHand || seat->IsBot()) continue;
      RecordPlayedHand(server_, seat->player.id, room_.channel->type, purses[i] > had[i]);
      seat->player.level = server_.accounts.Find(seat->player.id)->level;
    }
    for (auto [seat, deed] : deeds) {
      if (!room_.seats[seat]->IsBot()) AddMissionProgress(server_, room_.seats[seat]->player.id, deed);
    }
  });
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    room_.seats[seat]->player.gold = purses[seat];
    room_.seats[seat]->goldChange = purses[seat] - had[seat];
  }
  return won;
}

void Table::EndHand(double shown) {
  ++*stepNumber_;  // cancels the step that paid the hand, so that a later error can't repeat the payment
  isPlaying_ = false;
  resultShownUntil_ = server_.Now() + shown;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    Session* session = server_.SessionOf(seat->player.id);
    if (session && seat->isInHand)
      session->goldWonWhileDisconnected = seat->isDisconnected ? std::optional(seat->goldChange) : std::nullopt;
    seat->goldChange = 0;
    seat->isInHand = false;
    seat->isReady = seat->IsBot() || (!kind.hasReadyMessage && seat->hasTableOpen);
  }
  rooms_.RemovePlayersAfterHand(room_);
  RunAfter(afkTimeoutSeconds, [this, last = resultShownUntil_] {
    if (!isPlaying_ && last == resultShownUntil_) rooms_.RemoveAfkPlayers(room_);
  });
  ScheduleNextHand();
}

}  // namespace plazio
