#include "session/reconnect_manager.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/screen/input.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ReconnectManager)

namespace {
constexpr int maxConnectAttempts = 4;  // the last one has to succeed within retryDelay
constexpr auto retryDelay = 1s;        // between two attempts, and before a refused login is repeated
}  // namespace

void ReconnectManager::SetEnable(bool isEnable) {
  StopRoutines();
  busyOverlay_.End();
  if (loginRefusedPopup_) ClosePopupAndResumeOverlay();
  // A running reconnect ends. Its connection is closed, because no login would follow on it.
  const bool wasRestoreComplete = std::exchange(isRestoreComplete_, true);
  if (!wasRestoreComplete) CloseNexlowSocket(/*isShowPopup=*/false, "RESTORE_STOP");
  SetEnabled(isEnable);
  BrovikNetworkSender::restoreConnection = [] {
    if (auto manager = Instance()) manager->StartRestoreConnect();
  };
  retryCount_ = 0;
  refusedLoginCount_ = 0;
  lastStep_ = Step::None;
}

void ReconnectManager::OnPause(bool isPaused) {
  if (!isPaused) StartRestoreConnect();
}

// ---- reconnecting --------------------------------------------------------------------------------
ReconnectManager::NetworkState ReconnectManager::GetNetWorkState() const {
  if (isRestoreComplete_ || lastStep_ == Step::CheckLogin) return NetworkState::Connect;
  return isAttemptRunning_ ? NetworkState::Restore : NetworkState::Stop;
}

void ReconnectManager::StartRestoreConnect() {
  if (!IsActive() || !isRestoreComplete_) return;
  StopRoutines();
  busyOverlay_.Begin([this] { CallResultFail(); });
  retryCount_ = 0;
  lastStep_ = Step::None;
  isRestoreComplete_ = false;
  isAttemptRunning_ = false;
  GetConnector().GetSession()->FlushQueue();  // drops no requests of the UserAgent, whose replies may still arrive
  if (GetConnector().IsAuthenticated()) {
    lastStep_ = Step::CheckLogin;
    LogIn(/*isForceKickOut=*/false);
  } else {
    Start(Restore());
  }
}

Routine ReconnectManager::Restore() {  // CallResult() stops this routine when an attempt succeeds
  while (retryCount_ < maxConnectAttempts) {
    if (!isAttemptRunning_) StartAttempt();
    co_await RealTimeDelay(retryDelay);
  }
  CallResultFail();
}

void ReconnectManager::StartAttempt() {
  Logger::Info("Reconnect Restore count : " + std::to_string(retryCount_));
  ++retryCount_;
  ClosePopupAndResumeOverlay();
  CloseNexlowSocket(/*isShowPopup=*/false, "NETWORK_STOP");
  lastStep_ = Step::Connect;
  isAttemptRunning_ = StartConnecting();
  constexpr int hostNotFound = 11001;
  if (!isAttemptRunning_) Logger::Error("Restore Fail Connect Error : " + std::to_string(hostNotFound));
}

void ReconnectManager::RcvConnect(bool isSuccessful) {
  if (lastStep_ != Step::Connect) return;
  if (!isSuccessful) {
    isAttemptRunning_ = false;
    return Logger::Error("Restore Fail Connect Error");
  }
  lastStep_ = Step::Auth;
  Authenticate();
}

void ReconnectManager::RcvAuthentication(bool isSuccessful) {
  if (lastStep_ != Step::Auth) return;
  if (!isSuccessful) {
    isAttemptRunning_ = false;
    return Logger::Error("Restore Fail Auth Error");
  }
  lastStep_ = Step::Login;
  LogIn(/*isForceKickOut=*/false);
}

void ReconnectManager::LogIn(bool isForceKickOut) { ReqLogin(isForceKickOut, TavenrixManager::LastLocationUser.Get()); }

// ---- the reply to a login ------------------------------------------------------------------------
void ReconnectManager::RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) {
  if (!result) {
    const bool mustHaveResult = type == LoginResultType::LOGIN_SUCCESS;
    return OnLoginRefused(mustHaveResult ? "Relogin-LoginResult is null" : "result " + std::to_string(int(type)));
  }
  // The server's location sets the current game only if the player has a seat. In a lobby, the player may have chosen
  // another game since the server was last informed.
  const std::string& locationId = result->location_info().channel_id();
  const bool hasSeat = result->ret_code() == Common::LoginResult::RET_RELOGIN_ROOM && !IsSeatInOtherApp(*result);
  if (hasSeat && !locationId.empty()) GameModeManager::Instance()->SetGameTypeOnLogin(locationId);
  HandleLoginResult(*result, channelId);
}

void ReconnectManager::HandleLoginResult(const Common::LoginResult& result, const std::string& requestedChannelId) {
  const auto scene = GameModeManager::GetSceneMode();
  const bool isSameConnection = lastStep_ == Step::CheckLogin;
  const bool isLobbyUnchanged = isSameConnection && scene == GameModeManager::SceneMode::Lobby;
  const bool isTableUnchanged = isSameConnection && scene == GameModeManager::SceneMode::Room;
  // This app cannot open a table of another app's game. The player stays in the lobby.
  const auto code = IsSeatInOtherApp(result) ? Common::LoginResult::RET_RELOGIN_LOBBY : result.ret_code();
  const PlayerText otherDevice(result.reason());  // the reason given with RET_DUPLICATED and RET_PLAYING_GAME
  switch (code) {
    case Common::LoginResult::RET_OK:
      CallResult(ConnectResult::Reconnect);
      // "SPACE" is the location of players who are in the app, but in no lobby.
      if (requestedChannelId.find("SPACE") != requestedChannelId.npos) lobbyEntryNeeded();
      return;
    case Common::LoginResult::RET_RELOGIN_LOBBY:
      FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "ReloginLobby");
      return CallResult(isLobbyUnchanged ? ConnectResult::OK : ConnectResult::ReconnectLobby);
    case Common::LoginResult::RET_RELOGIN_ROOM:
      return CallResult(isTableUnchanged ? ConnectResult::OK : ConnectResult::ReconnectRoom);
    case Common::LoginResult::RET_RELOGIN_SPACE: CallResult(ConnectResult::OK); return lobbyEntryNeeded();
    case Common::LoginResult::RET_DUPLICATED:
      return AskToRetry(Format(Translate("@PopupError_LoginDuplicate"), otherDevice),
                        [this] { LogIn(/*isForceKickOut=*/true); });
    case Common::LoginResult::RET_PLAYING_GAME:  // The session on the other device cannot end during a hand.
      SuspendOverlayForPopup(PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), otherDevice),
          Translate("@Login_Retry"), SignOutToLoginScene));
      return;
    default:
      OnLoginRefused(Format("Relogin-default: Retcode-{0}_____Reasone-{1}", PascalCaseEnumName(result.ret_code()),
                            result.reason()));
  }
}

void ReconnectManager::SuspendOverlayForPopup(PopupBase* popup) {
  ClosePopupAndResumeOverlay();  // an earlier login may have opened one
  loginRefusedPopup_ = popup;
  retryCount_ = 0;
  Indicator::Instance()->SetSuspended(true);
}

void ReconnectManager::ClosePopupAndResumeOverlay() {
  if (loginRefusedPopup_) loginRefusedPopup_->Hide();
  loginRefusedPopup_ = {};
  Indicator::Instance()->SetSuspended(false);
}

void ReconnectManager::AskToRetry(const std::string& text, std::function<void()> onRetry) {
  auto retry = WhileAlive([this, onRetry = std::move(onRetry)] {
    ClosePopupAndResumeOverlay();
    onRetry();
  });
  SuspendOverlayForPopup(PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), text, Translate("@Login_Retry"),
                                                     /*cancleBtnString=*/"", retry, SignOutToLoginScene));
}

// The lobby and the tables are of no use without a login, so the login scene opens.
void ReconnectManager::SignOutToLoginScene() { SignOut("RELOGIN_RETPLAYINGGAME"); }

void ReconnectManager::OnLoginRefused(const std::string& reason) {
  Logger::Error("Relogin-onLoginListeners Faild: " + reason);
  if (refusedLoginCount_ < maxLoginRetries) {
    ++refusedLoginCount_;
    Start(RetryRefusedLogin());
    return;
  }
  refusedLoginCount_ = 0;
  SuspendOverlayForPopup(PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@PopupError_LoginFail"),
                                                     WhileAlive([this] { CallResultFail(); })));
}

Routine ReconnectManager::RetryRefusedLogin() {
  const int attempt = retryCount_;
  co_await RealTimeDelay(retryDelay);
  const bool isSameAttempt = attempt == retryCount_ && !isRestoreComplete_;
  if (isSameAttempt && GetConnector().IsConnected()) LogIn(/*isForceKickOut=*/false);
}

// ---- the result ----------------------------------------------------------------------------------
void ReconnectManager::CallResult(ConnectResult result) {
  Logger::Log("Reconnect Result: " + ToString(result));
  isRestoreComplete_ = true;
  StopRoutines();
  busyOverlay_.End();
  RequirePauseIfLastTapMissed();  // the player must notice that taps did nothing during the reconnect
  ClosePopupAndResumeOverlay();
  if (IsReconnected(result)) {
    refusedLoginCount_ = 0;
  } else {
    SetEnabled(false);  // the listeners of reconnectEnded open the login scene
  }
  reconnectEnded(result);
  Logger::Info("Reconnect--OnConnectResultList " + ToString(result));
}

void ReconnectManager::CallResultFail() {
  CloseNexlowSocket(/*isShowPopup=*/false, "RESTORE_FAIL");  // otherwise a late reply would reach the login scene
  switch (lastStep_) {
    case Step::None: return CallResult(ConnectResult::Fail_Timeout);
    case Step::Connect: return CallResult(ConnectResult::Fail_Connect);
    case Step::Auth: return CallResult(ConnectResult::Fail_Auth);
    default: CallResult(ConnectResult::Fail_Login);
  }
}

// ---- errors --------------------------------------------------------------------------------------
void ReconnectManager::OnError(ErrorCode code, const std::string& failedRequest) {
  if (code == ErrorCode::TIMEOUT) {
    Logger::Warning("Timeout Error : " + failedRequest, LogCat::Network);
    if (isRestoreComplete_) return StartRestoreConnect();
  } else {
    Logger::Error("Restore Fail Error : " + failedRequest);
    const bool isCreateRoom = failedRequest == "CREATE_ROOM", isJoinRoom = failedRequest.ends_with("JOIN_ROOM");
    if (isRestoreComplete_ && isCreateRoom) return roomRequestFailed(Translate("@Lobby_CreateRoomFail"));
    if (isRestoreComplete_ && isJoinRoom) return roomRequestFailed(Translate("@Lobby_RoomJoinFail"));
  }
  // The login may still be queued behind the failed request. The login's reply then shows whether the connection works.
  const bool isLoginQueued = lastStep_ == Step::CheckLogin && failedRequest != "LOGIN";
  if (!isRestoreComplete_ && !isLoginQueued) ScheduleNextAttempt();
}

void ReconnectManager::ScheduleNextAttempt() {
  isAttemptRunning_ = false;  // Restore() then makes the next attempt
  // During a login on the old connection, Restore() does not run yet.
  if (lastStep_ == Step::CheckLogin) Start(Restore());
}

void ReconnectManager::OnJoinRoomError(ErrorCode code) {
  const bool isInRoom = code == ErrorCode::ALEADY_JOINED_ROOM;
  roomRequestFailed(Translate(isInRoom ? "@Lobby_ALREADY_JOINED_ROOM" : "@Lobby_ROOM_DOES_NOT_EXIST"));
}

void ReconnectManager::OnDisconnect(const std::string& reason) {
  Logger::Warning("Disconnect : " + reason, LogCat::Network);
  if (isRestoreComplete_) return StartRestoreConnect();
  if (GetConnector().IsConnected() || lastStep_ == Step::Connect) return;  // an older connection closed
  ScheduleNextAttempt();
}

}  // namespace plazio
