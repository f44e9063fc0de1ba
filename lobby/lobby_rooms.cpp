// The lobby's way to a seat: into a channel, and there into a new room, a chosen one, or any that fits.
// Each answer that comes is awaited, since whoever stops waiting gets a new line: see BeginWaiting.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/remote_config.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
#include "lobby/mode_select.h"
#include "session/login_scene.h"
#include "session/network.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

// The player's gold is outside what a room allows.
template <class Result> std::string TellLimit(const Result& result, const char* tooMuch, const char* tooLittle) {
  const bool isRich = MyInfo::Instance().GameMoney() > result.min_money();
  return Format(Translate(isRich ? tooMuch : tooLittle),
                MakeStringMoney(isRich ? result.max_money() : result.min_money()));
}

}  // namespace

// ---- into a channel --------------------------------------------------------------------------------
void LobbySceneManager::ReqEnterChannel(const std::string& channelID, ToSeat toSeat) {
  BeginWaiting(changingChannel_);
  isLeavingChannel_ = false;
  if (!toSeat && !channelID.empty()) toSeat = [this](auto& channel) { TakeAnySeat(channel); };
  way_ = {channelID, std::move(toSeat)};
  Common::EnterChannelToS request;
  request.set_channel_id(way_.channelID);
  BrovikNetworkSender::Send(request);
}

std::string LobbySceneManager::WantedChannel() const {  // his own may be that of a seat which was kept for him
  return way_.channelID.empty() ? LastChannel.Get() : way_.channelID;
}

void LobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  if (!IsLoggedIn()) return;                          // once he is, he goes this way again
  if (isLeavingChannel_) return;                      // by now the server has let him out again
  const Busy changing = std::move(changingChannel_);  // the overlay stays while he asks for his seat
  if (!changing.IsOn()) return;                       // on a line that has held, he may have asked twice
  if (reply.ret_code() != Common::EnterChannelToC::RET_OK) return void(RefuseChannel(reply, way_.channelID.empty()));
  GameServerLogin::hasKeptSeat = false;  // else it would have refused him
  LoginSceneManager::leavesSeat->clear();
  if (reply.channel_type() == int(ChannelType::Lobby)) return;
  LastChannel.Set(WantedChannel());
  currentChannelId_ = reply.channel_type();
  ShowChannel(reply);
  if (const ToSeat toSeat = way_.toSeat) toSeat(reply);
}

std::string LobbySceneManager::RefuseChannel(const Common::EnterChannelToC& reply, bool isReturn) {
  using Reply = Common::EnterChannelToC;
  const bool isSeated = reply.ret_code() == Reply::RET_CHANNEL_FAILED && *GameServerLogin::hasKeptSeat;
  std::string text = Translate(isSeated ? "@Lobby_ALREADY_JOINED_ROOM" : "@Popup_ChannelRetFail");
  auto tellLimit = [&](const char* key, int64_t ChannelData::*limit) {
    const auto& channels = QuenvarConfigData::Instance().channelList;  // known since he has signed in
    auto channel = std::ranges::find(channels, WantedChannel(), &ChannelData::channelID);
    if (channel != channels.end()) text = Format(Translate(key), MakeStringMoney((*channel).*limit));
  };
  switch (reply.ret_code()) {
    case Reply::RET_NO_MONEY: tellLimit("@Popup_JoinChannelMinMoney", &ChannelData::channelEnterMinMoney); break;
    case Reply::RET_EXCEED_MONEY: tellLimit("@Popup_JoinChannelMaxMoney", &ChannelData::channelEnterLimitMoney); break;
    case Reply::RET_CHANNEL_FULL: text = Translate("@Popup_ChannelFull"); break;
    case Reply::RET_CHANNEL_CLOSED:
      if (!AppBuild::HasTable()) {
        text = Translate("@Lobby_NoTable");
        break;
      }
      [[fallthrough]];
    case Reply::RET_CHANNEL_NO_AUTHORITY:
    case Reply::RET_CHANNEL_FAILED: Logger::Error("EnterChannelToC RetCode = " + MemberName(reply.ret_code())); break;
    default: break;
  }
  auto leave = [] {
    if (auto lobby = Instance()) lobby->ReqExitChannel();
  };
  const bool isNowhere = isReturn && *lobbyState_ == eLobbyState::InChannel;  // else he is still where he was
  const bool knowsWhy = isNowhere && !reservePopupMessages_->empty();         // he reads that in the lobby
  knowsWhy ? leave() : PopupUtil::Tell(text, isNowhere ? leave : std::function<void()>());
  return text;
}

void LobbySceneManager::ReqExitChannel() {
  Logger::Info("ReqExitChannel--->" + InWords(*lobbyState_));
  LeaveChannel(Travels::AtOnce);
}

void LobbySceneManager::LeaveChannel(Travels travels) {
  BeginWaiting(changingChannel_);
  isLeavingChannel_ = true;
  way_ = {};
  BrovikNetworkSender::Send(Common::ExitChannelToS(), travels);
}

void LobbySceneManager::RcvExitChannel(const Common::ExitChannelToC& reply) {
  if (!std::exchange(isLeavingChannel_, false)) return;  // a table has left it, and the player is back in it already
  changingChannel_.End();
  if (reply.ret_code() != 0) {
    Logger::Error("ExitChannelToC RetCode = " + std::to_string(reply.ret_code()));
    return PopupUtil::TellError();
  }
  ShowInLobbyUI();
  if (auto tabs = LobbyGoldTabs::Instance()) tabs->OnBtnGoldRankingTab();
  if (!isInitialized_) ReqEnterApp();
  SetState(eLobbyState::InLobby, "RcvExitChannel");
}

// ---- into a room -----------------------------------------------------------------------------------
void LobbySceneManager::RcvRoomRefused(const std::string& why) {
  EndWaiting();
  TellNoSeat(why);
}

void LobbySceneManager::BeginJoining(std::function<void()> again) {
  BeginWaiting(joining_);
  way_ = {"", [again = std::move(again)](auto&) { again(); }};
}

Common::JoinRoomInfo LobbySceneManager::WishFor(int64_t seedMoney, int roomType, int bettingRule) const {
  Common::JoinRoomInfo room;
  room.set_seed_money(seedMoney);
  room.set_room_type(roomType);
  room.set_betting_rule(bettingRule);
  return room;
}

void LobbySceneManager::ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser,
                                      const std::string& password) {
  BeginJoining([=, this] { ReqCreateRoom(seedMoney, roomType, bettingRule, maxUser, password); });
  Common::JoinRoomInfo room = WishFor(seedMoney, roomType, bettingRule);
  room.set_max_user(maxUser);
  room.set_password(password);
  if (UserAgent* user = BrovikNetworkSender::LoggedInUser(room)) user->CreateRoom(Payload().Add(room));
}

void LobbySceneManager::ReqJoinRoom(const std::string& roomID, const std::string& password) {
  BeginJoining([=, this] { ReqJoinRoom(roomID, password); });
  Common::JoinRoomInfo room;
  room.set_password(password);
  UserAgent* user = BrovikNetworkSender::LoggedInUser(room);
  if (user) user->JoinRoom(roomID, password.empty() ? Payload() : Payload().Add(room));
}

void LobbySceneManager::ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule) {
  BeginJoining([=, this] { ReqAutoJoinRoom(seedMoney, roomType, bettingRule); });
  const Common::JoinRoomInfo room = WishFor(seedMoney, roomType, bettingRule);
  if (UserAgent* user = BrovikNetworkSender::LoggedInUser(room)) user->AutoJoinRoom(MakesRooms(), Payload().Add(room));
}

// ---- answers ---------------------------------------------------------------------------------------
void LobbySceneManager::RcvJoinRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  ActOnJoin(payload, "JoinRoomRes");
}

void LobbySceneManager::ActOnJoin(const Payload& payload, const char* what) {
  using Result = Common::JoinRoomResult;
  const auto result = ReadRecord<Result>(payload);
  if (result) Logger::Info("joinRoomResult--->" + MemberName(result->ret_code()));
  if (result && result->ret_code() == Result::RET_OK) return LoadGameScene();
  joining_.End();
  if (result) Logger::Info("Join Room Fail : " + MemberName(result->ret_code()));
  switch (result ? result->ret_code() : Result::RET_FAIL) {
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM: return TellNoSeat(Translate("@Lobby_RoomJoinFail"));
    case Result::RET_LIMIT_MONEY:
      return TellNoSeat(TellLimit(*result, "@Lobby_JoinRoomOverMaximumMoney", "@Lobby_JoinRoomNotEnoughMoney"));
    case Result::RET_PASSWORD_WRONG: return TellNoSeat(Translate("@PopupJoinRoomPassword_FailPassword"));
    case Result::RET_ROOM_FULL: return TellNoSeat(Translate("@Lobby_RoomJoinRoomIsFull"));
    case Result::RET_SAME_IP: return TellNoSeat(Translate("@Lobby_RoomJoinSameIP"));
    default:
      Logger::Error(std::string(what) + " RetCode = " + MemberName(result->ret_code()));
      TellNoSeat(Translate("@Lobby_CommonErrorMessage"));
  }
}

void LobbySceneManager::RcvCreateRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  using Result = Common::CreateRoomResult;
  const auto result = ReadRecord<Result>(payload);
  if (result) Logger::Info("createRoomResult---->" + std::to_string(result->min_money()));
  if (result && result->ret_code() == Result::RET_OK) return LoadGameScene();
  joining_.End();
  TellNoSeat(result ? WhyNoRoom(*result) : Translate("@Lobby_CreateRoomFail"));
}

std::string LobbySceneManager::WhyNoRoom(const Common::CreateRoomResult& result) const {
  using Result = Common::CreateRoomResult;
  switch (result.ret_code()) {
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM:
    case Result::RET_INVALID_GAME_TYPE: return Translate("@Lobby_CreateRoomFail");
    case Result::RET_LIMIT_MONEY:
      return TellLimit(result, "@Lobby_CreateRoomOverLimitMoney", "@Lobby_CreateRoomNotEnoughMoney");
    case Result::RET_PASSWORD_WRONG: return Translate("@Lobby_CreateRoomIncorrectPassword");
    default:
      Logger::Error("CreateRoomRes RetCode = " + MemberName(result.ret_code()));
      return Translate("@Lobby_CommonErrorMessage");
  }
}

void LobbySceneManager::LoadGameScene() {
  if (!IsLoggedIn()) return;  // once he is, the server says that he sits there
  AppBuild::OpenTable(WhileAlive([this] { GiveSeatBack(); }));
}

void LobbySceneManager::GiveSeatBack() {
  joining_.End();
  BrovikNetworkSender::Send(Common::ExitRoomToS());
  TellNoSeat(Translate(WhyNoTable()));
}

}  // namespace plazio
