// The lobby's way to a table: a new room, a chosen one, or any that fits.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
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

// ---- asking ----------------------------------------------------------------------------------------
void LobbySceneManager::ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser,
                                      const std::string& password) {
  joining_.Begin();
  Common::JoinRoomInfo room;
  room.set_seed_money(seedMoney);
  room.set_room_type(roomType);
  room.set_betting_rule(bettingRule);
  room.set_max_user(maxUser);
  room.set_password(password);
  if (AppBuild::UseAssetBundle) {
    const GameType game = GameModeManager::GetCurrentGameMode();
    Logger::Info("AIO_______________ " + InWords(game));
    room.set_game_type(GetGameID(game));
  }
  if (UserAgent* user = BrovikNetworkSender::LoggedInUser(room)) user->CreateRoom(Payload().Add(room));
}

void LobbySceneManager::ReqJoinRoom(const std::string& roomID, const std::string& password) {
  joining_.Begin();
  Common::JoinRoomInfo room;
  room.set_password(password);
  UserAgent* user = BrovikNetworkSender::LoggedInUser(room);
  if (user) user->JoinRoom(roomID, password.empty() ? Payload() : Payload().Add(room));
}

void LobbySceneManager::ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule) {
  joining_.Begin();
  Common::JoinRoomInfo room;
  room.set_seed_money(seedMoney);
  room.set_room_type(roomType);
  room.set_betting_rule(bettingRule);
  const bool makesRoom = AppBuild::UseAssetBundle;  // when none fits
  if (UserAgent* user = BrovikNetworkSender::LoggedInUser(room)) user->AutoJoinRoom(makesRoom, Payload().Add(room));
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

void LobbySceneManager::RcvCreateRoom(UserAgent&, bool isMade, const std::string&, const Payload& payload) {
  using Result = Common::CreateRoomResult;
  const auto result = ReadRecord<Result>(payload);
  if (result) Logger::Info("createRoomResult---->" + std::to_string(result->min_money()));
  joining_.End();
  // In the app for all games a room that was made may come without a word more.
  const bool isPlain = AppBuild::UseAssetBundle && isMade && !payload.GetPacket(WireName<Result>());
  switch (result ? result->ret_code() : isPlain ? Result::RET_OK : Result::RET_FAIL) {
    case Result::RET_OK: return LoadGameScene();
    case Result::RET_FAIL:
    case Result::RET_INVALID_ROOM:
    case Result::RET_INVALID_GAME_TYPE: return TellNoSeat(Translate("@Lobby_CreateRoomFail"));
    case Result::RET_LIMIT_MONEY:
      return TellNoSeat(TellLimit(*result, "@Lobby_CreateRoomOverLimitMoney", "@Lobby_CreateRoomNotEnoughMoney"));
    case Result::RET_PASSWORD_WRONG: return TellNoSeat(Translate("@Lobby_CreateRoomIncorrectPassword"));
    case Result::RET_NOT_ENOUGH_GOLD:
      if (AppBuild::UseAssetBundle) {
        return TellNoSeat(Format(Translate("@PopupCreateRoom_RetNotEnoughGold"), MakeStringMoney(result->min_money())));
      }
      [[fallthrough]];
    default:
      Logger::Error("CreateRoomRes RetCode = " + MemberName(result->ret_code()));
      TellNoSeat(Translate("@Lobby_CommonErrorMessage"));
  }
}

void LobbySceneManager::LoadGameScene() {
  AppBuild::OpenTable(WhileAlive([this] { GiveSeatBack(); }));
}

void LobbySceneManager::GiveSeatBack() {
  joining_.End();
  BrovikNetworkSender::Send(Common::ExitRoomToS());
  TellNoSeat(Translate(AppBuild::UseAssetBundle ? "@Lobby_RoomJoinFail" : "@Lobby_NoTable"));
}

}  // namespace plazio
