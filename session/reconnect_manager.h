// Logs the player in again after the connection was lost, a request timed out, or the app was paused. If the
// connection still exists, only the login is repeated. If not, the client first connects and authenticates again. The
// component is created in the loading scene, enabled by each lobby and table, and disabled by the login scene, which
// connects by itself.
#pragma once
#include "session/game_server_login.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"

namespace plazio {

enum class ConnectResult {
  OK,              // connection and location are the same as before, or lobbyEntryNeeded follows
  Reconnect,       // logged in, but the server has no location for the player
  ReconnectLobby,  // the player is in a lobby, which has to be set up again
  ReconnectRoom,   // the player has a seat, and the table's scene has to be opened
  Fail_Timeout,    // the reconnect failed before its first step; the values below name the failed step
  Fail_Connect,
  Fail_Auth,
  Fail_Login
};
BOOST_DESCRIBE_ENUM(ConnectResult, OK, Reconnect, ReconnectLobby, ReconnectRoom, Fail_Timeout, Fail_Connect, Fail_Auth,
                    Fail_Login)
inline bool IsReconnected(ConnectResult result) { return result <= ConnectResult::ReconnectRoom; }  // also for OK

class ReconnectManager : public SingletonDontDestroy<ReconnectManager>, GameServerLogin {
 public:
  // Raised when a reconnect ends. The open lobby or table goes to the player's location or, if the reconnect failed,
  // opens the login scene.
  Event<ConnectResult> reconnectEnded;
  void SetEnable(bool isEnable);  // also ends a running reconnect and closes its connection
  void StartRestoreConnect();     // does nothing if reconnecting is disabled or running already
  bool IsRestoreComplete() const { return isRestoreComplete_; }  // no reconnect is running; also true after a failure

  // ---- events for the lobby, if it is open
  static inline Event<> lobbyEntryNeeded;  // the player is in no lobby on the server and has to enter one again
  // The player could not create or join a room. The lobby shows the reason.
  static inline Event<const std::string& /*reason*/> roomRequestFailed;

  void AwakeEx() override { SetEnabled(false); }  // disabled until a lobby or a table calls SetEnable()
  void OnActive() override { ListenToServerWhileActive(*this); }
  void OnPause(bool isPaused) override;  // when the app resumes, calls StartRestoreConnect()

  // ---- not used by the app
  enum class NetworkState {
    Connect,  // no reconnect is running, or only the login is repeated
    Restore,  // an attempt is running
    Stop      // the last attempt failed
  };
  NetworkState GetNetWorkState() const;

 private:
  enum class Step { None, Connect, Auth, Login, CheckLogin };  // CheckLogin: a login on the old connection
  Routine Restore();            // makes attempts until one succeeds or there were too many
  Routine RetryRefusedLogin();  // repeats a refused login after a short time
  void StartAttempt();          // connects; RcvConnect() and RcvAuthentication() continue with the next steps
  void ScheduleNextAttempt();   // after a failed attempt
  void LogIn(bool isForceKickOut);
  void RcvConnect(bool isSuccessful) override;
  void RcvAuthentication(bool isSuccessful) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) override;
  void HandleLoginResult(const Common::LoginResult& result, const std::string& requestedChannelId);
  void AskToRetry(const std::string& text, std::function<void()> onRetry);  // the other choice is to sign in again
  // While the popup is open, the busy overlay is hidden and no time limit applies.
  void SuspendOverlayForPopup(PopupBase* popup);
  void ClosePopupAndResumeOverlay();  // closes loginRefusedPopup_, if there is one
  static void SignOutToLoginScene();
  // Repeats the login after a short time. After several refusals, shows that it failed. `reason` is only logged.
  void OnLoginRefused(const std::string& reason);
  void CallResult(ConnectResult result);  // ends the reconnect and raises reconnectEnded
  void CallResultFail();                  // closes the connection and reports the failure of the last step
  // Starts a reconnect if any request timed out. During a reconnect, an error leads to the next attempt. Otherwise, a
  // refused request to create or join a room raises roomRequestFailed.
  void OnError(ErrorCode code, const std::string& failedRequest) override;
  void OnJoinRoomError(ErrorCode code) override;          // the player could not join a room; raises roomRequestFailed
  void OnDisconnect(const std::string& reason) override;  // starts a reconnect, or the next attempt of a running one

  bool isRestoreComplete_ = true;
  bool isAttemptRunning_ = false;  // an attempt to connect, authenticate and log in is running
  Step lastStep_ = Step::None;     // the step that began last; it decides which failure is reported
  // Attempts since the reconnect began or the last loginRefusedPopup_ opened. After too many, the reconnect fails.
  int retryCount_ = 0;
  int refusedLoginCount_ = 0;         // in a row
  BusyIndicator busyOverlay_;         // if the player closes the overlay, the reconnect fails
  Ref<PopupBase> loginRefusedPopup_;  // shows why the last login was refused; the next attempt closes it
  FIELDS(ReconnectManager, Component)
};

}  // namespace plazio
