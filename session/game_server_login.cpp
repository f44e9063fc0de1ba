#include "session/game_server_login.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/remote_config.h"
#include "session/network.h"
#include "session/tavenrix_manager.h"
#include "toolkit/device_info.h"
#include "toolkit/server_info.h"

namespace plazio {

void GameServerLogin::ListenToServerWhileActive(Component& component) {
  SessionAgent* session = GetConnector().GetSession();
  UserAgent* user = Util::GetUser();
  if (!session || !user) return;
  auto handleLogin = [this](LoginResultType type, const std::string& channelId, const Payload& payload) {
    std::optional<Common::LoginResult> result;
    if (type == LoginResultType::LOGIN_SUCCESS) result = ReadPayload<Common::LoginResult>(payload);
    hasKeptSeat = result && result->ret_code() == Common::LoginResult::RET_RELOGIN_ROOM;
    RcvLogin(type, channelId, result ? &*result : nullptr);
  };
  auto handleError = [this](auto&, ErrorCode code, const std::string& command) {
    Logger::Log(Format("OnErrorCommand / ErrorCode : {0} / msg : {1}", ToString(code), command));
    OnError(code, command);
  };

  component.ListenUntilInactive(
      session->onConnectListeners.Add([this](SessionAgent&, bool result) { RcvConnect(result); }));
  component.ListenUntilInactive(session->onAuthenticationListeners.Add(
      [this](SessionAgent&, bool result, const Payload&) { RcvAuthentication(result); }));
  component.ListenUntilInactive(
      session->onDisconnectListeners.Add([this](SessionAgent&, const std::string& reason) { OnDisconnect(reason); }));
  component.ListenUntilInactive(
      session->onErrorCommandListeners.Add([handleError](SessionAgent& agent, ErrorCode code, SessionCommands command) {
        handleError(agent, code, ToString(command));
      }));
  component.ListenUntilInactive(session->onErrorCustomCommandListeners.Add(handleError));

  component.ListenUntilInactive(user->onLoginListeners.Add(
      [handleLogin](UserAgent&, LoginResultType type, const std::string&, const std::string& channelId,
                    const Payload& payload) { handleLogin(type, channelId, payload); }));
  component.ListenUntilInactive(user->onReloginListeners.Add(
      [handleLogin](UserAgent&, LoginResultType type, const std::string&, const std::string& channelId,
                    const Payload& payload, bool, const std::string&,
                    const Payload&) { handleLogin(type, channelId, payload); }));
  component.ListenUntilInactive(
      user->onErrorCommandListeners.Add([this, handleError](UserAgent& user, ErrorCode code, UserCommands command) {
        if (code == ErrorCode::ROOM_DOES_NOT_EXIST || code == ErrorCode::ALEADY_JOINED_ROOM)
          return OnJoinRoomError(code);
        handleError(user, code, ToString(command));
      }));
  // Errors of the app's own requests, such as a timeout.
  component.ListenUntilInactive(user->onErrorCustomCommandListeners.Add(handleError));
}

bool GameServerLogin::StartConnecting() {
  const BrovikServerData* server = BrovikServerInfo::SelectSessionServer();
  if (!server) {
    Logger::LvNetwork("[ReqConnect] SelectSessionServer result is null", /*level=*/3);
    return false;
  }
  Logger::Info("Login - connect ip :" + server->ip + " -- port:" + std::to_string(server->port));
  GetConnector().GetSession()->Connect(server->GetAddressWithoutPort(), server->port);
  return true;
}

void GameServerLogin::Authenticate() {
  GetConnector().GetSession()->Authenticate(GetDeviceUniqueGUID(), TavenrixManager::LastTavenrixId.Get(),
                                            TavenrixManager::GetTavenrixToken(), GetDevicePayload());
}

bool GameServerLogin::IsSeatInOtherApp(const Common::LoginResult& result) {
  if (result.ret_code() != Common::LoginResult::RET_RELOGIN_ROOM) return false;
  const GameType game = FindGameType(result.location_info().channel_id());
  return game != GameType::None && !GameModeManager::Instance()->UseableGame(game);
}

void GameServerLogin::ReqLogin(bool isForceKickOut, std::string channelId) {
  Common::UserLoginInfo info;
  info.set_game_type(GetGameID(GameModeManager::GetCurrentGameMode()));
  info.set_is_private_game(true);  // all clients send this
  info.set_kick_out_duplicate(isForceKickOut);
  const QuenvarConfigData& config = QuenvarConfigData::Instance();
  if (channelId.empty()) channelId = config.GetAIOChannelID();
  // An app for one game also logs this channel, but uses the channel that is chosen below.
  Logger::Info("ReqLogin---LoginSceneManager" + channelId);
  Logger::Info("UserLoginInfo---" + plazio::ToLogText(info));
  if (AppBuild::IsAllInOne()) {
    Logger::Info("ReqLogin-------------------- CHANEL: " + channelId);
    BrovikCoreInspector::Instance()->channelId = channelId;
  } else {
    channelId = config.GetRandomChannelID();
  }
  Util::GetUser()->Login(Payload().Add(info), channelId, /*lobbyId=*/"");
}

}  // namespace plazio
