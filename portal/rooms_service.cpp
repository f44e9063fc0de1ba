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

// Returns the channel that the player is in, also while they are in one of its rooms.
const Channel* FindCallerChannel(Call& call) { return FindChannel(call.session().location.channelId); }

constexpr int lobbyChannelType = -2;  // for players in a lobby, who are in no channel
constexpr int maxRequestedSeats = 8;  // a table gets fewer if its game allows fewer

// ---- channels ------------------------------------------------------------------------------------
EnterChannelToC::eRetCode CheckEnterChannel(Call& call, const Channel* channel) {
  if (!channel || FindCallerSeat(call)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!channel->game->IsServedBy(call.connection.service)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!TableKind::Find(*channel->game)) return EnterChannelToC::RET_CHANNEL_CLOSED;
  const int64_t gold = CallerAccount(call).gold;
  if (gold < channel->minGold) return EnterChannelToC::RET_NO_MONEY;
  if (gold > channel->maxGold) return EnterChannelToC::RET_EXCEED_MONEY;
  const bool isFull = call.server.rooms->PlayerCount(*channel) >= channel->maxPlayers;
  return isFull && call.session().location.channelId != channel->id ? EnterChannelToC::RET_CHANNEL_FULL
                                                                    : EnterChannelToC::RET_OK;
}

Common::ChannelUserInfo ToChannelUserInfo(Server& server, const Account& player, const Channel& channel,
                                          const Room* room) {
  Common::ChannelUserInfo info;
  info.set_user_id(player.id ? std::to_string(player.id) : player.plazioId);
  info.set_plazio_id(player.plazioId);
  FillPublicProfile(server, player, info);
  info.set_class_type(UserClassOf(player.gold));
  LocationInfo& location = *info.mutable_location_info();
  location.set_channel_id(channel.id);
  location.set_channel_type(channel.type);
  location.set_channel_no(channel.index);
  location.set_state(room                               ? LocationInfo::LOCATION_GAME
                     : channel.type == lobbyChannelType ? LocationInfo::LOCATION_LOBBY
                                                        : LocationInfo::LOCATION_CHANNEL);
  if (room) location.set_roomno(room->number);
  return info;
}

// Collects players for a reply, up to a maximum.
class PlayerList {
 public:
  PlayerList(Server& server, int most = std::numeric_limits<int>::max()) : server_(server), maxPlayers_(most) {}

  void AddPlayersWithoutTable(const Channel& channel) {
    for (auto& [account, session] : server_.sessions) {
      if (!session.connectionId || session.location.IsTable() || session.location.channelId != channel.id) continue;
      Add(server_.accounts.Find(account).value(), channel, nullptr);
    }
  }
  void AddPlayersAtTables(const Channel& channel) {
    for (const Room* room : server_.rooms->RoomsIn(channel)) {
      for (const auto& seat : room->seats) {
        if (seat) Add(seat->player, channel, room);
      }
    }
  }
  google::protobuf::RepeatedPtrField<Common::ChannelUserInfo> users;

 private:
  void Add(const Account& player, const Channel& channel, const Room* room) {
    if (users.size() < maxPlayers_) *users.Add() = ToChannelUserInfo(server_, player, channel, room);
  }
  Server& server_;
  const int maxPlayers_;
};

// In a lobby, lists the players there and in all channels of its game. In a channel, lists its players. At a table,
// lists players who can be invited: those of the channel or, for a room among friends, of all channels of the game.
void ReplyWithPlayerList(Call& call, int most) {
  const Channel* channel = FindCallerChannel(call);
  const bool isSeated = !!FindCallerSeat(call);
  const bool seesAll = !channel || (isSeated && channel->IsForFriends());
  Channel lobby;
  lobby.id = call.session().location.channelId;
  lobby.type = lobbyChannelType;
  PlayerList company(call.server, most > 0 ? most : std::numeric_limits<int>::max());
  if (!channel) company.AddPlayersWithoutTable(lobby);
  for (const Channel& open : Channels()) {
    if (seesAll ? PrefixOf(open.id) != PrefixOf(lobby.id) : &open != channel) continue;
    company.AddPlayersWithoutTable(open);
    if (!isSeated) company.AddPlayersAtTables(open);
  }
  Common::ChannelUserListToC answer;
  *answer.mutable_user_infos() = company.users;
  call.Reply(answer);
}

void EnterChannel(Call& call, const Common::EnterChannelToS& request) {
  Account player = CallerAccount(call);
  const Channel* channel = FindChannel(request.channel_id().empty() ? player.lastChannelId : request.channel_id());
  EnterChannelToC answer;
  answer.set_ret_code(CheckEnterChannel(call, channel));
  if (answer.ret_code() != EnterChannelToC::RET_OK) return call.Reply(answer);
  call.session().location = {LocationInfo::LOCATION_CHANNEL, channel->id};
  player.lastChannelId = channel->id;
  call.server.accounts.Save(player);
  answer.set_channel_type(channel->type);
  answer.set_channel_no(channel->index);
  for (const Room* room : call.server.rooms->RoomsIn(*channel))
    *answer.add_channel_room_infos() = ToChannelRoomInfo(call.server, *room);
  PlayerList company(call.server);
  company.AddPlayersWithoutTable(*channel);
  company.AddPlayersAtTables(*channel);
  *answer.mutable_user_infos() = company.users;
  answer.mutable_seed_money_list()->Add(channel->stakes.begin(), channel->stakes.end());
  for (size_t i = 0; i < channel->stakes.size(); ++i) answer.add_room_create_limit_money_list(channel->minGold);
  call.Reply(answer);
}

void ExitChannel(Call& call, const Common::ExitChannelToS&) {
  Common::ExitChannelToC answer;
  Location& place = call.session().location;
  answer.set_channel_id(place.channelId);
  if (FindCallerSeat(call)) {
    answer.set_ret_code(1);
  } else if (place.state == LocationInfo::LOCATION_CHANNEL) {
    place = {LocationInfo::LOCATION_LOBBY, PrefixOf(place.channelId) + ":LOBBY"};
  }
  call.Reply(answer);
}

// ---- rooms ---------------------------------------------------------------------------------------
template <class M> void ReplyWithRoomResult(Call& call, M& answer, const Message& result, const Room* room) {
  answer.set_result_code(room ? Base::TRUE : Base::FALSE);
  if (room) answer.set_room_id(room->Id());
  *answer.add_payload() = ToPayloadEntry(Packet(result));
  call.Reply(answer);
}

template <class M> std::optional<Common::JoinRoomInfo> ReadJoinInfo(const M& request) {
  try {
    return ToPayload(request.payload()).template Read<Common::JoinRoomInfo>();
  } catch (const ParseError&) {
    return {};
  }
}

template <class M> bool RefuseIfSeated(Call& call, M answer) {
  if (!FindCallerSeat(call)) return false;
  answer.set_result_code(Base::ERROR);
  call.Reply(answer, Base::ALREADY_JOINED_ROOM);
  return true;
}

// Each new player delays the next hand of a table, and passwords could be guessed. So seats can only be asked for at a
// limited rate.
bool AllowSeatRequest(Call& call) {
  return !call.server.options.hasRateLimits || call.session().rateLimits.seatRequests.Allow(call.server.Now());
}

CreateRoomResult AllowCreateRoom(Call& call, const std::optional<Common::JoinRoomInfo>& wish) {
  CreateRoomResult result;
  const Channel* channel = FindCallerChannel(call);
  if (channel) result.set_min_money(channel->minGold);
  result.set_ret_code([&] {
    if (!channel || !AllowSeatRequest(call)) return CreateRoomResult::RET_FAIL;
    if (!wish) return CreateRoomResult::RET_INVALID_PROTO_FORMAT;
    const TableKind& kind = *TableKind::Find(*channel->game);
    if (!kind.HasRoomType(wish->room_type()) || wish->max_user() < 2 || wish->max_user() > maxRequestedSeats)
      return CreateRoomResult::RET_INVALID_ROOM;
    if (CountCharacters(wish->password()) > 20) return CreateRoomResult::RET_PASSWORD_WRONG;
    if (!std::ranges::count(channel->stakes, wish->seed_money())) return CreateRoomResult::RET_INVALID_BET_VALUE;
    return CallerAccount(call).gold < channel->minGold ? CreateRoomResult::RET_LIMIT_MONEY : CreateRoomResult::RET_OK;
  }());
  return result;
}

template <class M> void CreateAndEnterRoom(Call& call, const std::optional<Common::JoinRoomInfo>& wish, M& answer) {
  const CreateRoomResult result = AllowCreateRoom(call, wish);
  if (result.ret_code() != CreateRoomResult::RET_OK) return ReplyWithRoomResult(call, answer, result, nullptr);
  const int seats = std::min(wish->max_user(), TableKind::Find(*FindCallerChannel(call)->game)->maxPlayers);
  Room& room = call.server.rooms->CreateRoom(*FindCallerChannel(call), wish->room_type(), wish->seed_money(), seats,
                                             wish->password());
  room.hasAutomaticFirstBets = wish->betting_rule() != 0;
  const int seat = call.server.rooms->AddPlayer(room, CallerAccount(call));
  ReplyWithRoomResult(call, answer, result, &room);
  room.table->SendInitialState(seat);
}

void CreateRoom(Call& call, const Base::CreateRoomReq& request) {
  Base::CreateRoomRes answer;
  if (!RefuseIfSeated(call, answer)) CreateAndEnterRoom(call, ReadJoinInfo(request), answer);
}

// Rooms for friends can be joined from all channels of the game, by an invitation.
bool CanJoinFrom(const Channel& here, const Channel& there) {
  return &here == &there || (there.IsForFriends() && here.game == there.game);
}

JoinRoomResult AllowJoinRoom(Call& call, const Room& room, const std::string& password) {
  JoinRoomResult result;
  const Channel* channel = FindCallerChannel(call);
  result.set_min_money(room.channel->minGold);
  const bool isWelcome =
      channel && CanJoinFrom(*channel, *room.channel) && !room.kickedAccounts.contains(call.connection.account);
  result.set_ret_code(!channel || !AllowSeatRequest(call)             ? JoinRoomResult::RET_FAIL
                      : !isWelcome                                    ? JoinRoomResult::RET_INVALID_ROOM
                      : CallerAccount(call).gold < result.min_money() ? JoinRoomResult::RET_LIMIT_MONEY
                      : password != room.password                     ? JoinRoomResult::RET_PASSWORD_WRONG
                      : room.IsFull()                                 ? JoinRoomResult::RET_ROOM_FULL
                                                                      : JoinRoomResult::RET_OK);
  return result;
}

template <class M> void JoinAndReply(Call& call, Room& room, M& answer, const JoinRoomResult& result) {
  if (result.ret_code() != JoinRoomResult::RET_OK) return ReplyWithRoomResult(call, answer, result, nullptr);
  Account player = CallerAccount(call);
  player.lastChannelId = room.channel->id;  // invited players come from another channel and return to this one
  call.server.accounts.Save(player);
  const int seat = call.server.rooms->AddPlayer(room, player);
  ReplyWithRoomResult(call, answer, result, &room);
  room.table->SendInitialState(seat);
}

void JoinRoom(Call& call, const Base::JoinRoomReq& request) {
  Base::JoinRoomRes answer;
  if (RefuseIfSeated(call, answer)) return;
  Room* room = call.server.rooms->Find(request.room_id());
  if (!room) {
    answer.set_result_code(Base::ERROR);
    return call.Reply(answer, Base::ROOM_DOES_NOT_EXIST);
  }
  const auto wish = ReadJoinInfo(request);
  const JoinRoomResult result = AllowJoinRoom(call, *room, wish ? wish->password() : "");
  JoinAndReply(call, *room, answer, result);
}

bool HasFriend(Call& call, const Room& room) {
  Relationships friends(call.server);
  const int64_t account = call.connection.account;
  return std::ranges::any_of(room.seats, [&](const auto& seat) {
    const int64_t other = seat ? seat->player.id : 0;
    return friends.Has(account, Relationships::Friend, other) && !friends.HasBlockBetween(account, other);
  });
}

void AutoJoinRoom(Call& call, const Base::AutoJoinRoomReq& request) {
  Base::AutoJoinRoomRes answer;
  answer.set_resulttype(Base::NOT_FOUND);
  if (RefuseIfSeated(call, answer)) return;
  auto wish = ReadJoinInfo(request);
  const Channel* channel = FindCallerChannel(call);
  JoinRoomResult result;
  if (!channel || !wish) {
    result.set_ret_code(JoinRoomResult::RET_FAIL);
    return ReplyWithRoomResult(call, answer, result, nullptr);
  }
  if (!std::ranges::count(channel->stakes, wish->seed_money())) wish->set_seed_money(channel->stakes.back());
  const TableKind& kind = *TableKind::Find(*channel->game);
  const bool isAnyType = !kind.HasRoomType(wish->room_type());
  const auto fits = [&](const Room& room) {
    return room.HasTypeAndStake(isAnyType ? room.type : wish->room_type(), wish->seed_money());
  };
  // Type and stake matter most, then the betting rule, then the number of players.
  const auto suits = [&](const Room& room) {
    return std::tuple(fits(room), room.hasAutomaticFirstBets == (wish->betting_rule() != 0), room.PlayerCount());
  };
  const Room* best = nullptr;
  for (const Room* room : call.server.rooms->RoomsIn(*channel)) {
    // Among friends the stake does not matter.
    const bool mayBe = room->IsJoinable() && !room->kickedAccounts.contains(call.connection.account) &&
                       (channel->IsForFriends() ? HasFriend(call, *room) : fits(*room));
    if (mayBe && (!best || suits(*room) > suits(*best))) best = room;
  }
  if (best) {
    answer.set_resulttype(Base::JOIN);
    JoinAndReply(call, *call.server.rooms->Find(best->Id()), answer, AllowJoinRoom(call, *best, ""));
  } else if (request.create()) {
    answer.set_resulttype(Base::CREATE);
    if (isAnyType) wish->set_room_type(kind.roomTypes.front());
    CreateAndEnterRoom(call, wish, answer);
  } else {
    ReplyWithRoomResult(call, answer, result, nullptr);
  }
}

// ---- at any table --------------------------------------------------------------------------------
void ListRooms(Call& call, const Common::RoomListToS&) {
  Common::RoomListToC answer;
  if (const Channel* channel = FindCallerChannel(call)) {
    for (const Room* room : call.server.rooms->RoomsIn(*channel))
      *answer.add_channel_room_infos() = ToChannelRoomInfo(call.server, *room);
  }
  call.Reply(answer);
}

void LeaveRoom(Call& call, const Common::ExitRoomToS& request) {
  const auto player = FindCallerSeat(call);
  if (!player) return;
  request.is_pause() ? call.server.rooms->MarkDisconnected(player, true)
                     : call.server.rooms->HandleLeaveRequest(player);
}

void KickPlayer(Call& call, const Aiocommon::AIOKickOutToS& request) {
  const auto owner = FindCallerSeat(call);
  if (!owner || owner.seat != owner.room->ownerSeat) return;  // only the owner may kick
  const auto& seats = owner.room->seats;
  const auto other = std::ranges::find_if(
      seats, [&](auto& seat) { return seat && seat->player.plazioId == request.plazio_id_target(); });
  const int seat = static_cast<int>(other - seats.begin());
  if (other != seats.end() && seat != owner.seat) call.server.rooms->Kick({owner.room, seat});
}

void RegisterRooms(Server& server) {
  server.AddHandler<Common::EnterChannelToS>(Needs::Nickname, EnterChannel);
  server.AddHandler<Common::ExitChannelToS>(Needs::Nickname, ExitChannel);
  server.AddHandler<Common::RoomListToS>(Needs::Nickname, ListRooms);
  server.AddHandler<Common::ChannelUserListToS>(
      Needs::Nickname, [](Call& call, auto& request) { ReplyWithPlayerList(call, request.size()); });
  server.AddHandler<Common::ChannelAllUserListToS>(Needs::Nickname,
                                                   [](Call& call, auto&) { ReplyWithPlayerList(call, 0); });
  server.AddHandler<Base::CreateRoomReq>(Needs::Nickname, CreateRoom);
  server.AddHandler<Base::JoinRoomReq>(Needs::Nickname, JoinRoom);
  server.AddHandler<Base::AutoJoinRoomReq>(Needs::Nickname, AutoJoinRoom);
  server.AddHandler<Common::ExitRoomToS>(Needs::Nickname, LeaveRoom);
  server.AddHandler<Aiocommon::AIOKickOutToS>(Needs::Nickname, KickPlayer);
}

const Service roomsService(RegisterRooms);

}  // namespace
}  // namespace plazio
