// Brings the player back after the line has dropped, a request was never answered, or the app was away: it connects,
// authenticates and logs in again, or only logs in when the line is still there. The first scene holds it. Each lobby
// and each table switches it on; the login scene, which connects by itself, switches it off.
#pragma once
#include "session/game_server_login.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"

namespace plazio {

enum class ConnectResult {
  OK,              // the player is where he was
  Reconnect,       // logged in, but no longer known to be anywhere
  ReconnectLobby,  // the lobby has to be built up again
  ReconnectRoom,   // the game scene has to be entered
  Fail_Timeout,    // it gave up before, while connecting, authenticating, logging in
  Fail_Connect,
  Fail_Auth,
  Fail_Login
};
BOOST_DESCRIBE_ENUM(ConnectResult, OK, Reconnect, ReconnectLobby, ReconnectRoom, Fail_Timeout, Fail_Connect, Fail_Auth,
                    Fail_Login)
inline bool IsReconnected(ConnectResult result) {
  return result <= ConnectResult::ReconnectRoom;
}  // else he signs in anew

class ReconnectManager : public SingletonDontDestroy<ReconnectManager>, GameServerLogin {
 public:
  Event<ConnectResult> onConnectResult;  // lobby and tables listen, and move the player to where he belongs
  void SetEnable(bool isEnable);
  void StartRestoreConnect();  // nothing happens while it is off, or while one runs
  bool IsRestoreComplete() const { return isRestoreComplete_; }
  enum class NetworkState { Connect, Restore, Stop };  // no restore runs; an attempt runs; the last attempt has failed
  NetworkState GetNetWorkState() const;

  // What only the lobby can do, if there is one.
  static inline Event<> lobbyEntryRequested;
  static inline Event<const std::string& /*why*/> roomRefused;  // he gets no seat, and reads so if he still wants one

  void AwakeEx() override { SetEnabled(false); }
  void OnActive() override { ListenToServer(*this); }
  void OnPause(bool paused) override;

 private:
  enum class Step { None, Connect, Auth, Login, CheckLogin };  // CheckLogin: on a line that was still there
  Routine Restore();
  Routine LoginAgain();
  void Attempt();
  void AttemptAgain();
  void LogIn(bool isForceKickOut);
  void RcvConnect(bool result) override;
  void RcvAuthentication(bool result) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* login) override;
  void HandleLoginResult(const Common::LoginResult& result, const std::string& channelId);
  void AskToRetry(const std::string& text, std::function<void()> onRetry);  // or he signs in anew
  void WaitForPlayer(PopupBase* question);                                  // he may read as long as he likes
  void CloseLoginPopup();
  static void SignOutToLogin();
  void OnLoginRefused(const std::string& why);
  void CallResult(ConnectResult result);
  void CallResultFail();
  void OnError(ErrorCode code, const std::string& command) override;
  void OnRoomError(ErrorCode code) override;
  void OnDisconnect(const std::string& reason) override;

  bool isRestoreComplete_ = true;  // also once it has failed
  bool isTrying_ = false;          // an attempt runs: to connect, authenticate and log in
  Step lastStep_ = Step::None;     // whose answer is awaited, or has not come: a failure is named after it
  int retryCount_ = 0;             // connections that this restore has begun since it asked him last
  int refusedLogins_ = 0;          // logins that were refused since he was last back
  BusyIndicator restoring_;
  Ref<PopupBase> loginPopup_;  // about the last login: the next one asks again
  FIELDS(ReconnectManager, Component)
};

}  // namespace plazio
