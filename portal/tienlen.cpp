// Who sits at a table of Tien len, and how its hands begin.
#include "portal/tienlen_table.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

constexpr double patience = 20;      // seconds for whoever is not ready yet: his phone may have to open the table
constexpr double mostPatience = 30;  // of those who are ready, whatever the others do

void TienlenTable::Next(double seconds, std::function<void()> act) {
  hall_.After(seconds, [step = ++*steps_, steps = std::weak_ptr(steps_), act] {
    auto now = steps.lock();
    if (now && *now == step) act();
  });
}
void TienlenTable::After(double seconds, std::function<void()> act) {
  hall_.After(seconds, [steps = std::weak_ptr(steps_), act] {
    if (auto alive = steps.lock()) act();
  });
}

int TienlenTable::After(int seat, const std::function<bool(int)>& fits) const {  // the next one upwards
  for (int i = 1; i <= seatCount; ++i) {
    if (fits((seat + i) % seatCount)) return (seat + i) % seatCount;
  }
  return -1;
}

// ---- who is there ---------------------------------------------------------------------------------
static Tienlen::TienLenRoomPlayerInfo DescribePlayer(const Seat& seat, int index, bool plays) {
  Tienlen::TienLenRoomPlayerInfo info;
  info.set_seat_index(index);
  info.set_user_id(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_plazio_id(seat.player.plazioId);
  info.set_nickname(seat.player.nickname);
  info.set_level(static_cast<float>(seat.player.level));
  info.set_player_type(plays ? 1 : 2);
  info.set_game_money(seat.player.gold);
  info.set_is_exit_reserve(seat.leaves);
  info.set_sex(seat.player.sex);
  info.set_device_type(Common::DeviceInfo::DeviceType(1));
  info.set_is_disconnect(seat.isDropped);
  return info;
}

void TienlenTable::Came(int seat) {
  Tienlen::AddRoomPlayerInfoToC notice;
  hands_[seat] = {};
  if (winner_ == seat) winner_ = -1;  // that was somebody else
  *notice.mutable_room_player_info() = DescribePlayer(*room_.seats[seat], seat, state_ == State::Waiting);
  rooms_.Tell(room_, notice, seat);
  Seat& player = *room_.seats[seat];
  player.isReady = player.IsBot();
  Invite();
}

Tienlen::RoomInfoReply TienlenTable::Describe(int own) const {
  Tienlen::RoomInfoReply reply;
  Tienlen::TienLenRoomInfo& info = *reply.mutable_room_info();
  info.set_channel_type(room_.channel->type);
  info.set_channel_no(room_.channel->index);
  info.set_room_id(room_.Id());
  info.set_room_no(room_.number);
  info.set_password(room_.password);
  info.set_room_type(room_.type);
  info.set_mission_seat_index(-1);
  info.set_max_player_count(room_.size);
  info.set_player_count(room_.Count());
  info.set_room_state(state_ == State::Waiting ? Tienlen::ROOM_STATE_WAITING
                      : state_ == State::Pick  ? Tienlen::ROOM_STATE_SUN_SELECT
                                               : Tienlen::ROOM_STATE_THROW_CARD);
  info.set_seed_money(room_.stake);
  info.set_room_owner_seat_index(room_.owner);
  info.set_boss_seat_index(room_.boss);
  info.set_current_turn_index(state_ == State::Turn ? turn_ : -1);
  for (const CardData& card : bottom_) info.add_bottom_cards(card.GetServerData());
  info.set_bomb_seat_index(-1);
  for (int seat = 0; seat < seatCount; ++seat) {
    if (!room_.seats[seat]) continue;
    const Hand& hand = hands_[seat];
    auto& player = *reply.add_room_player_infos();
    player = DescribePlayer(*room_.seats[seat], seat, state_ == State::Waiting || hand.plays);
    player.set_is_pass(hand.passed);
    player.set_rank(hand.rank);
    for (const CardData& card : hand.cards) player.add_hand_cards(seat == own ? card.GetServerData() : -1);
  }
  reply.set_max_throw_timer_count(int(turnTime));
  return reply;
}

// ---- waiting --------------------------------------------------------------------------------------
void TienlenTable::Ready(int seat) {
  room_.seats[seat]->awaitedSince = 0;
  if (state_ == State::Turn) return rooms_.Tell(room_, seat, Notice());
  if (state_ == State::Pick) {  // a count of 0 would begin it anew on his screen
    Tienlen::SelectTurnCardToC pick = DescribePick();
    pick.set_timer_count(std::max(1, pick.timer_count()));
    return rooms_.Tell(room_, seat, pick);
  }
  if (state_ != State::Waiting) return;
  room_.seats[seat]->isReady = true;
  Invite();
}

void TienlenTable::FillWithBots() {
  const auto bots = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->IsBot(); });
  const bool isDue = room_.password.empty() && !room_.IsFull() && bots < hall_.options.botCount;
  if (isFilling_ || !isDue) return;
  isFilling_ = true;
  After(0.5, [this] {
    if (state_ == State::Waiting && !room_.IsFull() && room_.HasHuman()) rooms_.SitBot(room_);
    isFilling_ = false;
    Invite();
  });
}

void TienlenTable::Invite() {
  if (state_ != State::Waiting) return;
  ++*steps_;
  int ready = 0;
  bool isHumanReady = false;
  double begin = hall_.Now() + 2;
  for (const auto& seat : room_.seats) {
    if (!seat) continue;
    ready += seat->isReady;
    isHumanReady |= seat->isReady && !seat->IsBot();
    if (!seat->isReady) begin = std::max(begin, seat->awaitedSince + patience);
  }
  if (isHumanReady) FillWithBots();
  if (ready < 2 || !isHumanReady) {
    canBeginSince_ = 0;
    return;
  }
  if (!canBeginSince_) canBeginSince_ = hall_.Now();
  if (isFilling_) return;
  const Seat& boss = *room_.seats[room_.boss];
  const double latest = canBeginSince_ + mostPatience;
  if (boss.isReady && !boss.IsBot()) {
    rooms_.Tell(room_, room_.boss, Aiocommon::AIOBossCanStartGameNoti());
    begin = latest;
  }
  Next(std::min(begin, latest) - hall_.Now(), [this] { Begin(); });
}

void TienlenTable::Start(int seat) {
  const auto ready = std::ranges::count_if(room_.seats, [](auto& other) { return other && other->isReady; });
  if (state_ == State::Waiting && seat == room_.boss && room_.seats[seat]->isReady && ready >= 2) Begin();
}

void TienlenTable::ReadGold(int seat) {
  Account& player = room_.seats[seat]->player;
  if (player.id) player.gold = hall_.accounts.Find(player.id)->gold;
}

void TienlenTable::Begin() {
  canBeginSince_ = 0;
  for (int seat = 0; seat < seatCount; ++seat) {
    hands_[seat] = {};
    if (!room_.seats[seat] || !room_.seats[seat]->isReady) continue;
    hands_[seat].plays = true;
    ReadGold(seat);
  }
  bottom_.clear();
  if (hasPlayed_ || !hall_.deals.empty()) {
    DealCards(winner_ >= 0 && hands_[winner_].plays ? winner_ : -1);
  } else {
    BeginPick();
  }
  hasPlayed_ = true;
}

// ---- messages -------------------------------------------------------------------------------------
namespace {
template <class M>
void OnTable(Hall& hall, const std::shared_ptr<Rooms>& rooms,
             std::function<void(TienlenTable&, int seat, const M&)> act) {
  hall.On<M>(Needs::Name, [rooms, act](Call& call, const M& message) {
    auto player = rooms->Of(call.visit.account);
    if (player) act(dynamic_cast<TienlenTable&>(*player.room->table), player.seat, message);
  });
}

}  // namespace

std::unique_ptr<Table> MakeTienlenTable(Rooms& rooms, Room& room) {
  return std::make_unique<TienlenTable>(rooms, room);
}

void OfferTienlen(Hall& hall, std::shared_ptr<Rooms> rooms) {
  hall.On<Tienlen::RoomInfoRequest>(Needs::Name, [rooms](Call& call, auto&) {
    auto player = rooms->Of(call.visit.account);
    if (!player) {
      Base::ForceLeaveRoomRecv leave;
      leave.set_room_id(call.session().place.channelId);
      return call.hall.Push(call.visit, leave);
    }
    Seat& seat = *player;
    seat.isHere = true;
    if (std::exchange(seat.isDropped, false)) {
      Common::DisconnectRoomToC back;
      back.set_seat_index(player.seat);
      rooms->Tell(*player.room, back, player.seat);
    }
    call.Reply(dynamic_cast<TienlenTable&>(*player.room->table).Describe(player.seat));
  });
  OnTable<Aiocommon::AIOReadyGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Ready(seat); });
  OnTable<Tienlen::StartGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Start(seat); });
  OnTable<Tienlen::SelectCardToS>(hall, rooms,
                                  [](auto& table, int seat, auto& pick) { table.PickCard(seat, pick.card_index()); });
  OnTable<Tienlen::TienLenSelectCardToS>(
      hall, rooms, [](auto& table, int seat, auto& pick) { table.PickCard(seat, pick.card_index()); });
  OnTable<Tienlen::ThrowCardToS>(hall, rooms, [](auto& table, int seat, auto& thrown) { table.Throw(seat, thrown); });
  OnTable<Tienlen::ResumedGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Resume(seat); });
  hall.On<Tienlen::TienLenTimeOutExitToS>(Needs::Name, [rooms](Call& call, auto& message) {
    if (auto player = rooms->Of(call.visit.account)) (*player).isAway = message.istimeoutexit();
  });
}

}  // namespace plazio
