#include "portal/rooms.h"

#include "portal/table.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

namespace {

constexpr double keptSeat = 60;     // seconds for whoever is not ready, while he plays no hand
constexpr int mostMissed = 3;       // hands; whoever is ready for them only once they have begun never plays
constexpr double oldNumber = 3600;  // seconds until a room may have that of another one, which somebody was invited to
constexpr double shortDrop = 10;    // seconds; his phone is dialling again
constexpr int64_t botStakes = 300;  // that a bot has in his purse
constexpr const char* botNames[] = {"Anh Tú",  "Hoa Sen", "Tí Quậy", "Cô Ba",   "Bảy Đờn", "Mai Ly",
                                    "Bác Năm", "Thu Hà",  "Út Hên",  "Lan Chi", "Tám Vui", "Cô Tư"};

}  // namespace

Rooms::Rooms(Hall& hall) : hall(hall) {
  hall.dropped.push_back([this](const Session& session) {
    if (Found player = Of(session.account)) Drop(player);
  });
  for (const Channel& channel : Channels()) {
    const TableKind* kind = TableKind::Of(*channel.game);
    if (!kind || channel.IsForFriends()) continue;
    int bots = 0;
    for (int stake : channel.stakes) {
      for (int type : kind->types) Stand(channel, type, stake, 1 + bots++ % 3);
    }
    Room& locked = Make(channel, kind->types.back(), channel.stakes.front(), kind->players, "1234");
    locked.standingBots = 1;
    Fill(locked);
  }
}
Rooms::~Rooms() = default;

Room& Rooms::Make(const Channel& channel, int type, int64_t stake, int size, const std::string& password) {
  int number = 1;
  while (!numbers_.emplace(&channel, number).second) ++number;
  Room& room = rooms_.emplace_back();
  room.channel = &channel;
  room.number = number;
  room.type = type;
  room.stake = stake;
  room.seats.resize(size);
  room.password = password;
  room.table = TableKind::Of(*channel.game)->make(*this, room);
  return room;
}

void Rooms::Stand(const Channel& channel, int type, int64_t stake, int bots) {
  const int size = TableKind::Of(*channel.game)->players;
  Room& room = Make(channel, type, stake, size, "");
  room.standingBots = std::min(bots, size - 1);
  Fill(room);
}

void Rooms::KeepOpen(const Channel& channel, int type, int64_t stake) {
  if (channel.IsForFriends()) return;
  if (std::ranges::none_of(In(channel), [&](auto* room) { return room->IsOpen() && room->Fits(type, stake); })) {
    Stand(channel, type, stake, 1);
  }
}

void Rooms::Fill(Room& room) {
  room.seats.assign(room.seats.size(), {});
  room.owner = room.boss = -1;
  room.table = room.table->kind.make(*this, room);
  for (int i = 0; i < room.standingBots; ++i) SitBot(room);
}

std::vector<const Room*> Rooms::In(const Channel& channel) const {
  std::vector<const Room*> found;
  for (const Room& room : rooms_) {
    if (room.channel == &channel) found.push_back(&room);
  }
  return found;
}

int Rooms::CountIn(const Channel& channel) const {
  int count = 0;
  for (const Room* room : In(channel)) count += room->Count();
  for (auto& [account, session] : hall.sessions) {
    const Place& place = session.place;
    count += session.line && place.state == Common::LocationInfo::LOCATION_CHANNEL && place.channelId == channel.id;
  }
  return count;
}

Room* Rooms::Find(std::string_view id) {
  auto found = std::ranges::find(rooms_, id, &Room::Id);
  return found == rooms_.end() ? nullptr : &*found;
}

Rooms::Found Rooms::Of(int64_t account) {
  for (Room& room : rooms_) {
    for (int seat = 0; seat < int(room.seats.size()); ++seat) {
      if (room.seats[seat] && room.seats[seat]->player.id == account) return {&room, seat};
    }
  }
  return {};
}

bool Rooms::IsInHand(int64_t account) {
  const Found player = Of(account);
  return player && player.room->table->IsInHand(player.seat);
}

Rooms::Found Rooms::OfBot(std::string_view plazioId) {
  for (Room& room : rooms_) {
    for (int seat = 0; seat < int(room.seats.size()); ++seat) {
      const auto& taken = room.seats[seat];
      if (taken && taken->IsBot() && taken->player.plazioId == plazioId) return {&room, seat};
    }
  }
  return {};
}

// ---- coming --------------------------------------------------------------------------------------
int Rooms::Sit(Room& room, Account player) {
  const int seat =
      static_cast<int>(std::ranges::find(room.seats, false, &std::optional<Seat>::has_value) - room.seats.begin());
  const bool isHost = room.owner < 0 || (player.id && !room.HasHuman());  // bots wait for his word
  room.seats[seat] = Seat{std::move(player)};
  if (isHost) room.owner = room.boss = seat;
  if (Session* session = hall.SessionOf(room.seats[seat]->player.id)) {
    session->place = {Common::LocationInfo::LOCATION_GAME, room.channel->id, room.number};
  }
  Await({&room, seat});
  room.table->Came(seat);
  Changed(room);
  if (room.HasHuman() && room.IsFull()) KeepOpen(*room.channel, room.type, room.stake);
  return seat;
}

void Rooms::SitBot(Room& room) {
  auto isTaken = [&](const char* name) {
    return std::ranges::any_of(room.seats, [&](auto& seat) { return seat && seat->player.nickname == name; });
  };
  while (isTaken(botNames[bots_ % std::size(botNames)])) ++bots_;
  Account bot;
  const int number = bots_++;
  bot.plazioId = "B" + std::to_string(number + 1);
  bot.nickname = botNames[number % std::size(botNames)];
  bot.sex = 1 + number % 2;
  bot.gold = botStakes * room.stake;
  Sit(room, bot);
}

// ---- going ---------------------------------------------------------------------------------------
void Rooms::TellOfExit(Room& room, int seat, Why why, Common::ExitRoomToC::eExitReasonDetail detail) {
  Common::ExitRoomToC notice;
  notice.set_seat_index(seat);
  notice.set_exit_type(why);
  notice.set_reasondetail(detail);
  notice.set_room_owner_seat_index(room.owner);
  notice.set_boss_seat_index(room.boss);
  Tell(room, notice);
}

void Rooms::Leave(Room& room, int seat, Why why, bool isPutOut) {
  auto next = [&](int from) {  // the next seat, a human's before a bot's
    if (from != seat) return from;
    int found = -1;
    for (int i = 1; i < int(room.seats.size()); ++i) {
      const int other = (seat + i) % int(room.seats.size());
      if (!room.seats[other]) continue;
      if (!room.seats[other]->IsBot()) return other;
      if (found < 0) found = other;
    }
    return found;
  };
  Session* session = hall.SessionOf(room.seats[seat]->player.id);
  // He reads why when he wakes, unless he reads there what a hand without him has brought.
  if (room.seats[seat]->isAsleep && session && !session->awayResult.value_or(0)) room.seats[seat]->isHere = true;
  if (room.owner == seat) room.putOut.clear();
  room.owner = next(room.owner);
  room.boss = next(room.boss);
  TellOfExit(room, seat, why,
             isPutOut                   ? Common::ExitRoomToC::REASON_KICK_OUT
             : room.seats[seat]->isAway ? Common::ExitRoomToC::REASON_AFK
                                        : Common::ExitRoomToC::REASON_NONE);
  if (session && session->place.channelId == room.channel->id && session->place.roomNo == room.number) {
    session->place = {Common::LocationInfo::LOCATION_CHANNEL, room.channel->id};
    session->droppedAt = hall.Now();  // if he is away, he has as long from now to hear how the hand went
  }
  const int64_t account = room.seats[seat]->player.id;
  room.seats[seat].reset();
  hall.TellOfReturn(account);
  // He sees his gold in another game's lobby, and has not been at this table to see it move.
  if (session && !room.channel->game->IsServedBy(session->service)) hall.PushPurses(account);
  Changed(room);
  room.table->Left();
  if (!room.HasHuman())
    hall.After(0, [this, id = room.Id()] {  // not under the feet of who has called
      if (Room* deserted = Find(id)) EndIfDeserted(*deserted);
    });
}

void Rooms::EndIfDeserted(Room& room) {
  if (room.HasHuman()) return;
  const Channel& channel = *room.channel;
  const int type = room.type;
  const int64_t stake = room.stake;
  const bool isNeeded = !room.password.empty() || std::ranges::none_of(In(channel), [&](auto* other) {
    return other != &room && other->standingBots && other->IsOpen() && other->Fits(type, stake);
  });
  if (room.standingBots && isNeeded) return Fill(room);
  Changed(room, true);
  hall.After(oldNumber, [this, number = std::pair(&channel, room.number)] { numbers_.erase(number); });
  rooms_.remove_if([&](const Room& other) { return &other == &room; });
  KeepOpen(channel, type, stake);
}

void Rooms::AskToLeave(Found player) {
  if (!player.room->table->IsInHand(player.seat)) return Leave(*player.room, player.seat);
  Seat& seat = *player;
  seat.leaves = seat.isPutOut || !seat.leaves;
  TellOfExit(*player.room, player.seat, seat.leaves ? Reserved : Stays);
}

void Rooms::PutOut(Found player) {
  if ((*player).isPutOut) return;  // each word of it opens a notice in his lobby
  player.room->putOut.insert((*player).player.id);
  hall.Push((*player).player.id, Aiocommon::AIOKickOutToC());
  if (!player.room->table->IsInHand(player.seat)) return Leave(*player.room, player.seat, Gone, true);
  (*player).leaves = (*player).isPutOut = true;
  TellOfExit(*player.room, player.seat, Reserved);
}

bool Rooms::HasLine(const Room& room, const Seat& seat) {
  const Session* session = hall.SessionOf(seat.player.id);
  if (!session) return false;
  return session->line ? room.channel->game->IsServedBy(session->service) : hall.Now() - session->droppedAt < shortDrop;
}

void Rooms::Clear(Room& room) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (room.seats[seat] && !room.seats[seat]->IsBot()) Leave(room, seat);
  }
}

void Rooms::EndHand(Room& room) {
  for (int i = 0; i < int(room.seats.size()); ++i) {
    if (!room.seats[i]) continue;
    Seat& seat = *room.seats[i];
    const bool neverPlays = seat.missed >= mostMissed;
    if (seat.IsBot()) {
      if (seat.player.gold < room.stake * botStakes / 3) seat.player.gold = room.stake * botStakes;
    } else if (seat.player.gold < room.stake) {
      Leave(room, i, NoMoney);
    } else if (seat.leaves || neverPlays || (seat.isDropped && !HasLine(room, seat))) {
      seat.isAway |= neverPlays;
      Leave(room, i, Gone, seat.isPutOut);
    } else if (!seat.isReady && !seat.awaitedSince) {  // who has not come since he sat down is awaited already
      Await({&room, i});
    }
  }
  Changed(room);  // they have other gold now
}

void Rooms::DismissAway(Room& room) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (room.seats[seat] && room.seats[seat]->isAway) Leave(room, seat);
  }
}

void Rooms::Drop(Found player, bool isAsleep) {
  Seat& seat = *player;
  seat.isAsleep |= isAsleep;  // and is not dialling, should he lose that line, too
  if (std::exchange(seat.isDropped, true)) return;
  seat.isHere = false;
  seat.isAway = false;  // so said the app that is gone
  Common::DisconnectRoomToC notice;
  notice.set_seat_index(player.seat);
  notice.set_is_disconnect(true);
  Tell(*player.room, notice);
  if (!player.room->table->IsInHand(player.seat)) {  // no hand begins with him: he could only lose it
    seat.isReady = false;
    if (!seat.awaitedSince) Await(player);  // once: or he would keep his seat by doing it again
    player.room->table->Left();
  }
}

void Rooms::Await(Found player) {
  Seat& seat = *player;
  if (seat.IsBot()) return;
  seat.awaitedSince = hall.Now();
  hall.After(keptSeat, [this, account = seat.player.id, since = seat.awaitedSince] {
    Found still = Of(account);
    if (!still || (*still).awaitedSince != since || still.room->table->IsInHand(still.seat)) return;
    (*still).isAway = true;
    Leave(*still.room, still.seat);
  });
}

// ---- his table -----------------------------------------------------------------------------------
void Rooms::Hear(Call& call, const std::string& bytes) {
  const std::string& name = call.header.msg_name();
  if (Found player = Of(call.visit.account)) return player.room->table->Hear(call, player.seat, bytes);
  if (name == "RoomInfoRequest" || name == "AIORoomInfoRequest" || name == "RummyGetRoomStateReq") {
    Base::ForceLeaveRoomRecv leave;
    leave.set_room_id(call.session().place.channelId);
    hall.Push(call.visit, leave);
  } else if (!Table::Knows(name)) {  // else it was for the table that he has left
    hall.Error(name + " is not offered");
  }
}

// ---- telling -------------------------------------------------------------------------------------
void Rooms::Tell(Room& room, const Message& message, int except) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (seat != except) Tell(room, seat, message);
  }
}

void Rooms::Tell(Room& room, int seat, const Message& message) {
  if (room.seats[seat] && room.seats[seat]->isHere) hall.Push(room.seats[seat]->player.id, message);
}

void Rooms::Changed(Room& room, bool isGone) {
  enum { Added, Updated, Removed };
  Common::RoomUpdateToC update;
  update.set_type(isGone ? Removed : std::exchange(room.isKnown, true) ? Updated : Added);
  *update.mutable_lobby_room_infos() = Describe(hall, room);
  for (auto& [account, session] : hall.sessions) {
    const Place& place = session.place;
    if (place.state == Common::LocationInfo::LOCATION_CHANNEL && place.channelId == room.channel->id) {
      hall.Push(account, update);
    }
  }
}

Common::ChannelRoomInfo Describe(Hall& hall, const Room& room) {
  Common::ChannelRoomInfo info;
  info.set_room_id(room.Id());
  info.set_room_no(room.number);
  info.set_password(room.password.empty() ? "" : "*");
  info.set_room_type(room.type);
  info.set_max_player_count(static_cast<int>(room.seats.size()));
  info.set_seed_money(room.stake);
  for (const auto& seat : room.seats) {
    if (!seat) continue;
    auto& player = *info.add_room_user_info();
    Portray(hall, seat->player, player);
    player.set_class_type(std::to_string(ClassOf(seat->player.gold)));
  }
  return info;
}

}  // namespace plazio
