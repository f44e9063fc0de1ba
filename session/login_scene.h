// The login scene. It signs the player in with a chain of steps: configuration, platform SDK, platform login, game
// server. After each step, the chain waits for the result. If a step fails, a popup offers to try again.
#pragma once
#include "core/popup_message.h"
#include "platform/tavenrix.h"
#include "protocol/PlazioGameProto.pb.h"
#include "session/game_server_login.h"
#include "session/synchronized_func.h"
#include "toolkit/config_loader.h"
#include "toolkit/escape_signal.h"

namespace plazio {

enum class LoginState {  // TX: the platform SDK, Tavenrix
  None,
  LoadConfig,
  WaitForLoadConfig,
  TXInit,
  WaitForTXInit,
  TXLogin,  // repeats the last login, or shows the sign-in buttons if there is none
  WaitForTXLogin,
  ServerLogin,  // connects to the game server and logs in
  WaitForServerLogin,
  Complete,  // opens the lobby
  Max        // not a state
};
BOOST_DESCRIBE_ENUM(LoginState, None, LoadConfig, WaitForLoadConfig, TXInit, WaitForTXInit, TXLogin, WaitForTXLogin,
                    ServerLogin, WaitForServerLogin, Complete, Max)

class LoginSceneManager : public Singleton<LoginSceneManager>, public IEscapeSignalReceiver, protected GameServerLogin {
 public:
  static void StateReserve(LoginState state) { startState_ = state; }  // the next login scene begins with this state
  // Id of the player who cancelled waiting for a table. The server may have given them a seat anyway. Until they enter
  // a channel, each login gives up that seat.
  static inline PerRun<std::string> giveUpSeatPlayerId;
  static bool MustGiveUpSeat();  // returns true if giveUpSeatPlayerId is the signed-in player
  // Sets the eLobbyState in which the lobby opens. `logsAsLoginReply` only changes the log's text.
  static inline Hook<void(bool logsAsLoginReply)> setInitialLobbyState;
  static inline Hook<void()> loadRewardVideo;  // loads the first video that earns gold
  // Continues with this step. If a table is already loading, opens the login scene again first.
  void StartState(LoginState state);

  void AwakeEx() override;  // also disables the reconnect, because this scene connects by itself
  void OnActive() override;
  void OnFirstFrame() override;
  void OnDestroyed() override;
  void OnReceiveEscape() override;  // asks whether to quit the app

 protected:  // for the login scene of the all-in-one app
  // Continues to the lobby, the kept seat or the name popup, or shows why the server refused the login.
  virtual void HandleLoginResult(const Common::LoginResult& result);
  // Closes the connection and shows an error popup. Signs the player out and starts again when the popup closes.
  virtual void AbortLogin(const std::string& reasonForLog);
  // Signs the player out and starts again with the first step. `reason` is only logged.
  void StartStateLoadConfig(const char* reason = "STATE_LOADCONFIG") {
    SignOutAndStartState(reason, LoginState::LoadConfig);
  }

 private:
  // ---- steps
  void InitStateChain();
  // Call this when the result that `waitingState` waits for arrives, even if the chain is still in the step before that
  // state. The chain continues in the next frame. In other states, the call has no effect.
  void FinishWaiting(LoginState waitingState);

  void LoadConfig();
  void InitTavenrix();
  void AutoLogin();
  void ConnectServer();
  void Complete();                               // requests the store's items, only to log them, and opens the lobby
  void OpenLobby();                              // also sends the player's choice about push messages to the platform
  void OnConfigLoad(ConfigLoaderResult result);  // continues or offers to try again
  // Continues, or shows that the app needs an update or cannot be used now.
  void OnTXInitialize(const Tavenrix::LaunchingInfo& info, const TavenrixError& error);
  void OnTXLogin(const TavenrixError& error);  // continues or offers to sign in again

  // ---- the player's choice
  void OnBtnLogin();  // signs in with a Plazio account
  void OnBtnGuestLogin();
  void OnBtnFacebook();
  // Shows the progress of a sign-in that the player chose and returns the callback for its end.
  Tavenrix::LoginDone BeginManualLogin();
  // Signs the player out and starts again with this step. `reason` is only logged.
  void SignOutAndStartState(const char* reason, LoginState next);
  // Signs the player out and shows the sign-in buttons.
  void StartStateTavenrixManualLogin(const char* reason = "USER_RELOGIN_FAIL") {
    SignOutAndStartState(reason, LoginState::TXLogin);
  }
  void ReloadStateScene() { ShowMessage(""); }  // reloads nothing, only shows the sign-in buttons again
  void OnClickPopupTermOfServices();            // shows the terms only for reading

  // ---- game server
  void RcvConnect(bool isSuccessful) override;
  // Logs in, or shows that the login was refused. Also gives the web API the token of this player.
  void RcvAuthentication(bool isSuccessful) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) override;
  // On mobile data, asks whether photos may be loaded, unless the player already said no. Always calls `next`.
  void AskToLoadPhotos(std::function<void()> next);
  void AskForName();  // opens the popup in which a new player chooses a name
  // The reply to the name that a new player chose. If the server accepts it, the welcome popup opens.
  void RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply);
  void ShowWelcomePopup();  // the login continues when the player closes the popup
  // Requests the player's data. RcvUserInfo() then opens the table at which the server kept the player's seat.
  void ReturnToTable();
  void RcvUserInfo(const Common::UserInfoReply& reply);                     // has no effect without ReturnToTable()
  void OnError(ErrorCode code, const std::string& failedRequest) override;  // offers to start the login again
  // Offers to start the login again. Does nothing if isShowDisconnectPopup (session/network.h) is false.
  void OnDisconnect(const std::string& reason) override;
  // Shows that the game server cannot be reached and offers to try again with `retryState`. `error` is only logged.
  void FailConnect(const std::string& error, LoginState retryState);

  // ---- display
  // Shows a message in place of the sign-in buttons. An empty key shows the buttons again.
  void ShowMessage(std::string_view textKey);
  void ShowErrorPopupTryState(const std::string& message, LoginState state);  // offers to begin again with this state
  void ShowErrorPopup(const std::string& message);  // signs the player out and starts again when the popup closes

  static inline PerRun<LoginState> startState_;  // the next login scene's first step; None means LoadConfig
  Ref<SynchronizedFunc> loginProcedure_;         // runs the steps
  LoginState state_ = LoginState::None;          // the step that began last; never a WaitFor… state
  bool isAutoLogin_ = false;  // the stored login is repeated; the player did not choose how to sign in
  bool isReturningToTable_ = false;
  int retryConnect_ = 0;  // how many times the login was repeated, not the connection
  Ref<PopupBase> errorPopup_, welcomePopup_;
  Ref<Object> loginButtons_;
  Ref<Panel> progress_;  // shown while the sign-in buttons are hidden
  Ref<Button> account_, guest_, facebook_;
  Ref<Label> info_;  // what the login is doing
  Ref<Label> version_;
  FIELDS(LoginSceneManager, Component, OnClickPopupTermOfServices, loginButtons_, progress_, account_, guest_,
         facebook_, info_, version_)
};

class LoginSwitchLanguageManager : public Component {  // the button that switches between Vietnamese and English
 public:
  void OnActive() override;

 private:
  void SwitchAppLanguage();
  Ref<Label> caption_;  // names the other language, to which the button switches
  FIELDS(LoginSwitchLanguageManager, Component, caption_)
};

}  // namespace plazio
