#include "session/all_in_one_login.h"

#include "core/game_mode.h"
#include "session/network.h"

namespace plazio {

COMPONENT(AllInOneLoginManager)

void AllInOneLoginManager::HandleLoginResult(const Common::LoginResult& result) {
  // Also needed if the player returns to a table, because the lobby opens when they leave the table.
  setInitialLobbyState(/*logsAsLoginReply=*/true);
  const bool isInSpace = result.ret_code() == Common::LoginResult::RET_RELOGIN_SPACE;  // in the app, but in no lobby
  const bool isInLobby = result.ret_code() == Common::LoginResult::RET_RELOGIN_LOBBY;
  if (isInSpace || isInLobby) {
    Logger::Info(isInSpace ? "Relogin-RetReloginSpace-AIO" : "Relogin-RetReloginLobby-AIO");
    if (isInSpace) BrovikNetworkSender::Send(Common::EnterAppReq());
    const GameType game = GameModeManager::GetCurrentGameMode();
    const auto name = PascalCaseEnumName(game == GameType::AIO ? Common::NO_GAME : GetGameID(game));
    Logger::Info(Format("Relogin----gameMOde{1}--- gameType{0}--isprivateTrue", name, ToString(game)));
    RequestEnterLobby(game);
  }
  LoginSceneManager::HandleLoginResult(result);
}

void AllInOneLoginManager::AbortLogin(const std::string& reasonForLog) {
  Logger::Error("RcvLogin Error code = " + reasonForLog);
  StartStateLoadConfig();  // signs the player out; closing the error popup does so again
  LoginSceneManager::AbortLogin(reasonForLog);
}

}  // namespace plazio
