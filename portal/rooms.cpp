#include "portal/rooms.h"

#include "portal/table.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

namespace {

constexpr double readyTimeoutSeconds = 60;             // for players who are not ready and in no hand
constexpr int maxHandsSatOut = 3;                      // players who always get ready too late lose their seat
constexpr double secondsBeforeRoomNumberReuse = 3600;  // after a room was deleted; there may still be invitations to it
constexpr double expectedReturnSeconds = 10;           // a disconnected phone may reconnect within this time
constexpr int64_t botGoldInStakes = 300;
constexpr const char* botNames[] = {"Anh Tú",  "Hoa Sen", "Tí Quậy", "Cô Ba",   "Bảy Đờn", "Mai Ly",
                                    "Bác Năm", "Thu Hà",  "Út Hên",  "Lan Chi", "Tám Vui", "Cô Tư"};

}  // namespace

Rooms::Rooms(Server& server) : server(server) {
  server.onSessionDisconnected.push_back([this](const Session& session) {
    if (RoomSeat player = FindSeat(session.account)) HandleDisconnect(player);
  });
  for (const Channel& channel : Channels()) {
    const TableKind* kind = TableKind::Find(*channel.game);
    if (!kind || channel.IsForFriends()) continue;
    int roomCount = 0;
    for (int stake : channel.stakes) {
      for (int type : kind->roomTypes) {
        const int botCount = 1 + roomCount % 3;
        CreateRoomWithBots(channel, type, stake, botCount);
        ++roomCount;
      }
    }
    // Developers can try passwords in this room.
    Room& lockedRoom = CreateRoom(channel, kind->roomTypes.back(), channel.stakes.front(), kind->maxPlayers, "1234");
    lockedRoom.botsAfterReset = 1;
    ResetWithBots(lockedRoom);
  }
}
Rooms::~Rooms() = default;

Room& Rooms::CreateRoom(const Channel& channel, int roomType, int64_t stake, int seatCount,
                        const std::string& password) {
  int number = 1;
  while (reservedRoomNumbers_.contains({&channel, number})) ++number;
  reservedRoomNumbers_.emplace(&channel, number);
  Room& room = rooms_.emplace_back();
  room.channel = &channel;
  room.number = number;
  room.type = roomType;
  room.stake = stake;
  room.seats.resize(seatCount);
  room.password = password;
  room.table = TableKind::Find(*channel.game)->makeTable(*this, room);
  return room;
}

void Rooms::CreateRoomWithBots(const Channel& channel, int roomType, int64_t stake, int botCount) {
  const int seatCount = TableKind::Find(*channel.game)->maxPlayers;
  Room& room = CreateRoom(channel, roomType, stake, seatCount, /*password=*/"");
  room.botsAfterReset = std::min(botCount, seatCount - 1);
  ResetWithBots(room);
}

void Rooms::EnsureJoinableRoom(const Channel& channel, int roomType, int64_t stake) {
  if (channel.IsForFriends()) return;
  const bool hasJoinableRoom = std::ranges::any_of(RoomsIn(channel), [&](auto* room) {
    return room->IsJoinableWithoutPassword() && room->HasTypeAndStake(roomType, stake);
  });
  if (!hasJoinableRoom) CreateRoomWithBots(channel, roomType, stake, /*botCount=*/1);
}

void Rooms::ResetWithBots(Room& room) {
  room.seats.assign(room.seats.size(), {});
  room.ownerSeat = room.bossSeat = -1;
  room.table = room.table->kind.makeTable(*this, room);
  for (int i = 0; i < room.botsAfterReset; ++i) AddBot(room);
}

std::vector<const Room*> Rooms::RoomsIn(const Channel& channel) const {
  std::vector<const Room*> found;
  for (const Room& room : rooms_) {
    if (room.channel == &channel) found.push_back(&room);
  }
  return found;
}

int Rooms::PlayerCount(const Channel& channel) const {
  int count = 0;
  for (const Room* room : RoomsIn(channel)) count += room->PlayerCount();
  for (auto& [account, session] : server.sessions) {
    const Location& location = session.location;
    const bool isInChannel =
        location.state == Common::LocationInfo::LOCATION_CHANNEL && location.channelId == channel.id;
    if (session.connectionId && isInChannel) ++count;
  }
  return count;
}

Room* Rooms::Find(std::string_view id) {
  auto found = std::ranges::find(rooms_, id, &Room::Id);
  return found == rooms_.end() ? nullptr : &*found;
}

Rooms::RoomSeat Rooms::FindSeat(int64_t account) {
  for (Room& room : rooms_) {
    for (int seat = 0; seat < int(room.seats.size()); ++seat) {
      if (room.seats[seat] && room.seats[seat]->player.id == account) return {&room, seat};
    }
  }
  return {};
}

bool Rooms::IsInHand(int64_t account) {
  const RoomSeat player = FindSeat(account);
  return player && player.room->table->IsInHand(player.seat);
}

Rooms::RoomSeat Rooms::FindBot(std::string_view plazioId) {
  for (Room& room : rooms_) {
    for (int seat = 0; seat < int(room.seats.size()); ++seat) {
      const auto& candidate = room.seats[seat];
      if (candidate && candidate->IsBot() && candidate->player.plazioId == plazioId) return {&room, seat};
    }
  }
  return {};
}

// ---- sitting down --------------------------------------------------------------------------------
int Rooms::AddPlayerToFreeSeat(Room& room, Account player) {
  const auto freeSeat = std::ranges::find(room.seats, false, &std::optional<Seat>::has_value);
  const int seat = static_cast<int>(freeSeat - room.seats.begin());
  const bool isFirstHuman = player.id && !room.HasHuman();  // the id of all bots is 0
  room.seats[seat] = Seat{std::move(player)};
  if (room.ownerSeat < 0 || isFirstHuman) {  // the first human takes over from a bot
    room.ownerSeat = seat;
    room.bossSeat = seat;
  }
  if (Session* session = server.FindSession(room.seats[seat]->player.id)) {
    session->location = {Common::LocationInfo::LOCATION_GAME, room.channel->id, room.number};
  }
  StartReadyTimeout({&room, seat});
  room.table->OnPlayerEntered(seat);
  SendRoomUpdateToChannel(room);
  if (room.HasHuman() && room.IsFull()) EnsureJoinableRoom(*room.channel, room.type, room.stake);
  return seat;
}

void Rooms::AddBot(Room& room) {
  auto isTaken = [&](const char* name) {
    return std::ranges::any_of(room.seats, [&](auto& seat) { return seat && seat->player.nickname == name; });
  };
  while (isTaken(botNames[nextBotNumber_ % std::size(botNames)])) ++nextBotNumber_;
  const int number = nextBotNumber_++;
  Account bot;
  bot.plazioId = "B" + std::to_string(number + 1);
  bot.nickname = botNames[number % std::size(botNames)];
  bot.sex = 1 + number % 2;  // botNames are alternately male (1) and female (2)
  bot.gold = botGoldInStakes * room.stake;
  AddPlayerToFreeSeat(room, bot);
}

// ---- leaving -------------------------------------------------------------------------------------
void Rooms::TellAllExitStatus(Room& room, int seat, ExitType type, Common::ExitRoomToC::eExitReasonDetail reason) {
  Common::ExitRoomToC notice;
  notice.set_seat_index(seat);
  notice.set_exit_type(type);
  notice.set_reasondetail(reason);
  notice.set_room_owner_seat_index(room.ownerSeat);
  notice.set_boss_seat_index(room.bossSeat);
  TellAll(room, notice);
}

void Rooms::RemovePlayer(Room& room, int seat, ExitType type, bool isKicked) {
  const auto successor = [&] {  // the next player after this seat, a human if there is one
    int firstBot = -1;
    for (int distance = 1; distance < int(room.seats.size()); ++distance) {
      const int other = (seat + distance) % int(room.seats.size());
      if (!room.seats[other]) continue;
      if (!room.seats[other]->IsBot()) return other;
      if (firstBot < 0) firstBot = other;
    }
    return firstBot;
  };
  Seat& player = *room.seats[seat];
  const int64_t account = player.player.id;
  Session* session = server.FindSession(account);
  const bool isInOtherApp = session && !room.channel->game->IsOfferedByApp(session->appId);
  // TellOne sends nothing to a paused app, because its table does not count as open. Here the table is marked as open,
  // so that the player later sees why they lost the seat. If they missed a hand's result, the lobby shows that instead.
  if (player.isAppPaused && session && session->unseenHandGoldChange.value_or(0) == 0) player.hasTableOpen = true;
  if (room.ownerSeat == seat) {
    room.kickedAccounts.clear();
    room.ownerSeat = successor();
  }
  if (room.bossSeat == seat) room.bossSeat = successor();
  auto reason = Common::ExitRoomToC::REASON_NONE;
  if (player.isAfk) reason = Common::ExitRoomToC::REASON_AFK;
  if (isKicked) reason = Common::ExitRoomToC::REASON_KICK_OUT;
  TellAllExitStatus(room, seat, type, reason);
  if (session && session->location.channelId == room.channel->id && session->location.roomNo == room.number) {
    session->location = {Common::LocationInfo::LOCATION_CHANNEL, room.channel->id};
    if (isInOtherApp) {  // the other app does not have this channel, so the player is in its lobby
      const auto game = std::ranges::find(Games(), session->appId, &Game::ownAppId);
      session->location = {Common::LocationInfo::LOCATION_LOBBY, game->channelPrefix + ":LOBBY"};
    }
    session->reconnectTimeoutStartedAt = server.Now();
  }
  room.seats[seat].reset();
  server.PushLobbyAfterTable(account);
  // The app of another game did not show how this table changed the player's gold.
  if (isInOtherApp) server.PushBalances(account);
  SendRoomUpdateToChannel(room);
  room.table->OnPlayerLeftOrUnready();
  if (room.HasHuman()) return;
  server.RunAfter(0, [this, id = room.Id()] {  // later, because the caller still uses the room
    if (Room* emptyRoom = Find(id)) DeleteOrResetIfNoHumans(*emptyRoom);
  });
}

void Rooms::DeleteOrResetIfNoHumans(Room& room) {
  if (room.HasHuman()) return;
  const Channel& channel = *room.channel;
  const int type = room.type;
  const int64_t stake = room.stake;
  const bool hasSubstitute = std::ranges::any_of(RoomsIn(channel), [&](auto* other) {
    return other != &room && other->botsAfterReset && other->IsJoinableWithoutPassword() &&
           other->HasTypeAndStake(type, stake);
  });
  const bool isNeeded = !room.password.empty() || !hasSubstitute;  // developers need the portal's locked room
  if (room.botsAfterReset && isNeeded) return ResetWithBots(room);
  SendRoomUpdateToChannel(room, Removed);
  server.RunAfter(secondsBeforeRoomNumberReuse,
                  [this, number = std::pair(&channel, room.number)] { reservedRoomNumbers_.erase(number); });
  rooms_.remove_if([&](const Room& other) { return &other == &room; });
  EnsureJoinableRoom(channel, type, stake);
}

void Rooms::HandleLeaveRequest(RoomSeat player) {
  if (!player.room->table->IsInHand(player.seat)) return RemovePlayer(*player.room, player.seat);
  Seat& seat = *player;
  seat.leavesAfterHand = seat.isKicked || !seat.leavesAfterHand;  // a second request cancels the first, but not a kick
  TellAllExitStatus(*player.room, player.seat, seat.leavesAfterHand ? AfterHand : LeaveCancelled);
}

void Rooms::Kick(RoomSeat player) {
  if (player->isKicked) return;  // each repeated message would open another alert in the player's lobby
  player.room->kickedAccounts.insert(player->player.id);
  server.Push(player->player.id, Aiocommon::AIOKickOutToC());
  if (!player.room->table->IsInHand(player.seat))
    return RemovePlayer(*player.room, player.seat, Immediate, /*isKicked=*/true);
  player->isKicked = true;
  player->leavesAfterHand = true;
  TellAllExitStatus(*player.room, player.seat, AfterHand);
}

bool Rooms::IsConnectedOrExpectedBack(const Room& room, const Seat& seat) {
  const Session* session = server.FindSession(seat.player.id);
  if (!session) return false;
  if (session->connectionId) return room.channel->game->IsOfferedByApp(session->appId);
  return server.Now() - session->reconnectTimeoutStartedAt < expectedReturnSeconds;
}

void Rooms::RemoveAllHumans(Room& room) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (room.seats[seat] && !room.seats[seat]->IsBot()) RemovePlayer(room, seat);
  }
}

void Rooms::RemoveLeaversAfterHand(Room& room) {
  for (int i = 0; i < int(room.seats.size()); ++i) {
    if (!room.seats[i]) continue;
    Seat& seat = *room.seats[i];
    const int64_t fullBotGold = room.stake * botGoldInStakes;
    const bool neverPlays = seat.consecutiveHandsSatOut >= maxHandsSatOut;
    if (seat.IsBot()) {
      if (seat.player.gold < fullBotGold / 3) seat.player.gold = fullBotGold;
    } else if (seat.player.gold < room.stake) {
      RemovePlayer(room, i, NoMoney);
    } else if (seat.leavesAfterHand || neverPlays || (seat.mustReopenTable && !IsConnectedOrExpectedBack(room, seat))) {
      seat.isAfk |= neverPlays;  // RemovePlayer sends this as the reason
      RemovePlayer(room, i, Immediate, seat.isKicked);
    } else if (!seat.isReady && !seat.readyTimeoutStartedAt) {
      StartReadyTimeout({&room, i});
    }
  }
  SendRoomUpdateToChannel(room);  // the players' gold changed
}

void Rooms::RemoveAfkPlayers(Room& room) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (room.seats[seat] && room.seats[seat]->isAfk) RemovePlayer(room, seat);
  }
}

void Rooms::HandleAppPause(RoomSeat player) {
  player->isAppPaused = true;  // stays true if the paused app also loses the connection
  HandleDisconnect(player);
}

void Rooms::HandleDisconnect(RoomSeat player) {
  Seat& seat = *player;
  if (seat.mustReopenTable) return;
  seat.mustReopenTable = true;
  seat.hasTableOpen = false;
  seat.isAfk = false;  // the app can no longer report a change
  Common::DisconnectRoomToC notice;
  notice.set_seat_index(player.seat);
  notice.set_is_disconnect(true);
  TellAll(*player.room, notice);
  if (!player.room->table->IsInHand(player.seat)) {
    seat.isReady = false;  // the next hand starts without this player, who could only lose it
    // A running timeout does not start again. Otherwise players could keep their seat by disconnecting repeatedly.
    if (!seat.readyTimeoutStartedAt) StartReadyTimeout(player);
    player.room->table->OnPlayerLeftOrUnready();
  }
}

void Rooms::StartReadyTimeout(RoomSeat player) {
  Seat& seat = *player;
  if (seat.IsBot()) return;
  seat.readyTimeoutStartedAt = server.Now();
  server.RunAfter(readyTimeoutSeconds, [this, account = seat.player.id, startedAt = seat.readyTimeoutStartedAt] {
    const RoomSeat player = FindSeat(account);
    if (!player || player->readyTimeoutStartedAt != startedAt || player.room->table->IsInHand(player.seat)) return;
    player->isAfk = true;
    RemovePlayer(*player.room, player.seat);
  });
}

// ---- messages from players -----------------------------------------------------------------------
void Rooms::PassMessageToTable(Call& call, const std::string& bytes) {
  const std::string& name = call.header.msg_name();
  if (RoomSeat player = FindSeat(call.connection.authenticatedAccount))
    return player.room->table->HandleMessage(call, player.seat, bytes);
  if (name == "RoomInfoRequest" || name == "AIORoomInfoRequest" || name == "RummyGetRoomStateReq") {
    // The app is opening a table at which the player has no seat any more. This message makes the app leave it.
    Base::ForceLeaveRoomRecv leave;
    leave.set_room_id(call.session().location.channelId);  // clients ignore this id
    server.Push(call.connection, leave);
  } else if (!Table::IsTableMessage(name)) {
    // A message for a table is not an error, because the player may just have left the table.
    server.LogError(name + " is not offered");
  }
}

// ---- messages to players -------------------------------------------------------------------------
void Rooms::TellAll(Room& room, const Message& message, int exceptSeat) {
  for (int seat = 0; seat < int(room.seats.size()); ++seat) {
    if (seat != exceptSeat) TellOne(room, seat, message);
  }
}

void Rooms::TellOne(Room& room, int seat, const Message& message) {
  if (room.seats[seat] && room.seats[seat]->hasTableOpen) server.Push(room.seats[seat]->player.id, message);
}

void Rooms::SendRoomUpdateToChannel(Room& room) {
  const bool wasAnnounced = std::exchange(room.isAnnouncedInChannel, true);
  SendRoomUpdateToChannel(room, wasAnnounced ? Changed : Added);
}

void Rooms::SendRoomUpdateToChannel(const Room& room, RoomUpdateType type) {
  Common::RoomUpdateToC update;
  update.set_type(type);
  *update.mutable_lobby_room_infos() = ToChannelRoomInfo(server, room);
  for (auto& [account, session] : server.sessions) {
    const Location& location = session.location;
    const bool isInChannel =
        location.state == Common::LocationInfo::LOCATION_CHANNEL && location.channelId == room.channel->id;
    if (isInChannel) server.Push(account, update);
  }
}

Common::ChannelRoomInfo ToChannelRoomInfo(Server& server, const Room& room) {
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
    FillPublicProfile(server, seat->player, player);
    player.set_class_type(std::to_string(UserClassIdForGold(seat->player.gold)));
  }
  return info;
}

}  // namespace plazio
