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
  TXLogin,  // repeats the last login, or shows the login buttons if there is none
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
  // Id of the player who has cancelled waiting for a table. The server may have given them a seat nevertheless. So each
  // login gives up the kept seat, until the player has entered a channel.
  static inline PerRun<std::string> giveUpSeatPlayerId;
  static bool MustGiveUpSeat();  // returns true if giveUpSeatPlayerId is the signed-in player
  // Sets the state in which the lobby opens. The parameter only changes the log's text.
  static inline Hook<void(bool logsAsLoginReply)> setLobbyStateAfterLogin;
  static inline Hook<void()> loadRewardVideo;  // loads the first video that earns gold
  // Continues with this step. If a table is already loading, opens the login scene again first.
  void StartState(LoginState state);

  void AwakeEx() override;          // also disables the reconnect, because this scene connects by itself
  void OnActive() override;         // subscribes to the buttons and to the server's messages
  void OnFirstFrame() override;     // starts the first step
  void OnDestroyed() override;      // closes the popup about an error
  void OnReceiveEscape() override;  // asks whether to quit the app

 protected:  // the app for all games overrides these
  // Continues to the lobby, the kept seat or the choice of a name, or shows why the server has refused the login.
  virtual void HandleLoginResult(const Common::LoginResult& result);
  // Closes the connection and offers to start the login again.
  virtual void AbortLogin(const std::string& reasonForLog);
  // Signs the player out and starts again with the first step. reason: for the log.
  void StartStateLoadConfig(const char* reason = "STATE_LOADCONFIG") {
    SignOutAndRestart(reason, LoginState::LoadConfig);
  }

 private:
  // ---- steps
  void InitStateChain();
  // Ends a waiting state. The chain continues in the next frame. Has no effect if the chain is in another state.
  void FinishWaiting(LoginState waitingState);

  void LoadConfig();
  void InitSdk();
  void AutoLogin();
  void ConnectServer();
  void Complete();  // requests the store's items, then calls RegisterPushAndOpenLobby()
  void RegisterPushAndOpenLobby();
  void OnConfigLoad(ConfigLoaderResult result);  // continues, or offers to try again
  // Continues, or shows that the app needs an update or cannot be used now.
  void OnTXInitialize(const Tavenrix::LaunchingInfo& info, const TavenrixError& error);
  void OnTXLogin(const TavenrixError& error);  // continues, or offers to log in again

  // ---- the player's choice
  void OnBtnLogin();  // with a Plazio account
  void OnBtnGuestLogin();
  void OnBtnFacebook();
  // Shows the progress of a login that the player has chosen, and returns the callback for its end.
  Tavenrix::LoginDone BeginManualLogin();
  void SignOutAndRestart(const char* reason, LoginState next);
  // Signs the player out and shows the login buttons. reason: for the log.
  void StartStateTavenrixManualLogin(const char* reason = "USER_RELOGIN_FAIL") {
    SignOutAndRestart(reason, LoginState::TXLogin);
  }
  void ReloadStateScene() { ShowMessage(""); }  // reloads nothing, only shows the login buttons again
  void OnClickPopupTermOfServices();            // shows the terms only for reading

  // ---- game server
  void RcvConnect(bool isSuccessful) override;
  // Logs in, or shows that the login was refused. Also gives the web API the token of this player.
  void RcvAuthentication(bool isSuccessful) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) override;
  void AskToLoadPhotosOnMobileData(std::function<void()> next);  // calls `next` in any case
  void AskForName();                                             // for a new account
  // The reply to the name that a new player has chosen. If the server accepts it, the welcome popup opens.
  void RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply);
  void ShowWelcomePopup();  // the login continues when the player closes it
  // Requests the player's data. RcvUserInfo() then opens the table at which the server has kept the player's seat.
  void ReturnToTable();
  void RcvUserInfo(const Common::UserInfoReply& reply);                     // has no effect without ReturnToTable()
  void OnError(ErrorCode code, const std::string& failedRequest) override;  // offers to start the login again
  // Offers to start the login again. Does nothing if isShowDisconnectPopup is false.
  void OnDisconnect(const std::string& reason) override;
  // Shows that the game server cannot be reached, and offers to try again with retryState. error: for the log.
  void FailConnect(const std::string& error, LoginState retryState);

  // ---- display
  void ShowMessage(std::string_view textKey);  // shows a text in the place of the login buttons; empty: the buttons
  void ShowErrorPopupTryState(const std::string& message, LoginState state);  // offers to begin again with this state
  void ShowErrorPopup(const std::string& message);  // when it closes, signs out and starts again

  static inline PerRun<LoginState> startState_;  // the next login scene begins with it; None: with LoadConfig
  Ref<SynchronizedFunc> loginProcedure_;         // runs the steps
  LoginState state_ = LoginState::None;          // the step that began last; never a WaitFor… state
  bool isAutoLogin_ = false;         // the stored login is repeated; false: the player chooses how to log in
  bool isReturningToTable_ = false;  // see ReturnToTable()
  int retryConnect_ = 0;             // how often the game server's login was repeated
  Ref<PopupBase> errorPopup_, welcomePopup_;
  Ref<Object> loginButtons_;
  Ref<Panel> progress_;                     // shown while the login buttons are hidden
  Ref<Button> account_, guest_, facebook_;  // the login buttons; account_: with a Plazio account
  Ref<Label> info_, version_;               // info_: what the login is doing; version_: the app's version
  FIELDS(LoginSceneManager, Component, OnClickPopupTermOfServices, loginButtons_, progress_, account_, guest_,
         facebook_, info_, version_)
};

class LoginSwitchLanguageManager : public Component {  // the button that switches between Vietnamese and English
 public:
  void OnActive() override;

 private:
  void SwitchLanguage();
  Ref<Label> caption_;  // names the other language, to which the button switches
  FIELDS(LoginSwitchLanguageManager, Component, caption_)
};

}  // namespace plazio
