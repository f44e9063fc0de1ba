// The lobby's way to a seat: into a channel, and there into a new room, a chosen one, or any that fits.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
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
  isLeavingChannel_ = false;
  changingChannel_.Begin([this, channelID] {
    way_ = {};
    if (!channelID.empty()) unwantedChannels_.push_back(channelID);
  });
  if (!toSeat && !channelID.empty()) toSeat = [this](auto& channel) { TakeAnySeat(channel); };
  way_ = {channelID, std::move(toSeat)};
  if (!channelID.empty()) *channelID_ = channelID;
  Common::EnterChannelToS request;
  request.set_channel_id(channelID);
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  if (!IsLoggedIn()) return;  // once he is, he goes this way again, and asks for his seat once
  const bool isIn = reply.ret_code() == Common::EnterChannelToC::RET_OK;
  const bool isAwaited = changingChannel_.IsOn() && !isLeavingChannel_;
  const bool isUnwanted = !unwantedChannels_.empty() && (!isAwaited || !isIn || IsUnwanted(reply));
  if (isUnwanted) unwantedChannels_.pop_front();
  if (isLeavingChannel_) return;                                  // by now the server has let him out again
  if (isUnwanted && isAwaited) return isIn ? void() : GoAgain();  // a refusal may also be for the one that he wants
  if (isUnwanted) return isIn ? StayWhereHeIs({}) : void();
  if (isAwaited && !isIn && unwantedSeats_) return;  // perhaps he has that seat: its answer leads on
  unwantedChannels_.clear();                         // they have not answered, and will not any more
  if (isIn && reply.channel_type() != int(ChannelType::Lobby)) {
    currentChannelId_ = reply.channel_type();
    ShowChannel(reply);
    const ToSeat toSeat = way_.toSeat;
    if (toSeat && !joining_.IsOn()) toSeat(reply);  // else an earlier answer has led him on already
  }
  changingChannel_.End();
  const bool isReturn = way_.channelID.empty();
  if (!isIn && (isAwaited || isReturn)) RefuseChannel(reply, isReturn);
}

void LobbySceneManager::GoAgain() {
  const Way way = way_;
  ReqEnterChannel(way.channelID, way.toSeat);
}

bool LobbySceneManager::IsUnwanted(const Common::EnterChannelToC& reply) const {
  return std::ranges::any_of(*listChannel, [&](const ChannelData& one) {
    return one.channelType == reply.channel_type() && one.channelIndex == reply.channel_no() &&
           one.channelID != way_.channelID && std::ranges::count(unwantedChannels_, one.channelID);
  });
}

void LobbySceneManager::StayWhereHeIs(ToSeat) {
  if (GetState() == eLobbyState::InChannel) return ReqExitChannel();  // which the server knows no longer
  BrovikNetworkSender::Send(Common::ExitChannelToS(), Travels::AtOnce);
}

std::string LobbySceneManager::RefuseChannel(const Common::EnterChannelToC& reply, bool isReturn) {
  using Reply = Common::EnterChannelToC;
  std::string text = Translate("@Popup_ChannelRetFail");
  auto tellLimit = [&](const char* key, int64_t ChannelData::*limit) {
    auto channel = std::ranges::find(*listChannel, *channelID_, &ChannelData::channelID);
    if (channel != listChannel->end()) text = Format(Translate(key), MakeStringMoney((*channel).*limit));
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
  changingChannel_.Begin();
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
void LobbySceneManager::WaitForSeat() {
  joining_.Begin([this] { ++unwantedSeats_; });
}

bool LobbySceneManager::IsLateSeat() {
  const bool isUnwanted = std::exchange(unwantedSeats_, std::max(unwantedSeats_ - 1, 0)) > 0;
  return isUnwanted && (joining_.IsOn() || changingChannel_.IsOn());
}

void LobbySceneManager::LeaveLateSeat(const Payload& payload) {
  const auto isGiven = [](const auto& result) { return result && result->ret_code() == result->RET_OK; };
  const bool isSeated =
      isGiven(ReadRecord<Common::JoinRoomResult>(payload)) || isGiven(ReadRecord<Common::CreateRoomResult>(payload));
  if (isSeated) BrovikNetworkSender::Send(Common::ExitRoomToS());  // or he would not get what he wants now
  if (!changingChannel_.IsOn()) return;
  if (isLeavingChannel_) return isSeated ? ReturnToChannel() : void();
  unwantedChannels_.push_back(way_.channelID);  // it refuses whoever has a seat
  GoAgain();
}

void LobbySceneManager::RcvRoomRefused(const std::string& why) {
  if (IsLateSeat()) return LeaveLateSeat({});
  StopWaiting();
  PopupUtil::Tell(why, WhileAlive([this] { ReqExitChannel(); }));
}

bool LobbySceneManager::BeginJoining(std::function<void()> again) {
  const ToSeat toSeat = [again = std::move(again)](auto&) { again(); };
  if (!unwantedChannels_.empty()) {
    StayWhereHeIs(toSeat);
    return false;
  }
  WaitForSeat();
  const bool isLetInForIt = changingChannel_.IsOn();  // just now, and he goes that whole way again
  if (!isLetInForIt) way_ = {"", toSeat};
  return true;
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
  if (!BeginJoining([=, this] { ReqCreateRoom(seedMoney, roomType, bettingRule, maxUser, password); })) return;
  Common::JoinRoomInfo room = WishFor(seedMoney, roomType, bettingRule);
  room.set_max_user(maxUser);
  room.set_password(password);
  if (UserAgent* user = BrovikNetworkSender::LoggedInUser(room)) user->CreateRoom(Payload().Add(room));
}

void LobbySceneManager::ReqJoinRoom(const std::string& roomID, const std::string& password) {
  if (!BeginJoining([=, this] { ReqJoinRoom(roomID, password); })) return;
  Common::JoinRoomInfo room;
  room.set_password(password);
  UserAgent* user = BrovikNetworkSender::LoggedInUser(room);
  if (user) user->JoinRoom(roomID, password.empty() ? Payload() : Payload().Add(room));
}

void LobbySceneManager::ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule) {
  if (!BeginJoining([=, this] { ReqAutoJoinRoom(seedMoney, roomType, bettingRule); })) return;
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
  if (result && result->ret_code() == Result::RET_OK) return TakeSeat();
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
  if (result && result->ret_code() == Result::RET_OK) return TakeSeat();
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

void LobbySceneManager::TakeSeat() {
  if (joining_.IsOn()) {
    joining_.Begin();  // for the table: whoever stops waiting now has had his answer
    return LoadGameScene();
  }
  if (!IsLoggedIn()) return void(++unwantedSeats_);  // once he is, the server says that he sits there
  BrovikNetworkSender::Send(Common::ExitRoomToS());  // he has stopped waiting for it
  ReturnToChannel();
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
