// Signs the player in, step by step: configuration, platform SDK, sign-in, game server. Behind each step the chain
// waits until it is done; what fails is told to the player, with a way to try again.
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
  static void StateReserve(LoginState state) { startState_ = state; }  // the next login scene begins there
  // His id: he waits for it no longer, and leaves it with each login until he is in a channel again.
  static inline PerRun<std::string> seatLeaverId;
  static bool LeavesSeat();
  // Filled by the lobby: where it shall begin. isAnswer: the server has just answered the login.
  static inline Hook<void(bool isAnswer)> setLobbyState;
  static inline Hook<void()> loadRewardVideo;  // filled by the shop: the first one that earns gold
  void StartState(LoginState state);

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnDestroyed() override;
  void OnReceiveEscape() override;

 protected:  // where the app for all games goes on in its own way
  virtual void HandleLoginResult(const Common::LoginResult& result);
  virtual void LoginError(const std::string& text);
  void StartStateLoadConfig(const char* reason = "STATE_LOADCONFIG") {
    SignOutAndRestart(reason, LoginState::LoadConfig);
  }

 private:
  // ---- the steps
  void InitStateChain();
  // What the chain waits for in this state is there: it goes on in the next frame, unless it is elsewhere by now.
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
  Tavenrix::LoginDone BeginManualLogin();                       // what to do when it is over
  void SignOutAndRestart(const char* reason, LoginState next);  // signed out, from there
  void StartStateTavenrixManualLogin(const char* reason = "USER_RELOGIN_FAIL") {
    SignOutAndRestart(reason, LoginState::TXLogin);
  }
  void ReloadStateScene() { ShowMessage(""); }  // with the buttons
  void OnClickPopupTermOfServices();

  // ---- the game server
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

  // ---- what the player sees
  void ShowMessage(std::string_view key);  // instead of the buttons; empty: the buttons
  void ShowErrorPopupTryState(const std::string& message, LoginState state);
  void ShowErrorPopup(const std::string& message);

  static inline PerRun<LoginState> startState_;
  Ref<SynchronizedFunc> loginProcedure_;
  LoginState state_ = LoginState::None;
  bool isAutoLogin_ = false;
  bool isReturningToTable_ = false;  // his seat was kept: its table opens as soon as it can
  int retryConnect_ = 0;
  Ref<PopupBase> errorPopup_, welcomePopup_;
  Ref<Object> login_;
  Ref<Panel> progress_;
  Ref<Button> account_, guest_, facebook_;
  Ref<Label> info_, version_;
  FIELDS(LoginSceneManager, Component, OnClickPopupTermOfServices, login_, progress_, account_, guest_, facebook_,
         info_, version_)
};

class LoginSwitchLanguageManager : public Component {  // a button: to the other language
 public:
  void OnActive() override;

 private:
  void Switch();
  Ref<Label> caption_;
  FIELDS(LoginSwitchLanguageManager, Component, caption_)
};

}  // namespace plazio
