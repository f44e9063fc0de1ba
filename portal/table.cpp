#include "portal/table.h"

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {

namespace {
// How long the next hand waits for a player who is not ready. A phone needs time to open the table.
constexpr double maxWaitForUnreadyPlayerSeconds = 20;
constexpr double botJoinDelaySeconds = 0.5;             // after a player gets ready
constexpr double maxStartDelaySeconds = 30;             // once enough players are ready
constexpr double maxDelayAfterStartRequestSeconds = 4;  // after the boss presses the start button
// AFK players are removed this long after a hand, or when the next hand starts if that is earlier.
constexpr double afkRemovalAfterHandSeconds = 60;
constexpr double absentPlayerTurnSeconds = 3;  // for disconnected and AFK players
constexpr int maxStepFailuresInRow = 30;       // one per second; then the players lose their seats
constexpr int maxBotsPerTable = 3;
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
  if (player.mustReopenTable) return;
  player.isAfk = Parse<M>(bytes).istimeoutexit();
  if (!player.isAfk) table.RestartShortenedTurn(seat);
  if (seat == table.room_.bossSeat) table.RescheduleNextHand();  // the next hand does not wait for an AFK boss
}

std::map<std::string, TableKind::MessageHandler> Table::CommonHandlers() {
  const TableKind::MessageHandler open = [](Table& table, int seat, auto&) { table.OpenTableAndSendState(seat); };
  const TableKind::MessageHandler ready = [](Table& table, int seat, auto&) { table.HandlePlayerReady(seat); };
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

bool Table::IsTableMessage(const std::string& wireName) {
  return std::ranges::any_of(TableKind::All(), [&](auto& kind) { return kind.messageHandlers.contains(wireName); });
}

void Table::HandleMessage(Call& call, int seat, const std::string& bytes) {
  currentCall_ = &call;
  const struct ResetAtEnd {  // also if the handler throws
    Call*& currentCall;
    ~ResetAtEnd() { currentCall = nullptr; }
  } resetAtEnd{currentCall_};
  const std::string& name = call.header.msg_name();
  const auto handler = kind.messageHandlers.find(name);
  if (handler == kind.messageHandlers.end()) return server_.LogError(name + " is not offered at this table");
  handler->second(*this, seat, bytes);
}

void Table::Reply(const Message& message) { currentCall_->Reply(message); }

// ---- sitting down and getting ready ---------------------------------------------------------------
void Table::OnPlayerEntered(int seat) {
  ResetSeatAndAnnouncePlayer(seat);
  if (room_.seats[seat]->IsBot()) MarkReady(seat);
  RescheduleNextHand();
}

void Table::OnPlayerLeftOrUnready() {
  // An earlier start request or time limit must not start a hand as soon as a bot joins.
  if (!HasEnoughReadyPlayers()) CancelStartIfImpossible();
  RescheduleNextHand();
}

void Table::HandleTableOpened(int seat) {
  Seat& player = *room_.seats[seat];
  player.hadTurnWhileDisconnected = false;
  player.isAppPaused = false;
  if (player.mustReopenTable) {
    player.mustReopenTable = false;
    Common::DisconnectRoomToC notice;  // is_disconnect is false: the player is back
    notice.set_seat_index(seat);
    TellAll(notice, /*exceptSeat=*/seat);
    RestartShortenedTurn(seat);
  }
  player.hasTableOpen = true;
  player.isLoadingHand = isPlaying_;
}

void Table::OpenTableAndSendState(int seat) {
  HandleTableOpened(seat);
  ReplyWithTableState(seat);
  if (!kind.needsReadyMessage) HandlePlayerReady(seat);
}

void Table::HandlePlayerReady(int seat) {
  Seat& player = *room_.seats[seat];
  if (player.mustReopenTable) return;
  // If the hand that the app was loading is over, the app first shows the result, and then sends this message again.
  const bool wasLoadingHand = std::exchange(player.isLoadingHand, false);
  if (wasLoadingHand && !isPlaying_) return;
  player.readyTimeoutStartedAt = 0;  // the player keeps the seat
  if (isPlaying_) return SendCurrentStep(seat);
  MarkReady(seat);
  RescheduleNextHand();
}

void Table::MarkReady(int seat) {
  Seat& player = *room_.seats[seat];
  if (player.isReady) return;  // otherwise a player could delay the hand by sending the message again and again
  player.isReady = true;
  player.becameReadyAt = server_.Now();
}

// ---- when the next hand begins --------------------------------------------------------------------
// Called whenever something changes between two hands. Cancels the earlier plan. The next hand waits until clients
// finish showing the last result, bots join and enough players are ready. The hand starts when it need not wait for
// anybody else, but no later than `nextHandStart_.latestStart`.
void Table::RescheduleNextHand() {
  if (isPlaying_) return;
  ++*lastStepNumber_;  // cancels the scheduled step
  const double now = server_.Now();
  if (IsResultVisible()) return SetNextStep(resultShownUntil_ - now, [this] { RescheduleNextHand(); });
  const double firstReadyAt = FirstHumanReadyAt();
  if (firstReadyAt == never) {
    nextHandStart_ = {};
    return;
  }
  if (CanAddBot()) return SetNextStep(firstReadyAt + botJoinDelaySeconds - now, [this] { rooms_.AddBot(room_); });
  if (!HasEnoughReadyPlayers()) return CancelStartIfImpossible();
  const double maxDelay =
      nextHandStart_.isStartRequestedByBoss ? maxDelayAfterStartRequestSeconds : maxStartDelaySeconds;
  nextHandStart_.latestStart = std::min(nextHandStart_.latestStart, now + maxDelay);
  if (IsWaitingForBoss()) TellOne(room_.bossSeat, Aiocommon::AIOBossCanStartGameNoti());
  const double startAt = std::min(nextHandStart_.latestStart, WaitingForPlayersEndsAt());
  SetNextStep(startAt - now, [this] { TryStartHand(); });
}

void Table::CancelStartIfImpossible() {
  const bool mayAnybodyGetReady = std::ranges::any_of(room_.seats, [](auto& seat) { return seat && !seat->isReady; });
  if (!mayAnybodyGetReady) nextHandStart_ = {};
}

double Table::FirstHumanReadyAt() const {
  double first = never;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady && !seat->IsBot()) first = std::min(first, seat->becameReadyAt);
  }
  return first;
}

bool Table::CanAddBot() const {
  const auto botCount = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->IsBot(); });
  return !IsPrivate() && !room_.IsFull() && botCount < maxBotsPerTable;
}

bool Table::HasEnoughReadyPlayers() const {
  const auto readyCount = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->isReady; });
  return readyCount >= kind.minPlayers(room_.type) && FirstHumanReadyAt() < never;
}

bool Table::IsWaitingForBoss() const {
  const Seat& boss = *room_.seats[room_.bossSeat];
  return kind.canBossDelayStart && !nextHandStart_.isStartRequestedByBoss && boss.isReady && !boss.isAfk &&
         !boss.IsBot();
}

double Table::WaitingForPlayersEndsAt() const {
  if (IsWaitingForBoss()) return never;
  const auto isAwaited = [](auto& seat) { return seat && !seat->isReady && !seat->isAfk; };
  if (nextHandStart_.isStartRequestedByBoss) {
    // Waits only for players who have the table open. They may still be reading the last result.
    const bool mustWait =
        std::ranges::any_of(room_.seats, [&](auto& seat) { return isAwaited(seat) && seat->hasTableOpen; });
    constexpr double immediately = 0;
    return mustWait ? never : immediately;
  }
  // In games whose hands don't wait for the boss, the first hand in a private room waits longer, because invited
  // players may still be on their way. The boss can start it earlier.
  const bool isFirstHand = resultShownUntil_ == 0;
  const bool isCreatedByPlayer = room_.botsAfterReset == 0;
  const bool awaitsInvitedPlayers =
      isFirstHand && !kind.canBossDelayStart && IsPrivate() && isCreatedByPlayer && !room_.IsFull();
  const double delay = awaitsInvitedPlayers ? maxWaitForUnreadyPlayerSeconds : kind.startDelaySeconds;
  double start = resultShownUntil_ + delay;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady) start = std::max(start, seat->becameReadyAt + delay);
    if (isAwaited(seat)) start = std::max(start, seat->readyTimeoutStartedAt + maxWaitForUnreadyPlayerSeconds);
  }
  return start;
}

bool Table::RequestHandStart(int seat) {
  if (isPlaying_ || seat != room_.bossSeat) return false;
  nextHandStart_.isStartRequestedByBoss = true;
  HandlePlayerReady(seat);                       // a player who starts a hand is ready for it
  return nextHandStart_.isStartRequestedByBoss;  // was reset if there are too few players
}

// ---- a hand ---------------------------------------------------------------------------------------
void Table::SetNextStep(double seconds, std::function<void()> step) {
  const int number = ++*lastStepNumber_;
  server_.RunAfter(seconds, [this, number, weakNumber = std::weak_ptr(lastStepNumber_), step = std::move(step)] {
    const std::shared_ptr<int> lastNumber = weakNumber.lock();  // null if the table was destroyed
    if (!lastNumber || *lastNumber != number) return;
    try {
      step();
      stepFailuresInRow_ = 0;
    } catch (const std::exception& error) {
      server_.LogError(room_.Id() + ": " + error.what());
      ++stepFailuresInRow_;
      if (stepFailuresInRow_ > maxStepFailuresInRow) return rooms_.RemoveAllHumans(room_);
      if (*lastNumber == number) SetNextStep(/*seconds=*/1, step);
    }
  });
}

void Table::RunAfter(double seconds, std::function<void()> action) {
  server_.RunAfter(seconds, [weakNumber = std::weak_ptr(lastStepNumber_), action = std::move(action)] {
    const bool isTableDestroyed = weakNumber.expired();
    if (!isTableDestroyed) action();
  });
}

void Table::StartTimedTurn(int seat, double delaySeconds) {
  Seat& player = *room_.seats[seat];
  const bool isAwaySinceLastTurn = player.hadTurnWhileDisconnected;
  player.hadTurnWhileDisconnected = player.mustReopenTable;
  const bool mayReturnSoon = !player.isAppPaused && rooms_.IsConnectedOrExpectedBack(room_, player);
  const bool isGone = isAwaySinceLastTurn && !mayReturnSoon;
  const bool isShort = isGone || player.isAfk;
  const double shownSeconds = isShort ? absentPlayerTurnSeconds : ShownTurnSeconds();
  // The action of a connected player may still be on its way when the shown time runs out.
  const double networkDelaySeconds = isGone ? 0 : kind.turnSeconds - kind.shownTurnSeconds;
  // Clients show a short turn as partly over.
  clientTimerStartedAt_ = server_.Now() + delaySeconds - (ShownTurnSeconds() - shownSeconds);
  TellTurn();
  SetNextStep(delaySeconds + shownSeconds + networkDelaySeconds, [this] { OnTurnTimeout(); });
  if (isShort) shortenedTurn_ = {.seat = seat, .timeoutStepNumber = *lastStepNumber_};
}

void Table::RestartShortenedTurn(int seat) {
  if (shortenedTurn_.seat == seat && shortenedTurn_.timeoutStepNumber == *lastStepNumber_) StartTimedTurn(seat);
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

int Table::NextSeatWhere(int seat, const std::function<bool(int)>& condition) const {
  for (int distance = 1; distance <= SeatCount(); ++distance) {
    const int next = (seat + distance) % SeatCount();
    if (condition(next)) return next;
  }
  return -1;
}

std::vector<int64_t> Table::ReloadGoldBySeat() {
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
  if (!HasEnoughReadyPlayers()) return;  // AFK players were removed
  ReloadGoldBySeat();
  nextHandStart_ = {};
  isPlaying_ = true;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    seat->isInHand = seat->isReady;
    seat->consecutiveHandsSatOut = seat->isInHand ? 0 : seat->consecutiveHandsSatOut + 1;
  }
  // In a step of its own, so that only StartHand is repeated if it fails.
  SetNextStep(/*seconds=*/0, [this] { StartHand(); });
}

Debt Table::DebtUpToWinnersGold(int fromSeat, int toSeat, int64_t gold,
                                const std::vector<Debt>& alreadyShownDebts) const {
  int64_t limit = room_.seats[toSeat]->player.gold;  // nobody wins more than they could have lost
  for (const Debt& debt : alreadyShownDebts) {
    if (debt.fromSeat == fromSeat && debt.toSeat == toSeat) limit -= debt.amount;
  }
  return {fromSeat, toSeat, std::min(gold, limit)};
}

Table::GoldChanges Table::SettleDebts(const std::vector<Debt>& debts,
                                      const std::vector<MissionIncrement>& missionProgress,
                                      const std::vector<Debt>& alreadyShownDebts) {
  const std::vector<int64_t> goldBefore = ReloadGoldBySeat();
  std::vector<int64_t> gold = goldBefore;
  PayDebts(gold, alreadyShownDebts);
  const std::vector<int64_t> goldAfterEarlierDebts = gold;
  PayDebts(gold, debts);

  GoldChanges wonByDebts(SeatCount());
  std::vector<BalanceChange> changes;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    wonByDebts[seat] = gold[seat] - goldAfterEarlierDebts[seat];
    if (gold[seat] != goldBefore[seat])
      changes.push_back({room_.seats[seat]->player.id, gold[seat] - goldBefore[seat]});
  }
  server_.database.InTransaction([&] {
    if (!server_.accounts.ApplyHandResult(room_.Id(), changes))
      throw std::logic_error("a player would have to pay more gold than they have");
    for (int i = 0; i < SeatCount(); ++i) {
      auto& seat = room_.seats[i];
      if (!seat || !seat->isInHand || seat->IsBot()) continue;
      UpdateLevelAndMissions(server_, seat->player.id, room_.channel->type, gold[i] > goldBefore[i]);
      seat->player.level = server_.accounts.Find(seat->player.id)->level;
    }
    for (const auto& [seat, goal] : missionProgress) {
      if (!room_.seats[seat]->IsBot()) AddMissionProgress(server_, room_.seats[seat]->player.id, goal);
    }
  });
  // The seats change only after the transaction succeeds, because a step that fails is repeated.
  for (int i = 0; i < SeatCount(); ++i) {
    auto& seat = room_.seats[i];
    if (!seat) continue;
    seat->player.gold = gold[i];
    seat->settledGoldChange = gold[i] - goldBefore[i];
  }
  return wonByDebts;
}

void Table::EndHand(double resultSeconds) {
  ++*lastStepNumber_;  // the step that paid the hand must not be repeated, even if it throws later
  isPlaying_ = false;
  resultShownUntil_ = server_.Now() + resultSeconds;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    Session* session = server_.FindSession(seat->player.id);
    if (session && seat->isInHand)
      session->unseenHandGoldChange = seat->mustReopenTable ? std::optional(seat->settledGoldChange) : std::nullopt;
    seat->settledGoldChange = 0;
    seat->isInHand = false;
    seat->isReady = seat->IsBot() || (!kind.needsReadyMessage && seat->hasTableOpen);
  }
  rooms_.RemoveLeaversAfterHand(room_);
  RunAfter(afkRemovalAfterHandSeconds, [this, shownUntil = resultShownUntil_] {
    const bool hasNewHand = isPlaying_ || shownUntil != resultShownUntil_;
    if (!hasNewHand) rooms_.RemoveAfkPlayers(room_);
  });
  RescheduleNextHand();
}

}  // namespace plazio
