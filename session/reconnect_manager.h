// Logs the player in again after the connection was lost, a request timed out, or the app was paused. If the connection
// still exists, only the login is repeated; otherwise the app connects and authenticates first. Created in the loading
// scene. Each lobby and each table enables it. The login scene disables it, because it connects by itself.
#pragma once
#include "session/game_server_login.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"

namespace plazio {

enum class ConnectResult {
  OK,              // the player is still in the same place
  Reconnect,       // logged in, but the server has no location for the player
  ReconnectLobby,  // the player is in a lobby, which has to be set up again
  ReconnectRoom,   // the player has a seat, and the table's scene has to be opened
  Fail_Timeout,    // failed before the first step; the others name the step that failed
  Fail_Connect,
  Fail_Auth,
  Fail_Login
};
BOOST_DESCRIBE_ENUM(ConnectResult, OK, Reconnect, ReconnectLobby, ReconnectRoom, Fail_Timeout, Fail_Connect, Fail_Auth,
                    Fail_Login)
inline bool IsReconnected(ConnectResult result) { return result <= ConnectResult::ReconnectRoom; }

class ReconnectManager : public SingletonDontDestroy<ReconnectManager>, GameServerLogin {
 public:
  Event<ConnectResult> onConnectResult;  // the lobby and the tables then open the scene that the player belongs in
  void SetEnable(bool isEnable);
  void StartRestoreConnect();  // does nothing if this is disabled or a reconnect is running
  bool IsRestoreComplete() const { return isRestoreComplete_; }
  // Connect: no reconnect is running. Restore: an attempt is running. Stop: the last attempt has failed.
  enum class NetworkState { Connect, Restore, Stop };
  NetworkState GetNetWorkState() const;

  // For the lobby, if it is open.
  static inline Event<> lobbyEntryRequested;                    // the server has to be asked to enter the lobby again
  static inline Event<const std::string& /*why*/> roomRefused;  // the player gets no seat; `why` is shown to them

  void AwakeEx() override { SetEnabled(false); }
  void OnActive() override { ListenToServer(*this); }
  void OnPause(bool paused) override;

 private:
  enum class Step { None, Connect, Auth, Login, CheckLogin };  // CheckLogin: a login on the old connection
  Routine Restore();
  Routine LoginAgain();
  void StartAttempt();
  void ScheduleNextAttempt();
  void LogIn(bool isForceKickOut);
  void RcvConnect(bool result) override;
  void RcvAuthentication(bool result) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* login) override;
  void HandleLoginResult(const Common::LoginResult& result, const std::string& channelId);
  void AskToRetry(const std::string& text, std::function<void()> onRetry);  // the other choice is to sign in again
  void SetLoginPopup(PopupBase* question);  // hides the busy overlay while the popup is open, without a time limit
  void CloseLoginPopup();
  static void SignOutAndOpenLogin();
  void OnLoginRefused(const std::string& why);
  void CallResult(ConnectResult result);
  void CallResultFail();
  void OnError(ErrorCode code, const std::string& command) override;
  void OnRoomError(ErrorCode code) override;
  void OnDisconnect(const std::string& reason) override;

  bool isRestoreComplete_ = true;  // no reconnect is running; also true after one has failed
  bool isAttemptRunning_ = false;  // an attempt to connect, authenticate and log in is running
  Step lastStep_ = Step::None;     // the step that was begun last; a failure is reported with its name
  int retryCount_ = 0;             // attempts since the reconnect began, or since a popup last asked the player
  int refusedLoginCount_ = 0;      // since the player was last logged in
  BusyIndicator restoring_;
  Ref<PopupBase> loginPopup_;  // about the last login; the next attempt closes it
  FIELDS(ReconnectManager, Component)
};

}  // namespace plazio
