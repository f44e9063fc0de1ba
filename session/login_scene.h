// Signs the player in, step by step: configuration, platform SDK, platform login, game server. After each step the
// chain waits for its result. If a step fails, a popup tells the player and offers to try again.
#pragma once
#include "core/popup_message.h"
#include "platform/tavenrix.h"
#include "protocol/PlazioGameProto.pb.h"
#include "session/game_server_login.h"
#include "session/synchronized_func.h"
#include "toolkit/config_loader.h"
#include "toolkit/escape_signal.h"

namespace plazio {

enum class LoginState {
  None,
  LoadConfig,
  WaitForLoadConfig,
  TXInit,
  WaitForTXInit,
  TXLogin,
  WaitForTXLogin,
  ServerLogin,
  WaitForServerLogin,
  Complete,
  Max
};
BOOST_DESCRIBE_ENUM(LoginState, None, LoadConfig, WaitForLoadConfig, TXInit, WaitForTXInit, TXLogin, WaitForTXLogin,
                    ServerLogin, WaitForServerLogin, Complete, Max)

class LoginSceneManager : public Singleton<LoginSceneManager>, public IEscapeSignalReceiver, protected GameServerLogin {
 public:
  static void StateReserve(LoginState state) { startState_ = state; }  // the next login scene begins with this state
  // Id of the player who cancelled waiting for a table. Each login gives up the kept seat until the player is in a
  // channel again.
  static inline PerRun<std::string> seatLeaverId;
  static bool MustGiveUpSeat();
  // Sets the state in which the lobby opens. isAnswer: the server has just replied to the login; only the log's text
  // depends on it.
  static inline Hook<void(bool isAnswer)> setLobbyState;
  static inline Hook<void()> loadRewardVideo;  // loads the first video that players watch for gold
  void StartState(LoginState state);

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnDestroyed() override;
  void OnReceiveEscape() override;

 protected:  // the all-in-one app overrides these
  virtual void HandleLoginResult(const Common::LoginResult& result);
  virtual void LoginError(const std::string& text);
  void StartStateLoadConfig(const char* reason = "STATE_LOADCONFIG") {
    SignOutAndRestart(reason, LoginState::LoadConfig);
  }

 private:
  // ---- steps
  void InitStateChain();
  // Ends this waiting state: the chain continues in the next frame. Has no effect if the chain is in another state.
  void FinishWaiting(LoginState waiting);
  void LoadConfig();
  void InitSdk();
  void AutoLogin();
  void ConnectServer();
  void Complete();
  void EnterLobby();
  void OnConfigLoad(ConfigLoaderResult result);
  void OnTXInitialize(const Tavenrix::LaunchingInfo& info, const TavenrixError& error);
  void OnTXLogin(const TavenrixError& error);

  // ---- the player's choice
  void OnBtnLogin();
  void OnBtnGuestLogin();
  void OnBtnFacebook();
  Tavenrix::LoginDone BeginManualLogin();  // shows the progress, and returns the callback for the login's end
  void SignOutAndRestart(const char* reason, LoginState next);
  void StartStateTavenrixManualLogin(const char* reason = "USER_RELOGIN_FAIL") {
    SignOutAndRestart(reason, LoginState::TXLogin);
  }
  void ReloadStateScene() { ShowMessage(""); }  // shows the login buttons again
  void OnClickPopupTermOfServices();

  // ---- game server
  void RcvConnect(bool result) override;
  void RcvAuthentication(bool result) override;
  void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* login) override;
  void AskToLoadPhotos(std::function<void()> next);
  void AskForName();
  void RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply);
  void ShowWelcomePopup();
  void ReturnToTable();
  void RcvUserInfo(const Common::UserInfoReply& reply);
  void OnError(ErrorCode code, const std::string& command) override;
  void OnDisconnect(const std::string& reason) override;
  void FailConnect(const std::string& what, LoginState retry);

  // ---- display
  void ShowMessage(std::string_view key);  // replaces the login buttons by a text; empty: shows the buttons
  void ShowErrorPopupTryState(const std::string& message, LoginState state);
  void ShowErrorPopup(const std::string& message);

  static inline PerRun<LoginState> startState_;
  Ref<SynchronizedFunc> loginProcedure_;
  LoginState state_ = LoginState::None;
  bool isAutoLogin_ = false;
  bool isReturningToTable_ = false;  // the server has kept the player's seat, and its table is opening
  int retryConnect_ = 0;
  Ref<PopupBase> errorPopup_, welcomePopup_;
  Ref<Object> loginButtons_;
  Ref<Panel> progress_;
  Ref<Button> account_, guest_, facebook_;
  Ref<Label> info_, version_;
  FIELDS(LoginSceneManager, Component, OnClickPopupTermOfServices, loginButtons_, progress_, account_, guest_,
         facebook_, info_, version_)
};

class LoginSwitchLanguageManager : public Component {  // the button that switches between Vietnamese and English
 public:
  void OnActive() override;

 private:
  void SwitchLanguage();
  Ref<Label> caption_;
  FIELDS(LoginSwitchLanguageManager, Component, caption_)
};

}  // namespace plazio
