#include "portal/table.h"

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {

namespace {
constexpr double readyTime = 20;     // seconds for whoever is not ready yet: his phone may have to open the table
constexpr double botTime = 0.5;      // then bots come to whoever is ready
constexpr double startTime = 4;      // once the boss has started: others' screens may still show the last result
constexpr double mostPatience = 30;  // of those who are ready, whatever the others do
constexpr double longestAway = 60;   // after a hand, where no other one begins
constexpr double shortTurn = 3;      // for whoever is not there
constexpr int mostFailures = 30;     // of one step, a second apart; then the hand is given up
}  // namespace

std::vector<TableKind>& TableKind::All() {
  static std::vector<TableKind> all;
  return all;
}
const TableKind* TableKind::Of(const Game& game) {
  auto found = std::ranges::find(All(), game.type, &TableKind::game);
  return found == All().end() ? nullptr : &*found;
}

Table::Table(Rooms& rooms, Room& room)
    : kind(*TableKind::Of(*room.channel->game)), rooms_(rooms), hall_(rooms.hall), room_(room) {}

// ---- messages -------------------------------------------------------------------------------------
template <class M> void Table::Away(Table& table, int seat, const std::string& bytes) {
  Seat& player = *table.room_.seats[seat];
  if (player.isDropped) return;  // his app speaks for him once it has opened the table again
  player.isAway = Parse<M>(bytes).istimeoutexit();
  if (!player.isAway) table.GiveBackTurn(seat);
  if (seat == table.room_.boss) table.PlanHand();  // which waits for his word only as long as he is there
}

std::map<std::string, TableKind::Act> Table::Shared() {
  const TableKind::Act open = [](Table& table, int seat, auto&) { table.Open(seat); };
  const TableKind::Act ready = [](Table& table, int seat, auto&) { table.Ready(seat); };
  const TableKind::Act start = [](Table& table, int seat, auto&) { table.Start(seat); };
  return {{"RoomInfoRequest", open},
          {"AIORoomInfoRequest", open},
          {"AIOReadyGameToS", ready},
          {"StartGameToS", start},
          {"AIOStartGameToS", start},
          {"TienLenTimeOutExitToS", Away<Tienlen::TienLenTimeOutExitToS>},
          {"XitoTimeOutExitToS", Away<Xito::XitoTimeOutExitToS>},
          {"TuvoTimeOutExitToS", Away<Common::TuvoTimeOutExitToS>},
          {"KimboTimeOutExitToS", Away<Kimbo::KimboTimeOutExitToS>}};
}

bool Table::Knows(const std::string& message) {
  return std::ranges::any_of(TableKind::All(), [&](auto& kind) { return kind.messages.contains(message); });
}

void Table::Hear(Call& call, int seat, const std::string& bytes) {
  struct Answering {
    Call*& call;
    ~Answering() { call = nullptr; }
  } answering{call_ = &call};
  const std::string& name = call.header.msg_name();
  const auto act = kind.messages.find(name);
  if (act == kind.messages.end()) return hall_.Error(name + " is not offered at this table");
  act->second(*this, seat, bytes);
}

void Table::Reply(const Message& message) { call_->Reply(message); }

void Table::TellBoss(int seat) { Tell(seat, Aiocommon::AIOBossCanStartGameNoti()); }

// ---- coming and waiting ---------------------------------------------------------------------------
void Table::Came(int seat) {
  Introduce(seat);
  if (room_.seats[seat]->IsBot()) BecomeReady(seat);
  PlanHand();
}

void Table::Left() {
  if (!CanBegin()) EndPatience();  // also if bots come now: whoever is left has not waited for them
  PlanHand();
}

void Table::Here(int seat) {
  Seat& player = *room_.seats[seat];
  player.hasMissedTurn = player.isAsleep = false;
  if (std::exchange(player.isDropped, false)) {
    Common::DisconnectRoomToC back;
    back.set_seat_index(seat);
    Tell(back, seat);
    GiveBackTurn(seat);
  }
  player.isHere = true;
  player.seesHand = isPlaying_;
}

void Table::Open(int seat) {
  Here(seat);
  Show(seat);
  if (!kind.saysReady) Ready(seat);
}

void Table::Ready(int seat) {
  Seat& player = *room_.seats[seat];
  if (player.isDropped) return;  // he has to open the table first
  // That hand has ended meanwhile: he is about to see its result, and says so once more when he has.
  if (std::exchange(player.seesHand, false) && !isPlaying_) return;
  player.awaitedSince = 0;
  if (isPlaying_) return Remind(seat);
  BecomeReady(seat);
  PlanHand();
}

void Table::BecomeReady(int seat) {  // once: whoever says it again and again puts off no hand
  Seat& player = *room_.seats[seat];
  if (!std::exchange(player.isReady, true)) player.readySince = hall_.Now();
}

// ---- when the next hand begins --------------------------------------------------------------------
// Whatever changes between two hands plans the next one anew. It waits until the last result has been seen, for a
// player who is ready, for the bots that join him, and until enough are ready. Then it begins when nobody else has to
// be waited for, or when their patience ends.
void Table::PlanHand() {
  if (isPlaying_) return;
  ++*steps_;  // what was planned before is no longer true
  const double now = hall_.Now(), waitsSince = FirstReady();
  if (IsResultShown()) return Next(shownUntil_ - now, [this] { PlanHand(); });
  if (waitsSince == never) return void(patience_ = {});
  if (LacksBots()) return Next(waitsSince + botTime - now, [this] { rooms_.SitBot(room_); });
  if (!CanBegin()) return EndPatience();
  patience_.end = std::min(patience_.end, now + (patience_.isStarted ? startTime : mostPatience));
  if (BossDecides()) TellBoss(room_.boss);
  Next(std::min(patience_.end, EndOfWaiting()) - now, [this] { BeginHand(); });
}

void Table::EndPatience() {
  if (std::ranges::all_of(room_.seats, [](auto& seat) { return !seat || seat->isReady; })) patience_ = {};
}

double Table::FirstReady() const {
  double first = never;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady && !seat->IsBot()) first = std::min(first, seat->readySince);
  }
  return first;
}

bool Table::LacksBots() const {
  const auto bots = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->IsBot(); });
  return !IsForInvited() && !room_.IsFull() && bots < hall_.options.botCount;
}

bool Table::CanBegin() const {
  const auto ready = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->isReady; });
  return ready >= Needed() && FirstReady() < never;
}

bool Table::BossDecides() const {
  const Seat& boss = *room_.seats[room_.boss];
  return kind.bossStarts && !patience_.isStarted && boss.isReady && !boss.isAway && !boss.IsBot();
}

double Table::EndOfWaiting() const {
  if (BossDecides()) return never;
  const auto isAwaited = [](auto& seat) { return seat && !seat->isReady && !seat->isAway; };
  if (patience_.isStarted) {  // who is here may still read the last result
    return std::ranges::any_of(room_.seats, [&](auto& seat) { return isAwaited(seat) && seat->isHere; }) ? never : 0;
  }
  // Where no boss decides, whoever is still on his way would miss the first hand. The host can start it at once.
  const bool isGathering = !kind.bossStarts && IsForInvited() && !room_.standingBots && !room_.IsFull() && !shownUntil_;
  const double pause = isGathering ? readyTime : kind.pause;
  double end = shownUntil_ + pause;
  for (const auto& seat : room_.seats) {
    if (seat && seat->isReady) end = std::max(end, seat->readySince + pause);
    if (isAwaited(seat)) end = std::max(end, seat->awaitedSince + readyTime);
  }
  return end;
}

bool Table::Start(int seat) {
  if (isPlaying_ || seat != room_.boss) return false;
  patience_.isStarted = true;
  Ready(seat);  // or why would he start?
  return patience_.isStarted;
}

// ---- a hand ---------------------------------------------------------------------------------------
void Table::Next(double seconds, std::function<void()> act) {
  hall_.After(seconds, [this, step = ++*steps_, steps = std::weak_ptr(steps_), act = std::move(act)] {
    const auto now = steps.lock();
    if (!now || *now != step) return;
    try {
      act();
      failures_ = 0;
    } catch (const std::exception& error) {
      hall_.Error(room_.Id() + ": " + error.what());
      if (++failures_ > mostFailures) return rooms_.Clear(room_);
      if (*now == step) Next(1, act);
    }
  });
}
void Table::After(double seconds, std::function<void()> act) {
  hall_.After(seconds, [steps = std::weak_ptr(steps_), act = std::move(act)] {
    if (auto alive = steps.lock()) act();
  });
}

void Table::BeginTurn(int seat, double delay) {
  Seat& player = *room_.seats[seat];
  const bool isGone = player.hasMissedTurn && (player.isAsleep || !rooms_.HasLine(room_, player));
  player.hasMissedTurn = player.isDropped;  // unless he comes back in it
  const bool isShort = isGone || player.isAway;
  const double shown = isShort ? shortTurn : TurnTime();
  const double forLine = isGone ? 0 : kind.turn - kind.shownTurn;  // a touch may be on its way from all others
  phaseBegan_ = hall_.Now() + delay - (TurnTime() - shown);
  TellTurn();
  Next(delay + shown + forLine, [this] { RunOutOfTime(); });
  if (isShort) shortTurn_ = {seat, *steps_};
}

void Table::GiveBackTurn(int seat) {
  if (shortTurn_ == std::pair(seat, *steps_)) BeginTurn(seat);
}

std::vector<int> Table::Shuffled() {
  std::vector<int> deck(52);
  std::iota(deck.begin(), deck.end(), 0);
  std::ranges::shuffle(deck, hall_.fate);
  return deck;
}

std::optional<Deal> Table::WrittenDeal() {
  if (hall_.staged.deals.empty()) return {};
  Deal deal = hall_.staged.deals.front();
  hall_.staged.deals.pop_front();
  return deal;
}

std::vector<int> Table::InHand() const {
  std::vector<int> seats;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (IsInHand(seat)) seats.push_back(seat);
  }
  return seats;
}

int Table::Following(int seat, const std::function<bool(int)>& fits) const {
  for (int i = 1; i <= SeatCount(); ++i) {
    if (fits((seat + i) % SeatCount())) return (seat + i) % SeatCount();
  }
  return -1;
}

std::vector<int64_t> Table::ReadGold() {
  std::vector<int64_t> gold(SeatCount());
  for (int i = 0; i < SeatCount(); ++i) {
    auto& seat = room_.seats[i];
    if (seat && !seat->IsBot()) seat->player.gold = hall_.accounts.Find(seat->player.id)->gold;
    if (seat) gold[i] = seat->player.gold;
  }
  return gold;
}

void Table::BeginHand() {
  rooms_.DismissAway(room_);
  if (!CanBegin()) return;  // too few are left
  ReadGold();
  patience_ = {};
  isPlaying_ = true;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    seat->plays = seat->isReady;
    seat->missed = seat->plays ? 0 : seat->missed + 1;
  }
  Next(0, [this] { Begin(); });  // a step of its own: if it fails, it alone is tried again
}

Debt Table::Lost(int from, int to, int64_t gold, const std::vector<Debt>& before) const {
  int64_t most = room_.seats[to]->player.gold;
  for (const Debt& debt : before) most -= debt.from == from && debt.to == to ? debt.amount : 0;
  return {from, to, std::min(gold, most)};
}

std::vector<int64_t> Table::Pay(const std::vector<Debt>& debts, const std::vector<Done>& deeds,
                                const std::vector<Debt>& before) {
  const std::vector<int64_t> had = ReadGold();
  std::vector<int64_t> purses = had;
  PayDebts(purses, before);
  std::vector<int64_t> won = purses;
  PayDebts(purses, debts);
  std::vector<Change> changes;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    won[seat] = purses[seat] - won[seat];
    if (purses[seat] != had[seat]) changes.push_back({room_.seats[seat]->player.id, purses[seat] - had[seat]});
  }
  hall_.database.Whole([&] {
    if (!hall_.accounts.PayHand(room_.Id(), changes)) throw std::logic_error("somebody pays more than he has");
    for (int i = 0; i < SeatCount(); ++i) {
      auto& seat = room_.seats[i];
      if (!seat || !seat->plays || seat->IsBot()) continue;
      CountHand(hall_, seat->player.id, room_.channel->type, purses[i] > had[i]);
      seat->player.level = hall_.accounts.Find(seat->player.id)->level;
    }
    for (auto [seat, deed] : deeds) {
      if (!room_.seats[seat]->IsBot()) Count(hall_, room_.seats[seat]->player.id, deed);
    }
  });
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    room_.seats[seat]->player.gold = purses[seat];
    room_.seats[seat]->won = purses[seat] - had[seat];
  }
  return won;
}

void Table::EndHand(double shown) {
  ++*steps_;  // it is paid: whatever fails from here on, nobody pays again
  isPlaying_ = false;
  shownUntil_ = hall_.Now() + shown;
  for (auto& seat : room_.seats) {
    if (!seat) continue;
    Session* session = hall_.SessionOf(seat->player.id);
    if (session && seat->plays) session->awayResult = seat->isDropped ? std::optional(seat->won) : std::nullopt;
    seat->won = 0;
    seat->plays = false;
    seat->isReady = seat->IsBot() || (!kind.saysReady && seat->isHere);
  }
  rooms_.EndHand(room_);
  After(longestAway, [this, last = shownUntil_] {
    if (!isPlaying_ && last == shownUntil_) rooms_.DismissAway(room_);
  });
  PlanHand();
}

}  // namespace plazio
