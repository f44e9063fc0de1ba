// How the player gets to a seat: into a channel, and there into a new room, a chosen one, or any that fits.
// No reply here can belong to a cancelled request, because cancelling opens a new connection: see
// BeginCancellableWait().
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

// Returns the text that says that the player has too much or too little gold for a room.
template <class Result> std::string GoldLimitText(const Result& result, const char* tooMuch, const char* tooLittle) {
  const bool isRich = MyInfo::Instance().GameMoney() > result.min_money();
  return Format(Translate(isRich ? tooMuch : tooLittle),
                MakeStringMoney(isRich ? result.max_money() : result.min_money()));
}

}  // namespace

// ---- entering a channel ----------------------------------------------------------------------------
void LobbySceneManager::ReqEnterChannel(const std::string& channelID, EnteredCallback toSeat) {
  BeginCancellableWait(changingChannel_);
  isLeavingChannel_ = false;
  if (!toSeat && !channelID.empty()) toSeat = [this](auto& channel) { JoinAnyRoom(channel); };
  lastChannelRequest_ = {channelID, std::move(toSeat)};
  Common::EnterChannelToS request;
  request.set_channel_id(lastChannelRequest_.channelID);
  BrovikNetworkSender::Send(request);
}

std::string LobbySceneManager::RequestedChannelId() const {
  return lastChannelRequest_.channelID.empty() ? LastChannel.Get() : lastChannelRequest_.channelID;
}

void LobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  if (!IsLoggedIn()) return;                                   // the request is repeated after the login
  if (isLeavingChannel_) return;                               // the player has left the channel since the request
  const BusyIndicator changing = std::move(changingChannel_);  // keeps the overlay until a room is requested
  if (!changing.IsOn()) return;                                // a second reply, if the request was repeated
  if (reply.ret_code() != Common::EnterChannelToC::RET_OK)
    return void(ShowChannelRefusal(reply, lastChannelRequest_.channelID.empty()));
  GameServerLogin::hasKeptSeat = false;  // with a seat, the server would have refused the channel
  LoginSceneManager::seatLeaverId->clear();
  if (reply.channel_type() == int(ChannelType::Lobby)) return;
  LastChannel.Set(RequestedChannelId());
  currentChannelId_ = reply.channel_type();
  OnChannelEntered(reply);
  if (const EnteredCallback toSeat = lastChannelRequest_.onEntered) toSeat(reply);
}

std::string LobbySceneManager::ShowChannelRefusal(const Common::EnterChannelToC& reply, bool isReturn) {
  using Reply = Common::EnterChannelToC;
  const bool isSeated = reply.ret_code() == Reply::RET_CHANNEL_FAILED && *GameServerLogin::hasKeptSeat;
  std::string text = Translate(isSeated ? "@Lobby_ALREADY_JOINED_ROOM" : "@Popup_ChannelRetFail");
  auto tellLimit = [&](const char* key, int64_t ChannelData::*limit) {
    const auto& channels = QuenvarConfigData::Instance().channelList;  // loaded during the login
    auto channel = std::ranges::find(channels, RequestedChannelId(), &ChannelData::channelID);
    if (channel != channels.end()) text = Format(Translate(key), MakeStringMoney((*channel).*limit));
  };
  switch (reply.ret_code()) {
    case Reply::RET_NO_MONEY: tellLimit("@Popup_JoinChannelMinMoney", &ChannelData::channelEnterMinMoney); break;
    case Reply::RET_EXCEED_MONEY: tellLimit("@Popup_JoinChannelMaxMoney", &ChannelData::channelEnterLimitMoney); break;
    case Reply::RET_CHANNEL_FULL: text = Translate("@Popup_ChannelFull"); break;
    case Reply::RET_CHANNEL_CLOSED:
      if (!AppBuild::HasTableScene()) {
        text = Translate("@Lobby_NoTable");
        break;
      }
      [[fallthrough]];
    case Reply::RET_CHANNEL_NO_AUTHORITY:
    case Reply::RET_CHANNEL_FAILED:
      Logger::Error("EnterChannelToC RetCode = " + EnumValueName(reply.ret_code()));
      break;
    default: break;
  }
  auto leave = [] {
    if (auto lobby = Instance()) lobby->ReqExitChannel();
  };
  const bool isNowhere = isReturn && *lobbyState_ == eLobbyState::InChannel;  // otherwise the player has not moved
  const bool knowsWhy = isNowhere && !reservePopupMessages_->empty();         // the lobby shows these messages
  knowsWhy ? leave() : PopupUtil::ShowAlert(text, isNowhere ? leave : std::function<void()>());
  return text;
}

void LobbySceneManager::ReqExitChannel() {
  Logger::Info("ReqExitChannel--->" + ToString(*lobbyState_));
  LeaveChannel(SendMode::Immediate);
}

void LobbySceneManager::LeaveChannel(SendMode travels) {
  BeginCancellableWait(changingChannel_);
  isLeavingChannel_ = true;
  lastChannelRequest_ = {};
  BrovikNetworkSender::Send(Common::ExitChannelToS(), travels);
}

void LobbySceneManager::RcvExitChannel(const Common::ExitChannelToC& reply) {
  if (!std::exchange(isLeavingChannel_, false)) return;  // the table left the channel, and the player is back there
  changingChannel_.End();
  if (reply.ret_code() != 0) {
    Logger::Error("ExitChannelToC RetCode = " + std::to_string(reply.ret_code()));
    return PopupUtil::ShowErrorAlert();
  }
  ShowInLobbyUI();
  if (auto tabs = RankingGiftTabs::Instance()) tabs->OnBtnGoldRankingTab();
  if (!isInitialized_) ReqEnterApp();
  SetState(eLobbyState::InLobby, "RcvExitChannel");
}

// ---- entering a room -------------------------------------------------------------------------------
void LobbySceneManager::RcvRoomRefused(const std::string& why) {
  EndAllWaits();
  ShowJoinFailure(why);
}

void LobbySceneManager::BeginRoomRequest(std::function<void()> again) {
  BeginCancellableWait(joiningRoom_);
  lastChannelRequest_ = {"", [again = std::move(again)](auto&) { again(); }};
}

Common::JoinRoomInfo LobbySceneManager::MakeJoinInfo(int64_t seedMoney, int roomType, int bettingRule) const {
  Common::JoinRoomInfo room;
  room.set_seed_money(seedMoney);
  room.set_room_type(roomType);
  room.set_betting_rule(bettingRule);
  return room;
}

void LobbySceneManager::ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser,
                                      const std::string& password) {
  BeginRoomRequest([=, this] { ReqCreateRoom(seedMoney, roomType, bettingRule, maxUser, password); });
  Common::JoinRoomInfo room = MakeJoinInfo(seedMoney, roomType, bettingRule);
  room.set_max_user(maxUser);
  room.set_password(password);
  if (UserAgent* user = BrovikNetworkSender::GetUserOrReconnect(room)) user->CreateRoom(Payload().Add(room));
}

void LobbySceneManager::ReqJoinRoom(const std::string& roomID, const std::string& password) {
  BeginRoomRequest([=, this] { ReqJoinRoom(roomID, password); });
  Common::JoinRoomInfo room;
  room.set_password(password);
  UserAgent* user = BrovikNetworkSender::GetUserOrReconnect(room);
  if (user) user->JoinRoom(roomID, password.empty() ? Payload() : Payload().Add(room));
}

void LobbySceneManager::ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule) {
  BeginRoomRequest([=, this] { ReqAutoJoinRoom(seedMoney, roomType, bettingRule); });
  const Common::JoinRoomInfo room = MakeJoinInfo(seedMoney, roomType, bettingRule);
  if (UserAgent* user = BrovikNetworkSender::GetUserOrReconnect(room))
    user->AutoJoinRoom(CreatesRoomIfNoneFits(), Payload().Add(room));
}

// ---- replies ---------------------------------------------------------------------------------------
void LobbySceneManager::RcvJoinRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  HandleJoinResult(payload, "JoinRoomRes");
}

void LobbySceneManager::HandleJoinResult(const Payload& payload, const char* what) {
  using Result = Common::JoinRoomResult;
  const auto result = ReadPayload<Result>(payload);
  if (result) Logger::Info("joinRoomResult--->" + EnumValueName(result->ret_code()));
  if (result && result->ret_code() == Result::RET_OK) return LoadGameScene();
  joiningRoom_.End();
  if (result) Logger::Info("Join Room Fail : " + EnumValueName(result->ret_code()));
  switch (result ? result->ret_code() : Result::RET_FAIL) {
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM: return ShowJoinFailure(Translate("@Lobby_RoomJoinFail"));
    case Result::RET_LIMIT_MONEY:
      return ShowJoinFailure(
          GoldLimitText(*result, "@Lobby_JoinRoomOverMaximumMoney", "@Lobby_JoinRoomNotEnoughMoney"));
    case Result::RET_PASSWORD_WRONG: return ShowJoinFailure(Translate("@PopupJoinRoomPassword_FailPassword"));
    case Result::RET_ROOM_FULL: return ShowJoinFailure(Translate("@Lobby_RoomJoinRoomIsFull"));
    case Result::RET_SAME_IP: return ShowJoinFailure(Translate("@Lobby_RoomJoinSameIP"));
    default:
      Logger::Error(std::string(what) + " RetCode = " + EnumValueName(result->ret_code()));
      ShowJoinFailure(Translate("@Lobby_CommonErrorMessage"));
  }
}

void LobbySceneManager::RcvCreateRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  using Result = Common::CreateRoomResult;
  const auto result = ReadPayload<Result>(payload);
  if (result) Logger::Info("createRoomResult---->" + std::to_string(result->min_money()));
  if (result && result->ret_code() == Result::RET_OK) return LoadGameScene();
  joiningRoom_.End();
  ShowJoinFailure(result ? CreateRoomErrorText(*result) : Translate("@Lobby_CreateRoomFail"));
}

std::string LobbySceneManager::CreateRoomErrorText(const Common::CreateRoomResult& result) const {
  using Result = Common::CreateRoomResult;
  switch (result.ret_code()) {
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM:
    case Result::RET_INVALID_GAME_TYPE: return Translate("@Lobby_CreateRoomFail");
    case Result::RET_LIMIT_MONEY:
      return GoldLimitText(result, "@Lobby_CreateRoomOverLimitMoney", "@Lobby_CreateRoomNotEnoughMoney");
    case Result::RET_PASSWORD_WRONG: return Translate("@Lobby_CreateRoomIncorrectPassword");
    default:
      Logger::Error("CreateRoomRes RetCode = " + EnumValueName(result.ret_code()));
      return Translate("@Lobby_CommonErrorMessage");
  }
}

void LobbySceneManager::LoadGameScene() {
  if (!IsLoggedIn()) return;  // the next login reports this seat
  AppBuild::OpenTableScene(WhileAlive([this] { LeaveRoomWithoutTable(); }));
}

void LobbySceneManager::LeaveRoomWithoutTable() {
  joiningRoom_.End();
  BrovikNetworkSender::Send(Common::ExitRoomToS());
  ShowJoinFailure(Translate(NoTableTextKey()));
}

}  // namespace plazio
