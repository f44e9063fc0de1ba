// Entering channels, and finding, creating and joining rooms.
#include "net/packet.h"
#include "portal/player_text.h"
#include "portal/relationships.h"
#include "portal/table.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

namespace {

using Common::CreateRoomResult;
using Common::EnterChannelToC;
using Common::JoinRoomResult;
using Common::LocationInfo;

// Returns the channel that the player is in, also while they are in one of its rooms. Returns null in a lobby.
const Channel* FindCallerChannel(Call& call) { return FindChannel(call.session().location.channelId); }

constexpr int lobbyChannelType = -2;  // reported for players in a lobby, who are in no channel
constexpr int maxRequestedSeats = 8;  // a table gets fewer if its game allows fewer
constexpr int maxRoomPasswordCharacters = 20;

// ---- channels ------------------------------------------------------------------------------------
EnterChannelToC::eRetCode CheckEnterChannel(Call& call, const Channel* channel) {
  if (!channel || FindCallerSeat(call)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!channel->game->IsOfferedByApp(call.connection.appId)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!TableKind::Find(*channel->game)) return EnterChannelToC::RET_CHANNEL_CLOSED;
  const int64_t gold = CallerAccount(call).gold;
  if (gold < channel->minGoldToEnter) return EnterChannelToC::RET_NO_MONEY;
  if (gold > channel->maxGoldToEnter) return EnterChannelToC::RET_EXCEED_MONEY;
  const bool isFull = call.server.rooms->PlayerCount(*channel) >= channel->maxPlayersAndBots;
  const bool isInChannel = call.session().location.channelId == channel->id;
  return isFull && !isInChannel ? EnterChannelToC::RET_CHANNEL_FULL : EnterChannelToC::RET_OK;
}

// `channel` can also stand for a lobby (see ListPlayersAroundCaller). `room` is null for a player who is at no table.
Common::ChannelUserInfo ToChannelUserInfo(Server& server, const Account& player, const Channel& channel,
                                          const Room* room) {
  Common::ChannelUserInfo info;
  info.set_user_id(player.id ? std::to_string(player.id) : player.plazioId);  // bots have no account id
  info.set_plazio_id(player.plazioId);
  FillPublicProfile(server, player, info);
  info.set_class_type(UserClassIdForGold(player.gold));
  LocationInfo& location = *info.mutable_location_info();
  location.set_channel_id(channel.id);
  location.set_channel_type(channel.type);
  location.set_channel_no(channel.indexWithinType);
  if (room) {
    location.set_state(LocationInfo::LOCATION_GAME);
    location.set_roomno(room->number);
  } else {
    const bool isLobby = channel.type == lobbyChannelType;
    location.set_state(isLobby ? LocationInfo::LOCATION_LOBBY : LocationInfo::LOCATION_CHANNEL);
  }
  return info;
}

// Collects players for a reply, up to a maximum.
class PlayerList {
 public:
  PlayerList(Server& server, int maxPlayers = std::numeric_limits<int>::max())
      : server_(server), maxPlayers_(maxPlayers) {}

  void AddPlayersWithoutTable(const Channel& channel) {
    for (auto& [account, session] : server_.sessions) {
      if (!session.connectionId || session.location.IsAtTable() || session.location.channelId != channel.id) continue;
      AddUnlessFull(server_.accounts.Find(account).value(), channel, /*room=*/nullptr);
    }
  }
  void AddPlayersAtTables(const Channel& channel) {  // also bots
    for (const Room* room : server_.rooms->RoomsIn(channel)) {
      for (const auto& seat : room->seats) {
        if (seat) AddUnlessFull(seat->player, channel, room);
      }
    }
  }
  google::protobuf::RepeatedPtrField<Common::ChannelUserInfo> users;

 private:
  void AddUnlessFull(const Account& player, const Channel& channel, const Room* room) {
    if (users.size() < maxPlayers_) *users.Add() = ToChannelUserInfo(server_, player, channel, room);
  }
  Server& server_;
  const int maxPlayers_;
};

// Replies with the players whom the client lists. In a lobby, the list has the players of the lobby and of all channels
// of its game. In a channel, it has the channel's players. At a table, it has the players who can be invited: those of
// the channel or, for a room among friends, of all channels of the game. `maxPlayers` is 0 if there is no limit.
void ListPlayersAroundCaller(Call& call, int maxPlayers) {
  const Channel* channel = FindCallerChannel(call);
  const bool isSeated = bool(FindCallerSeat(call));
  const bool listsAllChannels = !channel || (isSeated && channel->IsForFriends());
  const std::string& locationId = call.session().location.channelId;  // a channel or a lobby
  PlayerList players(call.server, maxPlayers > 0 ? maxPlayers : std::numeric_limits<int>::max());
  if (!channel) {
    Channel lobby;
    lobby.id = locationId;
    lobby.type = lobbyChannelType;
    players.AddPlayersWithoutTable(lobby);
  }
  for (const Channel& each : Channels()) {
    const bool isOfSameGame = ChannelPrefixOf(each.id) == ChannelPrefixOf(locationId);
    const bool isListed = listsAllChannels ? isOfSameGame : &each == channel;
    if (!isListed) continue;
    players.AddPlayersWithoutTable(each);
    if (!isSeated) players.AddPlayersAtTables(each);
  }
  Common::ChannelUserListToC reply;
  *reply.mutable_user_infos() = players.users;
  call.Reply(reply);
}

void EnterChannel(Call& call, const Common::EnterChannelToS& request) {
  Account player = CallerAccount(call);
  const Channel* channel = FindChannel(request.channel_id().empty() ? player.lastChannelId : request.channel_id());
  EnterChannelToC reply;
  reply.set_ret_code(CheckEnterChannel(call, channel));
  if (reply.ret_code() != EnterChannelToC::RET_OK) return call.Reply(reply);
  call.session().location = {LocationInfo::LOCATION_CHANNEL, channel->id};
  player.lastChannelId = channel->id;
  call.server.accounts.SaveExceptBalances(player);
  reply.set_channel_type(channel->type);
  reply.set_channel_no(channel->indexWithinType);
  for (const Room* room : call.server.rooms->RoomsIn(*channel))
    *reply.add_channel_room_infos() = ToChannelRoomInfo(call.server, *room);
  PlayerList players(call.server);
  players.AddPlayersWithoutTable(*channel);
  players.AddPlayersAtTables(*channel);
  *reply.mutable_user_infos() = players.users;
  reply.mutable_seed_money_list()->Add(channel->stakes.begin(), channel->stakes.end());
  for (size_t i = 0; i < channel->stakes.size(); ++i) reply.add_room_create_limit_money_list(channel->minGoldToEnter);
  call.Reply(reply);
}

void ExitChannel(Call& call, const Common::ExitChannelToS&) {
  Common::ExitChannelToC reply;
  Location& location = call.session().location;
  reply.set_channel_id(location.channelId);
  if (FindCallerSeat(call)) {
    reply.set_ret_code(1);  // a seated player cannot leave the channel
  } else if (location.state == LocationInfo::LOCATION_CHANNEL) {
    location = {LocationInfo::LOCATION_LOBBY, ChannelPrefixOf(location.channelId) + ":LOBBY"};
  }
  call.Reply(reply);
}

// ---- rooms ---------------------------------------------------------------------------------------
// `room` is the room in which the caller has a seat now. If it is null, `result` says why.
template <class M> void ReplyWithRoomResult(Call& call, M reply, const Message& result, const Room* room) {
  reply.set_result_code(room ? Base::TRUE : Base::FALSE);
  if (room) reply.set_room_id(room->Id());
  *reply.add_payload() = ToPayloadEntry(Packet(result));
  call.Reply(reply);
}

// Returns nothing if the settings are missing or unreadable.
template <class M> std::optional<Common::JoinRoomInfo> ParseRoomSettings(const M& request) {
  try {
    return ToPayload(request.payload()).template Read<Common::JoinRoomInfo>();
  } catch (const ParseError&) {
    return {};
  }
}

// Replies with an error if the caller already has a seat. Returns whether it replied.
template <class M> bool RefuseIfSeated(Call& call, M reply) {
  if (!FindCallerSeat(call)) return false;
  reply.set_result_code(Base::ERROR);
  call.Reply(reply, Base::ALREADY_JOINED_ROOM);
  return true;
}

// Counts a request for a seat. Returns false if the player sent too many. Without this limit, a player could delay a
// table's next hand by joining again and again, and a program could try many passwords.
bool AllowSeatRequest(Call& call) {
  return !call.server.options.limitsRequestRate || call.session().rateLimits.seatRequests.Allow(call.server.Now());
}

// Only rooms of Xi to have a betting rule.
bool WantsAutomaticFirstBets(const Common::JoinRoomInfo& settings) { return settings.betting_rule() != 0; }

// Returns whether the caller may create the room, or the reason why not. Counts the request for the rate limit.
CreateRoomResult CheckAndCountRoomCreation(Call& call, const std::optional<Common::JoinRoomInfo>& settings) {
  CreateRoomResult result;
  const Channel* channel = FindCallerChannel(call);
  if (channel) result.set_min_money(channel->minGoldToEnter);
  result.set_ret_code([&] {
    if (!channel || !AllowSeatRequest(call)) return CreateRoomResult::RET_FAIL;
    if (!settings) return CreateRoomResult::RET_INVALID_PROTO_FORMAT;
    const TableKind& kind = *TableKind::Find(*channel->game);
    if (!kind.HasRoomType(settings->room_type()) || settings->max_user() < kind.minPlayers(settings->room_type()) ||
        settings->max_user() > maxRequestedSeats)
      return CreateRoomResult::RET_INVALID_ROOM;
    if (CountCharacters(settings->password()) > maxRoomPasswordCharacters) return CreateRoomResult::RET_PASSWORD_WRONG;
    if (!std::ranges::count(channel->stakes, settings->seed_money())) return CreateRoomResult::RET_INVALID_BET_VALUE;
    return CallerAccount(call).gold < channel->minGoldToEnter ? CreateRoomResult::RET_LIMIT_MONEY
                                                              : CreateRoomResult::RET_OK;
  }());
  return result;
}

// Creates a room with a seat for the caller, if that is allowed. Replies in any case.
template <class M> void TryCreateRoom(Call& call, const std::optional<Common::JoinRoomInfo>& settings, M reply) {
  const CreateRoomResult result = CheckAndCountRoomCreation(call, settings);
  if (result.ret_code() != CreateRoomResult::RET_OK) return ReplyWithRoomResult(call, reply, result, /*room=*/nullptr);
  const Channel& channel = *FindCallerChannel(call);
  const int seatCount = std::min(settings->max_user(), TableKind::Find(*channel.game)->maxPlayers);
  Room& room = call.server.rooms->CreateRoom(channel, settings->room_type(), settings->seed_money(), seatCount,
                                             settings->password());
  room.hasAutomaticFirstBets = WantsAutomaticFirstBets(*settings);
  const int seat = call.server.rooms->AddPlayerToFreeSeat(room, CallerAccount(call));
  ReplyWithRoomResult(call, reply, result, &room);
  room.table->PushTableState(seat);
}

void CreateRoom(Call& call, const Base::CreateRoomReq& request) {
  Base::CreateRoomRes reply;
  if (!RefuseIfSeated(call, reply)) TryCreateRoom(call, ParseRoomSettings(request), reply);
}

// A room among friends can be joined from all channels of its game, because invited players may be in any of them.
bool CanJoinFrom(const Channel& playerChannel, const Channel& roomChannel) {
  return &playerChannel == &roomChannel || (roomChannel.IsForFriends() && playerChannel.game == roomChannel.game);
}

// Returns whether the caller may join the room, or the reason why not. Counts the request for the rate limit.
JoinRoomResult CheckAndCountJoinRequest(Call& call, const Room& room, const std::string& password) {
  JoinRoomResult result;
  result.set_min_money(room.channel->minGoldToEnter);
  result.set_ret_code([&] {
    const Channel* channel = FindCallerChannel(call);
    if (!channel || !AllowSeatRequest(call)) return JoinRoomResult::RET_FAIL;
    if (!CanJoinFrom(*channel, *room.channel)) return JoinRoomResult::RET_INVALID_ROOM;
    if (room.kickedAccounts.contains(call.connection.authenticatedAccount)) return JoinRoomResult::RET_INVALID_ROOM;
    if (CallerAccount(call).gold < room.channel->minGoldToEnter) return JoinRoomResult::RET_LIMIT_MONEY;
    if (password != room.password) return JoinRoomResult::RET_PASSWORD_WRONG;
    return room.IsFull() ? JoinRoomResult::RET_ROOM_FULL : JoinRoomResult::RET_OK;
  }());
  return result;
}

// Gives the caller a seat in the room, if that is allowed. Replies in any case.
template <class M> void TryJoinRoom(Call& call, Room& room, const std::string& password, M reply) {
  const JoinRoomResult result = CheckAndCountJoinRequest(call, room, password);
  if (result.ret_code() != JoinRoomResult::RET_OK) return ReplyWithRoomResult(call, reply, result, /*room=*/nullptr);
  Account player = CallerAccount(call);
  player.lastChannelId = room.channel->id;  // invited players come from another channel and return to this one
  call.server.accounts.SaveExceptBalances(player);
  const int seat = call.server.rooms->AddPlayerToFreeSeat(room, player);
  ReplyWithRoomResult(call, reply, result, &room);
  room.table->PushTableState(seat);
}

void JoinRoom(Call& call, const Base::JoinRoomReq& request) {
  Base::JoinRoomRes reply;
  if (RefuseIfSeated(call, reply)) return;
  Room* room = call.server.rooms->Find(request.room_id());
  if (!room) {
    reply.set_result_code(Base::ERROR);
    return call.Reply(reply, Base::ROOM_DOES_NOT_EXIST);
  }
  const auto settings = ParseRoomSettings(request);
  TryJoinRoom(call, *room, settings ? settings->password() : "", reply);
}

// Returns whether a friend of the caller is in the room. A friend does not count if one of them blocked the other.
bool HasUnblockedFriend(Call& call, const Room& room) {
  Relationships friends(call.server);
  const int64_t account = call.connection.authenticatedAccount;
  return std::ranges::any_of(room.seats, [&](const auto& seat) {
    if (!seat || seat->IsBot()) return false;
    const int64_t other = seat->player.id;
    return friends.Has(account, Relationships::Friend, other) && !friends.HasBlockBetween(account, other);
  });
}

// Gives the caller a seat in the room of their channel that fits the request best. In a channel for friends, only rooms
// with a friend count. If there is no such room, creates one, but only if the request asks for that.
void AutoJoinRoom(Call& call, const Base::AutoJoinRoomReq& request) {
  Base::AutoJoinRoomRes reply;
  reply.set_resulttype(Base::NOT_FOUND);
  if (RefuseIfSeated(call, reply)) return;
  auto settings = ParseRoomSettings(request);
  const Channel* channel = FindCallerChannel(call);
  JoinRoomResult result;
  if (!channel || !settings) {
    result.set_ret_code(JoinRoomResult::RET_FAIL);
    return ReplyWithRoomResult(call, reply, result, /*room=*/nullptr);
  }
  // The all-in-one app shows each channel's highest stake, but requests the same stake in all channels.
  const int highestStake = channel->stakes.back();
  const bool hasRequestedStake = std::ranges::count(channel->stakes, settings->seed_money()) > 0;
  if (!hasRequestedStake) settings->set_seed_money(highestStake);
  const TableKind& kind = *TableKind::Find(*channel->game);
  // The apps of single games request type 3. In a game without this type, it stands for any type.
  const bool acceptsAnyType = !kind.HasRoomType(settings->room_type());
  const auto fits = [&](const Room& room) {
    return room.HasTypeAndStake(acceptsAnyType ? room.type : settings->room_type(), settings->seed_money());
  };
  // Type and stake matter most, then the betting rule, then the number of players.
  const auto rank = [&](const Room& room) {
    const bool hasWantedBettingRule = room.hasAutomaticFirstBets == WantsAutomaticFirstBets(*settings);
    return std::tuple(fits(room), hasWantedBettingRule, room.PlayerCount());
  };
  const Room* best = nullptr;
  for (const Room* room : call.server.rooms->RoomsIn(*channel)) {
    // In a channel for friends, any type and stake will do if a friend is in the room.
    const bool isAllowed = room->IsJoinableWithoutPassword() &&
                           !room->kickedAccounts.contains(call.connection.authenticatedAccount) &&
                           (channel->IsForFriends() ? HasUnblockedFriend(call, *room) : fits(*room));
    if (isAllowed && (!best || rank(*room) > rank(*best))) best = room;
  }
  if (best) {
    reply.set_resulttype(Base::JOIN);
    Room& room = *call.server.rooms->Find(best->Id());  // `best` is const
    TryJoinRoom(call, room, /*password=*/"", reply);
  } else if (request.create()) {
    reply.set_resulttype(Base::CREATE);
    if (acceptsAnyType) settings->set_room_type(kind.roomTypes.front());
    TryCreateRoom(call, settings, reply);
  } else {
    ReplyWithRoomResult(call, reply, result, /*room=*/nullptr);  // without an error code; the result type is NOT_FOUND
  }
}

// ---- the list of rooms, leaving and kicking -------------------------------------------------------
void ListRooms(Call& call, const Common::RoomListToS&) {
  Common::RoomListToC reply;
  if (const Channel* channel = FindCallerChannel(call)) {
    for (const Room* room : call.server.rooms->RoomsIn(*channel))
      *reply.add_channel_room_infos() = ToChannelRoomInfo(call.server, *room);
  }
  call.Reply(reply);
}

// The client also sends this request when the app goes to the background. The player then keeps the seat for a while.
void LeaveRoom(Call& call, const Common::ExitRoomToS& request) {
  const auto player = FindCallerSeat(call);
  if (!player) return;
  if (request.is_pause()) {
    call.server.rooms->HandleAppPause(player);
  } else {
    call.server.rooms->HandleLeaveRequest(player);
  }
}

void KickPlayer(Call& call, const Aiocommon::AIOKickOutToS& request) {
  const auto caller = FindCallerSeat(call);
  if (!caller || caller.seat != caller.room->ownerSeat) return;  // only the owner may kick
  const auto& seats = caller.room->seats;
  const auto target = std::ranges::find_if(
      seats, [&](auto& seat) { return seat && seat->player.plazioId == request.plazio_id_target(); });
  const int seat = static_cast<int>(target - seats.begin());
  if (target != seats.end() && seat != caller.seat) call.server.rooms->Kick({caller.room, seat});
}

void RegisterRooms(Server& server) {
  server.AddHandler<Common::EnterChannelToS>(Needs::Nickname, EnterChannel);
  server.AddHandler<Common::ExitChannelToS>(Needs::Nickname, ExitChannel);
  server.AddHandler<Common::RoomListToS>(Needs::Nickname, ListRooms);
  server.AddHandler<Common::ChannelUserListToS>(
      Needs::Nickname, [](Call& call, auto& request) { ListPlayersAroundCaller(call, request.size()); });
  server.AddHandler<Common::ChannelAllUserListToS>(
      Needs::Nickname, [](Call& call, auto&) { ListPlayersAroundCaller(call, /*maxPlayers=*/0); });
  server.AddHandler<Base::CreateRoomReq>(Needs::Nickname, CreateRoom);
  server.AddHandler<Base::JoinRoomReq>(Needs::Nickname, JoinRoom);
  server.AddHandler<Base::AutoJoinRoomReq>(Needs::Nickname, AutoJoinRoom);
  server.AddHandler<Common::ExitRoomToS>(Needs::Nickname, LeaveRoom);
  server.AddHandler<Aiocommon::AIOKickOutToS>(Needs::Nickname, KickPlayer);
}

const ServiceRegistration roomsService(RegisterRooms);

}  // namespace
}  // namespace plazio
