#include "session/login_scene.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/options.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "session/account_popups.h"
#include "session/identity.h"
#include "session/network.h"
#include "session/popup_set_user_info.h"
#include "session/sign_out.h"
#include "session/tracking.h"
#include "toolkit/device_info.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LoginSceneManager)
COMPONENT(LoginSwitchLanguageManager)

namespace {
// Whether the player chose how to sign in. Kept when the login scene opens again, and reported after the login.
PerRun<bool> wasManualLogin;

// The signal that ends each waiting state.
const std::map<LoginState, const char*> waitSignals{{LoginState::WaitForLoadConfig, "LoadConfigSuccess"},
                                                    {LoginState::WaitForTXInit, "TavenrixPlayable"},
                                                    {LoginState::WaitForTXLogin, "TavenrixLoginSuccess"},
                                                    {LoginState::WaitForServerLogin, "GameServerLoginSuccess"}};
}  // namespace

void LoginSceneManager::AwakeEx() {
  Logger::Info("device " + GetDeviceUniqueGUID());  // the id by which the server identifies this run of the app
  MyInfo::Instance().isInitialized = false;         // until the user record of the next login arrives
  DisableReconnect();
  isShowDisconnectPopup = false;  // no popup when an earlier connection closes
}

void LoginSceneManager::OnActive() {
  ListenUntilInactive(account_->clicked, &LoginSceneManager::OnBtnLogin);
  ListenUntilInactive(guest_->clicked, &LoginSceneManager::OnBtnGuestLogin);
  ListenUntilInactive(facebook_->clicked, &LoginSceneManager::OnBtnFacebook);
  ListenUntilInactive(TavenrixManager::interactiveLoginFailed, &LoginSceneManager::ReloadStateScene);
  ListenToServerWhileActive(*this);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LoginSceneManager::RcvUpdateUserInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LoginSceneManager::RcvUserInfo));
  // The progress display is hidden while a popup waits for the player.
  ListenUntilInactive(
      PopupManager::Instance()->onAdjustDimPanel.Add([this](bool isShown) { progress_->alpha = isShown ? 0 : 1; }));
}

void LoginSceneManager::OnFirstFrame() {
  version_->text = GetVersionString();
  ShowMessage("@Login_Content_Step5");  // "Starting…"
  InitStateChain();
  const LoginState firstState = std::exchange(*startState_, LoginState::None);
  const bool isSet = firstState != LoginState::None && firstState != LoginState::Max;
  StartState(isSet ? firstState : LoginState::LoadConfig);
}

void LoginSceneManager::OnDestroyed() {
  if (errorPopup_) errorPopup_->Hide();
}

void LoginSceneManager::InitStateChain() {
  loginProcedure_ = object.Add<SynchronizedFunc>();
  const auto addStep = [this](LoginState state, void (LoginSceneManager::*method)()) {
    loginProcedure_->BindFunction(ToString(state), [this, state, method] {
      state_ = state;
      (this->*method)();
      return 0;  // no error
    });
  };
  addStep(LoginState::LoadConfig, &LoginSceneManager::LoadConfig);
  addStep(LoginState::TXInit, &LoginSceneManager::InitTavenrix);
  addStep(LoginState::TXLogin, &LoginSceneManager::AutoLogin);
  addStep(LoginState::ServerLogin, &LoginSceneManager::ConnectServer);
  addStep(LoginState::Complete, &LoginSceneManager::Complete);
  for (const auto& [waitingState, signal] : waitSignals) {
    loginProcedure_->WaitForSignal(ToString(waitingState), signal);
  }
  std::vector<std::string> chain;
  for (int state = int(LoginState::LoadConfig); state < int(LoginState::Max); ++state) {
    chain.push_back(ToString(LoginState(state)));
  }
  loginProcedure_->SetStateChain(chain);
}

void LoginSceneManager::StartState(LoginState state) {
  if (!isReturningToTable_) return loginProcedure_->JumpToState(ToString(state));
  // A table is still loading and would replace this scene. Opening a scene cancels the loading.
  StateReserve(state);
  OpenLoginScene();
}

void LoginSceneManager::FinishWaiting(LoginState waitingState) {
  loginProcedure_->EndWaitForSignal(waitSignals.at(waitingState));
}

// ---- configuration -------------------------------------------------------------------------------
void LoginSceneManager::LoadConfig() {
  Logger::Log("Login Step : LoadConfig");
  ShowMessage("@Login_Content_Step1");
  ConfigLoader::Instance()->LoadStart(WhileAlive([this](ConfigLoaderResult result) {
    if (state_ == LoginState::LoadConfig) OnConfigLoad(result);
  }));
}

void LoginSceneManager::OnConfigLoad(ConfigLoaderResult result) {
  QuenvarConfigData& config = QuenvarConfigData::Instance();
  if (result == ConfigLoaderResult::Success) config.LoadData();
  if (result != ConfigLoaderResult::Success || !config.IsComplete()) {
    return ShowErrorPopupTryState(Translate("@PopupError_Connect_LoadConfig"), LoginState::LoadConfig);
  }
  loadRewardVideo();
  FinishWaiting(LoginState::WaitForLoadConfig);
}

// ---- platform SDK --------------------------------------------------------------------------------
void LoginSceneManager::InitTavenrix() {
  Logger::Log("Login Step : TavenrixInitialize");
  ShowMessage("@Login_Content_Step2");
  TavenrixManager::Initialize(WhileAlive([this](const Tavenrix::LaunchingInfo& info, const TavenrixError& error) {
    if (state_ == LoginState::TXInit) OnTXInitialize(info, error);
  }));
}

void LoginSceneManager::OnTXInitialize(const Tavenrix::LaunchingInfo& info, const TavenrixError& error) {
  using Status = TavenrixLaunchingStatus;
  auto quit = [] { Stage::current->Quit(); };
  if (!error.IsSuccess()) {
    Logger::Error(Format("TX Init error = {0}", error.code));
    const std::string message = Format(Translate("@PopupError_TXInit_Fail"), error.code);
    if (error.code == TavenrixErrorCode::SOCKET_ERROR) return ShowErrorPopupTryState(message, LoginState::TXInit);
    return PopupUtil::ShowAlert(message, quit);
  }
  auto install = [url = info.installUrl, quit] {
    Device::OpenUrl(url);
    quit();
  };
  switch (info.status) {
    case Status::IN_SERVICE:
    case Status::IN_SERVICE_FOR_TESTERS: return FinishWaiting(LoginState::WaitForTXInit);
    case Status::UPDATE_RECOMMENDED:
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), info.message, install,
                                  WhileAlive([this] { FinishWaiting(LoginState::WaitForTXInit); }));
      return;
    case Status::UPDATE_REQUIRED: return PopupUtil::ShowAlert(info.message, install);
    case Status::BLOCKED_USER: return PopupUtil::ShowAlert(Translate("@PopupError_Init_Block"), quit);
    case Status::TERMINATED_SERVICE: return PopupUtil::ShowAlert(Translate("@PopupError_Init_ServiceQuit"), quit);
    case Status::INSPECTING_SERVICE:
    case Status::INSPECTING_ALL_SERVICES:
      TavenrixManager::Logout();
      Logger::Error("CLOSE_SOCKET: INSPECTING_SERVICE");
      return PopupUtil::ShowAlert(info.maintenance, quit);
    default:
      Logger::Error(Format("TX Init status error : code = {0} / message = {1}", info.status, info.message));
      PopupUtil::ShowAlert(Format(Translate("@PopupError_TXInit_Fail"), info.status), quit);
  }
}

void LoginSceneManager::AutoLogin() {
  Logger::Log("Login Step : TavenrixAutoLogin");
  ShowMessage("@Login_Content_Step3");
  isAutoLogin_ = true;  // set before the login starts, because the callback may be called immediately
  wasManualLogin = false;
  const bool hasStarted =
      TavenrixManager::LoginByHistory(WhileAlive([this](const Tavenrix::AuthToken&, const TavenrixError& error) {
        if (state_ == LoginState::TXLogin) OnTXLogin(error);
      }));
  if (hasStarted) return;
  isAutoLogin_ = false;
  wasManualLogin = true;
  Logger::Log("TavenrixAutoLogin Fail try manual login");
  CloseNexlowSocket(/*isShowPopup=*/false, "AUTO_LOGIN_FAIL");
  // The popup for the name of a new account may still be open, but this account is signed out now.
  if (auto* namePopup = PopupUtil::FindPopup<PopupSetUserInfo>()) namePopup->Hide();
  ShowMessage("");  // shows the sign-in buttons
}

void LoginSceneManager::OnBtnLogin() { TavenrixManager::Login("plazio", BeginManualLogin()); }
void LoginSceneManager::OnBtnGuestLogin() { Start(IdentityService::PlazioGuestLogin(BeginManualLogin())); }
void LoginSceneManager::OnBtnFacebook() { TavenrixManager::PlazioLoginByFacebook(BeginManualLogin()); }

Tavenrix::LoginDone LoginSceneManager::BeginManualLogin() {
  ShowMessage("@Login_Message_Step3");
  return WhileAlive([this](const Tavenrix::AuthToken&, const TavenrixError& error) { OnTXLogin(error); });
}

void LoginSceneManager::OnTXLogin(const TavenrixError& error) {
  if (error.IsSuccess()) {
    const std::string& id = TavenrixManager::GetTavenrixUserID();
    Logger::Log("Login succeeded. Tavenrix userId is " + id);
    TavenrixManager::LastTavenrixId.Set(id);  // TavenrixManager stores the id only if the token names a provider
    MyInfo::Instance().isGuestLogin = TavenrixManager::LastLoginType.Get() == "guest";
    FinishWaiting(LoginState::WaitForTXLogin);
  } else if (isAutoLogin_ && error.code == TavenrixErrorCode::SOCKET_ERROR) {
    ShowErrorPopupTryState(Format(Translate("@PopupError_TXInit_Fail"), error.code), LoginState::TXLogin);
  } else if (isAutoLogin_) {
    StartStateTavenrixManualLogin();
  } else if (error.code == TavenrixErrorCode::AUTH_USER_CANCELED) {
    ShowMessage("");  // shows the sign-in buttons again
  } else if (error.code == TavenrixErrorCode::AUTH_NOT_PLAYABLE) {
    PopupUtil::ShowAlert(Format(Translate("@PopupError_ConfigLoad"), error.code), [] { Stage::current->Quit(); });
  } else {
    PopupUtil::ShowAlert(Format(Translate("@PopupError_ConfigLoad"), error.code),
                         WhileAlive([this] { StartStateTavenrixManualLogin(); }));
  }
}

void LoginSceneManager::SignOutAndStartState(const char* reason, LoginState next) {
  SignOut(reason, [this, next] { StartState(next); });
}

void LoginSceneManager::OnClickPopupTermOfServices() {
  if (auto* terms = PopupUtil::ShowPopup<PopupTermOfServices>()) terms->Setting(/*isReadOnly=*/true);
}

// ---- opening the lobby ---------------------------------------------------------------------------
void LoginSceneManager::Complete() {
  constexpr Seconds storeTimeout = 6s;  // after this time, the lobby opens even without the store's reply
  ShowMessage("@Login_Content_Step5");
  CallLater(storeTimeout, &LoginSceneManager::OpenLobby);
  TavenrixManager::RequestItemListPurchasable(
      [self = Ref(*this)](const std::vector<Tavenrix::PurchasableItem>& items, const TavenrixError& error) {
        if (!error.IsSuccess()) Logger::Error(Format("RequestRetryTransaction failed. error is {0}", error.code));
        for (auto& item : items) {
          Logger::Info(
              Format("{0}--{1}--{2}--{3}", item.marketItemId, item.currency, item.itemName, PlainNumber(item.price)));
        }
        if (self) self->OpenLobby();
      });
  FacebookTrackingManager::LogSuccessLogin(TavenrixManager::LastAuthProvider.Get(),
                                           wasManualLogin ? "ManualLogin" : "AutoLogin", /*isSuccess=*/true);
}

void LoginSceneManager::OpenLobby() {
  CancelCalls(&LoginSceneManager::OpenLobby);
  const bool isPushOn = pushOption.IsOn();  // the same option for messages, advertising, and advertising at night
  TavenrixManager::RegisterPush(isPushOn, isPushOn, isPushOn);
  setInitialLobbyState(/*logsAsLoginReply=*/false);
  Stage::current->LoadScene(AppBuild::LobbyScene());
}

// ---- display -------------------------------------------------------------------------------------
void LoginSceneManager::ShowMessage(std::string_view textKey) {
  progress_->object.SetActive(!textKey.empty());
  loginButtons_->SetActive(textKey.empty());
  info_->text = Translate(textKey);
  const bool allowsGuests = QuenvarConfigData::Instance().GetClientFlag("guestLoginAOS", /*defaultValue=*/true);
  guest_->object.SetActive(allowsGuests);
  constexpr float buttonDistance = 96;  // design pixels between neighbours
  // The guest button is between the other two. Without it, they become neighbours.
  const float centreY = guest_->object.position.y, offset = allowsGuests ? buttonDistance : buttonDistance / 2;
  account_->object.position.y = centreY + offset;
  facebook_->object.position.y = centreY - offset;
}

void LoginSceneManager::ShowErrorPopupTryState(const std::string& message, LoginState state) {
  if (errorPopup_) errorPopup_->Hide();
  Logger::Log(Format("ShowErrorPopupTryState-->error:{0}----state:{1}", message, ToString(state)));
  Logger::Error(message);
  errorPopup_ =
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), message, Translate("@Ui_TryAgain"), Translate("@Ui_Quit"),
                                  WhileAlive([this, state] { StartState(state); }), [] { Stage::current->Quit(); });
}

void LoginSceneManager::ShowErrorPopup(const std::string& message) {
  if (errorPopup_) errorPopup_->Hide();
  errorPopup_ =
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), message, WhileAlive([this] { StartStateLoadConfig(); }));
}

void LoginSceneManager::OnReceiveEscape() { PopupUtil::AskToQuit(); }

// ---- language button -----------------------------------------------------------------------------
void LoginSwitchLanguageManager::OnActive() {
  ListenUntilInactive(object.Get<Button>()->clicked, &LoginSwitchLanguageManager::SwitchAppLanguage);
  const bool isEnglish = LocalizingStringManager::IsEnglish();
  caption_->text = Translate(isEnglish ? "@PopupOption_Vietnamese" : "@PopupOption_English");
}

void LoginSwitchLanguageManager::SwitchAppLanguage() {
  const bool wasEnglish = LocalizingStringManager::IsEnglish();
  LocalizingStringManager::ChangeSettingLanguage(wasEnglish ? Language::Vietnamese : Language::English);
  caption_->text = Translate(wasEnglish ? "@PopupOption_English" : "@PopupOption_Vietnamese");
}

}  // namespace plazio
