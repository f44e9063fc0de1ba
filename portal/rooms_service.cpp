// Channels and the way into their rooms.
#include "net/packet.h"
#include "portal/friends.h"
#include "portal/names.h"
#include "portal/table.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

namespace {

using Common::CreateRoomResult;
using Common::EnterChannelToC;
using Common::JoinRoomResult;
using Common::LocationInfo;

const Channel* ChannelOf(Call& call) {  // that he is in, or whose room he sits in
  return FindChannel(call.session().place.channelId);
}

constexpr int lobbyType = -2;  // in place of a channel's
constexpr int mostSeats = 8;   // that an app may ask for; each table has as many of them as its game allows

// ---- channels ------------------------------------------------------------------------------------
EnterChannelToC::eRetCode MayEnter(Call& call, const Channel* channel) {
  if (!channel || SeatOf(call)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!channel->game->IsServedBy(call.visit.service)) return EnterChannelToC::RET_CHANNEL_FAILED;
  if (!TableKind::Of(*channel->game)) return EnterChannelToC::RET_CHANNEL_CLOSED;
  const int64_t gold = Who(call).gold;
  if (gold < channel->leastGold) return EnterChannelToC::RET_NO_MONEY;
  if (gold > channel->mostGold) return EnterChannelToC::RET_EXCEED_MONEY;
  const bool isFull = call.hall.rooms->CountIn(*channel) >= channel->mostPlayers;
  return isFull && call.session().place.channelId != channel->id ? EnterChannelToC::RET_CHANNEL_FULL
                                                                 : EnterChannelToC::RET_OK;
}

Common::ChannelUserInfo Describe(Hall& hall, const Account& player, const Channel& channel, const Room* room) {
  Common::ChannelUserInfo info;
  info.set_user_id(player.id ? std::to_string(player.id) : player.plazioId);
  info.set_plazio_id(player.plazioId);
  Portray(hall, player, info);
  info.set_class_type(ClassOf(player.gold));
  LocationInfo& location = *info.mutable_location_info();
  location.set_channel_id(channel.id);
  location.set_channel_type(channel.type);
  location.set_channel_no(channel.index);
  location.set_state(room                        ? LocationInfo::LOCATION_GAME
                     : channel.type == lobbyType ? LocationInfo::LOCATION_LOBBY
                                                 : LocationInfo::LOCATION_CHANNEL);
  if (room) location.set_roomno(room->number);
  return info;
}

class Company {  // those who are told of, up to a number
 public:
  Company(Hall& hall, int most = std::numeric_limits<int>::max()) : hall_(hall), most_(most) {}

  void AddStanding(const Channel& channel) {
    for (auto& [account, session] : hall_.sessions) {
      if (!session.line || session.place.IsTable() || session.place.channelId != channel.id) continue;
      Add(hall_.accounts.Find(account).value(), channel, nullptr);
    }
  }
  void AddSeated(const Channel& channel) {
    for (const Room* room : hall_.rooms->In(channel)) {
      for (const auto& seat : room->seats) {
        if (seat) Add(seat->player, channel, room);
      }
    }
  }
  google::protobuf::RepeatedPtrField<Common::ChannelUserInfo> users;

 private:
  void Add(const Account& player, const Channel& channel, const Room* room) {
    if (users.size() < most_) *users.Add() = Describe(hall_, player, channel, room);
  }
  Hall& hall_;
  const int most_;
};

// In a lobby: who else is there, and who plays its game. At a table: who can be invited, to friends from all channels
// of the game.
void TellOfCompany(Call& call, int most) {
  const Channel* channel = ChannelOf(call);
  const bool isSeated = !!SeatOf(call);
  const bool seesAll = !channel || (isSeated && channel->IsForFriends());
  Channel lobby;
  lobby.id = call.session().place.channelId;
  lobby.type = lobbyType;
  Company company(call.hall, most > 0 ? most : std::numeric_limits<int>::max());
  if (!channel) company.AddStanding(lobby);
  for (const Channel& open : Channels()) {
    if (seesAll ? PrefixOf(open.id) != PrefixOf(lobby.id) : &open != channel) continue;
    company.AddStanding(open);
    if (!isSeated) company.AddSeated(open);
  }
  Common::ChannelUserListToC answer;
  *answer.mutable_user_infos() = company.users;
  call.Reply(answer);
}

void EnterChannel(Call& call, const Common::EnterChannelToS& request) {
  Account player = Who(call);
  const Channel* channel = FindChannel(request.channel_id().empty() ? player.lastChannel : request.channel_id());
  EnterChannelToC answer;
  answer.set_ret_code(MayEnter(call, channel));
  if (answer.ret_code() != EnterChannelToC::RET_OK) return call.Reply(answer);
  call.session().place = {LocationInfo::LOCATION_CHANNEL, channel->id};
  player.lastChannel = channel->id;
  call.hall.accounts.Save(player);
  answer.set_channel_type(channel->type);
  answer.set_channel_no(channel->index);
  for (const Room* room : call.hall.rooms->In(*channel)) *answer.add_channel_room_infos() = Describe(call.hall, *room);
  Company company(call.hall);
  company.AddStanding(*channel);
  company.AddSeated(*channel);
  *answer.mutable_user_infos() = company.users;
  answer.mutable_seed_money_list()->Add(channel->stakes.begin(), channel->stakes.end());
  for (size_t i = 0; i < channel->stakes.size(); ++i) answer.add_room_create_limit_money_list(channel->leastGold);
  call.Reply(answer);
}

void ExitChannel(Call& call, const Common::ExitChannelToS&) {
  Common::ExitChannelToC answer;
  Place& place = call.session().place;
  answer.set_channel_id(place.channelId);
  if (SeatOf(call)) {
    answer.set_ret_code(1);
  } else if (place.state == LocationInfo::LOCATION_CHANNEL) {
    place = {LocationInfo::LOCATION_LOBBY, PrefixOf(place.channelId) + ":LOBBY"};
  }
  call.Reply(answer);
}

// ---- rooms ---------------------------------------------------------------------------------------
template <class M> void Answer(Call& call, M& answer, const Message& result, const Room* room) {
  answer.set_result_code(room ? Base::TRUE : Base::FALSE);
  if (room) answer.set_room_id(room->Id());
  *answer.add_payload() = Convert(Packet(result));
  call.Reply(answer);
}

template <class M> std::optional<Common::JoinRoomInfo> ReadWish(const M& request) {
  try {
    return ToPayload(request.payload()).template Read<Common::JoinRoomInfo>();
  } catch (const ParseError&) {
    return {};
  }
}

template <class M> bool RefuseSecondSeat(Call& call, M answer) {  // if he has one
  if (!SeatOf(call)) return false;
  answer.set_result_code(Base::ERROR);
  call.Reply(answer, Base::ALREADY_JOINED_ROOM);
  return true;
}

// A table waits for whoever is new, and hears him come; and passwords are guessed.
bool MayAskForSeat(Call& call) {
  return !call.hall.options.setsPace || call.session().throttles.seats.Take(call.hall.Now());
}

CreateRoomResult MayCreate(Call& call, const std::optional<Common::JoinRoomInfo>& wish) {
  CreateRoomResult result;
  const Channel* channel = ChannelOf(call);
  if (channel) result.set_min_money(channel->leastGold);
  result.set_ret_code([&] {
    if (!channel || !MayAskForSeat(call)) return CreateRoomResult::RET_FAIL;
    if (!wish) return CreateRoomResult::RET_INVALID_PROTO_FORMAT;
    const TableKind& kind = *TableKind::Of(*channel->game);
    if (!kind.HasType(wish->room_type()) || wish->max_user() < 2 || wish->max_user() > mostSeats)
      return CreateRoomResult::RET_INVALID_ROOM;
    if (CountLetters(wish->password()) > 20) return CreateRoomResult::RET_PASSWORD_WRONG;
    if (!std::ranges::count(channel->stakes, wish->seed_money())) return CreateRoomResult::RET_INVALID_BET_VALUE;
    return Who(call).gold < channel->leastGold ? CreateRoomResult::RET_LIMIT_MONEY : CreateRoomResult::RET_OK;
  }());
  return result;
}

template <class M> void MakeRoom(Call& call, const std::optional<Common::JoinRoomInfo>& wish, M& answer) {
  const CreateRoomResult result = MayCreate(call, wish);
  if (result.ret_code() != CreateRoomResult::RET_OK) return Answer(call, answer, result, nullptr);
  const int seats = std::min(wish->max_user(), TableKind::Of(*ChannelOf(call)->game)->players);
  Room& room = call.hall.rooms->Make(*ChannelOf(call), wish->room_type(), wish->seed_money(), seats, wish->password());
  room.betsItself = wish->betting_rule() != 0;
  const int seat = call.hall.rooms->Sit(room, Who(call));
  Answer(call, answer, result, &room);
  room.table->Welcome(seat);
}

void CreateRoom(Call& call, const Base::CreateRoomReq& request) {
  Base::CreateRoomRes answer;
  if (!RefuseSecondSeat(call, answer)) MakeRoom(call, ReadWish(request), answer);
}

bool LeadsTo(const Channel& here, const Channel& there) {  // friends are invited from all channels of the game
  return &here == &there || (there.IsForFriends() && here.game == there.game);
}

JoinRoomResult MayJoin(Call& call, const Room& room, const std::string& password) {
  JoinRoomResult result;
  const Channel* channel = ChannelOf(call);
  result.set_min_money(room.channel->leastGold);
  const bool isWelcome = channel && LeadsTo(*channel, *room.channel) && !room.putOut.contains(call.visit.account);
  result.set_ret_code(!channel || !MayAskForSeat(call)      ? JoinRoomResult::RET_FAIL
                      : !isWelcome                          ? JoinRoomResult::RET_INVALID_ROOM
                      : Who(call).gold < result.min_money() ? JoinRoomResult::RET_LIMIT_MONEY
                      : password != room.password           ? JoinRoomResult::RET_PASSWORD_WRONG
                      : room.IsFull()                       ? JoinRoomResult::RET_ROOM_FULL
                                                            : JoinRoomResult::RET_OK);
  return result;
}

template <class M> void SitDown(Call& call, Room& room, M& answer, const JoinRoomResult& result) {
  if (result.ret_code() != JoinRoomResult::RET_OK) return Answer(call, answer, result, nullptr);
  Account player = Who(call);
  player.lastChannel = room.channel->id;  // he may have come from another one, and goes back to this
  call.hall.accounts.Save(player);
  const int seat = call.hall.rooms->Sit(room, player);
  Answer(call, answer, result, &room);
  room.table->Welcome(seat);
}

void JoinRoom(Call& call, const Base::JoinRoomReq& request) {
  Base::JoinRoomRes answer;
  if (RefuseSecondSeat(call, answer)) return;
  Room* room = call.hall.rooms->Find(request.room_id());
  if (!room) {
    answer.set_result_code(Base::ERROR);
    return call.Reply(answer, Base::ROOM_DOES_NOT_EXIST);
  }
  const auto wish = ReadWish(request);
  const JoinRoomResult result = MayJoin(call, *room, wish ? wish->password() : "");
  SitDown(call, *room, answer, result);
}

bool HasFriend(Call& call, const Room& room) {
  Friends friends(call.hall);
  const int64_t account = call.visit.account;
  return std::ranges::any_of(room.seats, [&](const auto& seat) {
    const int64_t other = seat ? seat->player.id : 0;
    return friends.Has(account, Friends::Friend, other) && !friends.IsBlocked(account, other);
  });
}

void AutoJoinRoom(Call& call, const Base::AutoJoinRoomReq& request) {
  Base::AutoJoinRoomRes answer;
  answer.set_resulttype(Base::NOT_FOUND);
  if (RefuseSecondSeat(call, answer)) return;
  auto wish = ReadWish(request);
  const Channel* channel = ChannelOf(call);
  JoinRoomResult result;
  if (!channel || !wish) {
    result.set_ret_code(JoinRoomResult::RET_FAIL);
    return Answer(call, answer, result, nullptr);
  }
  if (!std::ranges::count(channel->stakes, wish->seed_money())) wish->set_seed_money(channel->stakes.back());
  const TableKind& kind = *TableKind::Of(*channel->game);
  const bool isAnyType = !kind.HasType(wish->room_type());
  const auto fits = [&](const Room& room) {
    return room.Fits(isAnyType ? room.type : wish->room_type(), wish->seed_money());
  };
  const auto suits = [&](const Room& room) {  // the more company, the better, but first of all the way of betting
    return std::tuple(fits(room), room.betsItself == (wish->betting_rule() != 0), room.Count());
  };
  const Room* best = nullptr;
  for (const Room* room : call.hall.rooms->In(*channel)) {
    const bool mayBe = room->IsOpen() && !room->putOut.contains(call.visit.account) &&
                       (channel->IsForFriends() ? HasFriend(call, *room) : fits(*room));  // he matters more than stakes
    if (mayBe && (!best || suits(*room) > suits(*best))) best = room;
  }
  if (best) {
    answer.set_resulttype(Base::JOIN);
    SitDown(call, *call.hall.rooms->Find(best->Id()), answer, MayJoin(call, *best, ""));
  } else if (request.create()) {
    answer.set_resulttype(Base::CREATE);
    if (isAnyType) wish->set_room_type(kind.types.front());
    MakeRoom(call, wish, answer);
  } else {
    Answer(call, answer, result, nullptr);
  }
}

// ---- at any table --------------------------------------------------------------------------------
void ListRooms(Call& call, const Common::RoomListToS&) {
  Common::RoomListToC answer;
  if (const Channel* channel = ChannelOf(call)) {
    for (const Room* room : call.hall.rooms->In(*channel))
      *answer.add_channel_room_infos() = Describe(call.hall, *room);
  }
  call.Reply(answer);
}

void LeaveRoom(Call& call, const Common::ExitRoomToS& request) {
  const auto player = SeatOf(call);
  if (!player) return;
  request.is_pause() ? call.hall.rooms->Drop(player, true) : call.hall.rooms->AskToLeave(player);
}

void PutOut(Call& call, const Aiocommon::AIOKickOutToS& request) {
  const auto owner = SeatOf(call);
  if (!owner || owner.seat != owner.room->owner) return;  // it is his room
  const auto& seats = owner.room->seats;
  const auto other = std::ranges::find_if(
      seats, [&](auto& seat) { return seat && seat->player.plazioId == request.plazio_id_target(); });
  const int seat = static_cast<int>(other - seats.begin());
  if (other != seats.end() && seat != owner.seat) call.hall.rooms->PutOut({owner.room, seat});
}

void OfferRooms(Hall& hall) {
  hall.On<Common::EnterChannelToS>(Needs::Name, EnterChannel);
  hall.On<Common::ExitChannelToS>(Needs::Name, ExitChannel);
  hall.On<Common::RoomListToS>(Needs::Name, ListRooms);
  hall.On<Common::ChannelUserListToS>(Needs::Name,
                                      [](Call& call, auto& request) { TellOfCompany(call, request.size()); });
  hall.On<Common::ChannelAllUserListToS>(Needs::Name, [](Call& call, auto&) { TellOfCompany(call, 0); });
  hall.On<Base::CreateRoomReq>(Needs::Name, CreateRoom);
  hall.On<Base::JoinRoomReq>(Needs::Name, JoinRoom);
  hall.On<Base::AutoJoinRoomReq>(Needs::Name, AutoJoinRoom);
  hall.On<Common::ExitRoomToS>(Needs::Name, LeaveRoom);
  hall.On<Aiocommon::AIOKickOutToS>(Needs::Name, PutOut);
}

const Service roomsService(OfferRooms);

}  // namespace
}  // namespace plazio
