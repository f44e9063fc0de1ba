// The part of LobbySceneManager that enters channels and rooms. In a channel, the player creates a room, joins a chosen
// one, or joins any that fits. No reply here can belong to a cancelled request, because cancelling closes the
// connection: see BeginCancellableWait().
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

// Returns the error text for a player who has too much or too little gold for a room.
template <class Result>
std::string GoldLimitText(const Result& result, const char* tooMuchTextKey, const char* tooLittleTextKey) {
  // The server refused the player's gold, so an amount above the minimum is too much.
  const bool hasTooMuch = MyInfo::Instance().GameMoney() > result.min_money();
  return Format(Translate(hasTooMuch ? tooMuchTextKey : tooLittleTextKey),
                MakeStringMoney(hasTooMuch ? result.max_money() : result.min_money()));
}

std::string ChannelErrorText(const Common::EnterChannelToC& reply, const std::string& channelId) {
  using Reply = Common::EnterChannelToC;
  const auto& channels = QuenvarConfigData::Instance().channelList;  // loaded during the login
  const auto channel = std::ranges::find(channels, channelId, &ChannelData::channelID);
  const bool isKnown = channel != channels.end();
  switch (reply.ret_code()) {
    case Reply::RET_NO_MONEY:
      if (!isKnown) break;
      return Format(Translate("@Popup_JoinChannelMinMoney"), MakeStringMoney(channel->channelEnterMinMoney));
    case Reply::RET_EXCEED_MONEY:
      if (!isKnown) break;
      return Format(Translate("@Popup_JoinChannelMaxMoney"), MakeStringMoney(channel->channelEnterLimitMoney));
    case Reply::RET_CHANNEL_FULL: return Translate("@Popup_ChannelFull");
    case Reply::RET_CHANNEL_CLOSED:  // the server also closes channels of games that have no tables yet
      if (!AppBuild::CanOpenCurrentTable()) return Translate("@Lobby_NoTable");
      [[fallthrough]];
    case Reply::RET_CHANNEL_NO_AUTHORITY:
    case Reply::RET_CHANNEL_FAILED:
      Logger::Error("EnterChannelToC RetCode = " + PascalCaseEnumName(reply.ret_code()));
      break;
    default: break;
  }
  // The server refuses every channel to a player who still has a seat at a table.
  const bool hasKeptSeat = reply.ret_code() == Reply::RET_CHANNEL_FAILED && *GameServerLogin::hasKeptSeat;
  return Translate(hasKeptSeat ? "@Lobby_ALREADY_JOINED_ROOM" : "@Popup_ChannelRetFail");
}

// `messageName` is the reply that contained the result, for the log.
std::string JoinErrorText(const Common::JoinRoomResult& result, const char* messageName) {
  using Result = Common::JoinRoomResult;
  switch (result.ret_code()) {
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM: return Translate("@Lobby_RoomJoinFail");
    case Result::RET_LIMIT_MONEY:
      return GoldLimitText(result, "@Lobby_JoinRoomOverMaximumMoney", "@Lobby_JoinRoomNotEnoughMoney");
    case Result::RET_PASSWORD_WRONG: return Translate("@PopupJoinRoomPassword_FailPassword");
    case Result::RET_ROOM_FULL: return Translate("@Lobby_RoomJoinRoomIsFull");
    case Result::RET_SAME_IP: return Translate("@Lobby_RoomJoinSameIP");
    default:
      Logger::Error(std::string(messageName) + " RetCode = " + PascalCaseEnumName(result.ret_code()));
      return Translate("@Lobby_CommonErrorMessage");
  }
}

}  // namespace

// ---- entering a channel ----------------------------------------------------------------------------
void LobbySceneManager::ReqEnterChannel(const std::string& channelID, EnteredCallback onEntered) {
  BeginCancellableWait(changingChannel_);
  isLeavingChannel_ = false;
  if (!onEntered && !channelID.empty()) onEntered = [this](auto& channel) { JoinAnyRoom(channel); };
  lastChannelRequest_ = {channelID, std::move(onEntered)};
  Common::EnterChannelToS request;
  request.set_channel_id(lastChannelRequest_.channelID);
  BrovikNetworkSender::Send(request);
}

std::string LobbySceneManager::RequestedOrLastChannelId() const {
  return lastChannelRequest_.channelID.empty() ? LastChannelId.Get() : lastChannelRequest_.channelID;
}

void LobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  if (!IsLoggedIn()) return;      // the request is repeated after the login
  if (isLeavingChannel_) return;  // the player is already leaving the channel again
  // Keeps the busy overlay visible until this function ends. By then, onEntered() shows it again for the room.
  const BusyIndicator busy = std::move(changingChannel_);
  if (!busy.IsWaiting()) return;  // the request was repeated, and this is the second reply
  if (reply.ret_code() != Common::EnterChannelToC::RET_OK) {
    const bool isReturn = lastChannelRequest_.channelID.empty();
    return HandleChannelRefusal(ChannelErrorText(reply, RequestedOrLastChannelId()), isReturn);
  }
  // The player has no seat at a table any more. Otherwise the server would have refused the channel.
  GameServerLogin::hasKeptSeat = false;
  LoginSceneManager::giveUpSeatPlayerId->clear();
  if (reply.channel_type() == int(ChannelType::Lobby)) return;  // the player is in the lobby, not in a channel
  LastChannelId.Set(RequestedOrLastChannelId());
  currentChannelId_ = reply.channel_type();  // the type, in spite of the name
  SetState(eLobbyState::InChannel, "EnterChannelToC");
  OnChannelEntered(reply);
  const EnteredCallback onEntered = lastChannelRequest_.onEntered;  // a copy, because the call replaces the original
  if (onEntered) onEntered(reply);
}

void LobbySceneManager::HandleChannelRefusal(const std::string& reason, bool isReturn) {
  // If the server refuses to take the player back into their channel, the state InChannel is outdated.
  const bool hasLostChannel = isReturn && *lobbyState_ == eLobbyState::InChannel;
  if (!hasLostChannel) return PopupUtil::ShowAlert(reason);  // the player is still where they were before the request
  auto exitChannel = [] {
    if (auto lobby = Instance()) lobby->ReqExitChannel();
  };
  if (reservePopupMessages_->empty()) {
    PopupUtil::ShowAlert(reason, exitChannel);
  } else {  // the lobby will show these messages, which already explain why the player is there
    exitChannel();
  }
}

void LobbySceneManager::ReqExitChannel() {
  Logger::Info("ReqExitChannel--->" + ToString(*lobbyState_));
  SendExitChannel(SendMode::Immediate);
}

void LobbySceneManager::SendExitChannel(SendMode sendMode) {
  BeginCancellableWait(changingChannel_);
  isLeavingChannel_ = true;
  lastChannelRequest_ = {};
  BrovikNetworkSender::Send(Common::ExitChannelToS(), sendMode);
}

void LobbySceneManager::RcvExitChannel(const Common::ExitChannelToC& reply) {
  if (!isLeavingChannel_) return;  // a table sent the request before this lobby opened
  isLeavingChannel_ = false;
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
void LobbySceneManager::RcvRoomRefused(const std::string& reason) {
  EndAllWaits();
  HandleJoinFailure(reason);
}

void LobbySceneManager::BeginRoomRequest(std::function<void()> repeatRequest) {
  BeginCancellableWait(joiningRoom_);
  // After a reconnect, the player returns to the channel, and then the request is repeated.
  lastChannelRequest_ = {/*channelID=*/"", [repeatRequest = std::move(repeatRequest)](auto&) { repeatRequest(); }};
}

Common::JoinRoomInfo LobbySceneManager::MakeJoinInfo(int64_t stake, int roomType, int bettingRule) const {
  Common::JoinRoomInfo room;
  room.set_seed_money(stake);
  room.set_room_type(roomType);
  room.set_betting_rule(bettingRule);
  return room;
}

void LobbySceneManager::ReqCreateRoom(int64_t stake, int roomType, int bettingRule, int maxUser,
                                      const std::string& password) {
  BeginRoomRequest([=, this] { ReqCreateRoom(stake, roomType, bettingRule, maxUser, password); });
  Common::JoinRoomInfo room = MakeJoinInfo(stake, roomType, bettingRule);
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

void LobbySceneManager::ReqAutoJoinRoom(int64_t stake, int roomType, int bettingRule) {
  BeginRoomRequest([=, this] { ReqAutoJoinRoom(stake, roomType, bettingRule); });
  const Common::JoinRoomInfo room = MakeJoinInfo(stake, roomType, bettingRule);
  if (UserAgent* user = BrovikNetworkSender::GetUserOrReconnect(room))
    user->AutoJoinRoom(CreatesRoomIfNoneFits(), Payload().Add(room));
}

// ---- replies ---------------------------------------------------------------------------------------
void LobbySceneManager::RcvJoinRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  HandleJoinResult(payload, "JoinRoomRes");
}

void LobbySceneManager::HandleJoinResult(const Payload& payload, const char* messageName) {
  const auto result = ReadPayload<Common::JoinRoomResult>(payload);
  if (result) Logger::Info("joinRoomResult--->" + PascalCaseEnumName(result->ret_code()));
  if (result && result->ret_code() == Common::JoinRoomResult::RET_OK) return LoadGameScene();
  joiningRoom_.End();
  if (!result) return HandleJoinFailure(Translate("@Lobby_RoomJoinFail"));
  Logger::Info("Join Room Fail : " + PascalCaseEnumName(result->ret_code()));
  HandleJoinFailure(JoinErrorText(*result, messageName));
}

void LobbySceneManager::RcvCreateRoom(UserAgent&, bool, const std::string&, const Payload& payload) {
  using Result = Common::CreateRoomResult;
  const auto result = ReadPayload<Result>(payload);
  if (result) Logger::Info("createRoomResult---->" + std::to_string(result->min_money()));
  if (result && result->ret_code() == Result::RET_OK) return LoadGameScene();
  joiningRoom_.End();
  HandleJoinFailure(result ? CreateRoomErrorText(*result) : Translate("@Lobby_CreateRoomFail"));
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
      Logger::Error("CreateRoomRes RetCode = " + PascalCaseEnumName(result.ret_code()));
      return Translate("@Lobby_CommonErrorMessage");
  }
}

void LobbySceneManager::LoadGameScene() {
  if (!IsLoggedIn()) return;  // the next login leads to this table
  AppBuild::OpenTableScene(WhileAlive([this] { HandleOpenTableFailure(); }));
}

void LobbySceneManager::HandleOpenTableFailure() {
  joiningRoom_.End();
  BrovikNetworkSender::Send(Common::ExitRoomToS());
  HandleJoinFailure(Translate(OpenTableErrorTextKey()));
}

}  // namespace plazio
