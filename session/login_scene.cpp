#include "session/login_scene.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "session/identity.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LoginSceneManager)
COMPONENT(LoginSwitchLanguageManager)

namespace {
bool loggedInByHand = false;  // for the event of the next login

const char* NameOf(LoginState state) { return boost::describe::enum_to_string(state, ""); }
std::string DoneWith(LoginState state) { return std::string("DoneWith") + NameOf(state); }
}  // namespace

void LoginSceneManager::AwakeEx() {
  MyInfo::Instance().isInitialized = false;  // whoever signs in now has yet to be told of
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
}

void LoginSceneManager::OnActive() {
  Listen(account_->clicked, &LoginSceneManager::OnBtnLogin);
  Listen(guest_->Get<Button>()->clicked, &LoginSceneManager::OnBtnGuestLogin);
  Listen(facebook_->clicked, &LoginSceneManager::OnBtnFacebook);
  ListenToServer(*this);
  Listen(ClientNetwork::AddHandler(this, &LoginSceneManager::RcvUpdateUserInfo));
  Listen(ClientNetwork::AddHandler(this, &LoginSceneManager::RcvUserInfo));
}

void LoginSceneManager::OnFirstFrame() {
  version_->text = GetVersionString();
  ShowMessage("@Login_Content_Step5");
  InitStateChain();
  const LoginState first = std::exchange(startState_, LoginState::None);
  StartState(first == LoginState::None ? LoginState::LoadConfig : first);
}

void LoginSceneManager::OnDestroyed() {
  if (errorPopup_) errorPopup_->Hide();
}

void LoginSceneManager::InitStateChain() {
  struct Step {
    LoginState state;
    void (LoginSceneManager::*begin)();
  };
  loginProcedure_ = object.Add<SynchronizedFunc>();
  std::vector<std::string> chain;
  for (const auto& [state, begin] :
       {Step{LoginState::LoadConfig, &LoginSceneManager::LoadConfig},
        Step{LoginState::TXInit, &LoginSceneManager::InitSdk}, Step{LoginState::TXLogin, &LoginSceneManager::AutoLogin},
        Step{LoginState::ServerLogin, &LoginSceneManager::ConnectServer},
        Step{LoginState::Complete, &LoginSceneManager::Complete}}) {
    loginProcedure_->BindFunction(NameOf(state), [this, state = state, begin = begin] {
      state_ = state;
      (this->*begin)();
      return 0;
    });
    loginProcedure_->WaitForSignal("WaitFor" + DoneWith(state), DoneWith(state));
    chain.insert(chain.end(), {NameOf(state), "WaitFor" + DoneWith(state)});
  }
  loginProcedure_->SetStateChain(chain);
}

void LoginSceneManager::StartState(LoginState state) { loginProcedure_->JumpToState(NameOf(state)); }
void LoginSceneManager::Done(LoginState state) { loginProcedure_->Done(DoneWith(state)); }

// ---- configuration -------------------------------------------------------------------------------
void LoginSceneManager::LoadConfig() {
  ShowMessage("@Login_Content_Step1");
  ConfigLoader::Instance()->LoadStart([self = Ref(*this)](ConfigLoaderResult result) {
    if (self && self->state_ == LoginState::LoadConfig) self->OnConfigLoad(result);
  });
}

void LoginSceneManager::OnConfigLoad(ConfigLoaderResult result) {
  if (result != ConfigLoaderResult::Success) {
    return ShowErrorPopupTryState(Translate("@PopupError_Connect_LoadConfig"), LoginState::LoadConfig);
  }
  QuenvarConfigData::Instance().LoadData();
  Done(LoginState::LoadConfig);
}

// ---- the platform SDK ----------------------------------------------------------------------------
void LoginSceneManager::InitSdk() {
  ShowMessage("@Login_Content_Step2");
  TavenrixManager::Initialize([self = Ref(*this)](const Tavenrix::LaunchingInfo& info, const TavenrixError& error) {
    if (self && self->state_ == LoginState::TXInit) self->OnTXInitialize(info, error);
  });
}

void LoginSceneManager::OnTXInitialize(const Tavenrix::LaunchingInfo& info, const TavenrixError& error) {
  auto quit = [] { Stage::current->Quit(); };
  if (!error.IsSuccess()) {
    const std::string message = Format(Translate("@PopupError_TXInit_Fail"), error.code);
    if (error.code == TavenrixError::SocketError) return ShowErrorPopupTryState(message, LoginState::TXInit);
    return PopupUtil::Tell(message, quit);
  }
  auto install = [url = info.installUrl, quit] {
    Device::OpenAddress(url);
    quit();
  };
  switch (info.status) {
    case 200:
    case 202: return Done(LoginState::TXInit);
    case 201:
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), info.message, install,
                                  [this] { Done(LoginState::TXInit); });
      return;
    case 300: return PopupUtil::Tell(info.message, install);
    case 301: return PopupUtil::Tell(Translate("@PopupError_Init_Block"), quit);
    case 302: return PopupUtil::Tell(Translate("@PopupError_Init_ServiceQuit"), quit);
    case 303:
    case 304: TavenrixManager::Logout(); return PopupUtil::Tell(info.maintenance, quit);
    default: PopupUtil::Tell("TXInit : status(" + std::to_string(info.status) + ")", quit);
  }
}

void LoginSceneManager::AutoLogin() {
  ShowMessage("@Login_Content_Step3");
  isAutoLogin_ =
      TavenrixManager::LoginByHistory([self = Ref(*this)](const Tavenrix::AuthToken&, const TavenrixError& error) {
        if (self && self->state_ == LoginState::TXLogin) self->OnTXLogin(error);
      });
  loggedInByHand = !isAutoLogin_;
  if (isAutoLogin_) return;
  CloseNexlowSocket(false, "AUTO_LOGIN_FAIL");
  ShowMessage("");
}

void LoginSceneManager::OnBtnLogin() {
  BeginManualLogin();
  TavenrixManager::Login("plazio", [self = Ref(*this)](const Tavenrix::AuthToken&, const TavenrixError& error) {
    if (self) self->OnTXLogin(error);
  });
}
void LoginSceneManager::OnBtnGuestLogin() {
  BeginManualLogin();
  Start(PlazioIdentity::PlazioGuestLogin([self = Ref(*this)](const Tavenrix::AuthToken&, const TavenrixError& error) {
    if (self) self->OnTXLogin(error);
  }));
}
void LoginSceneManager::OnBtnFacebook() {
  BeginManualLogin();
  TavenrixManager::PlazioLoginByFacebook([self = Ref(*this)](const Tavenrix::AuthToken&, const TavenrixError& error) {
    if (self) self->OnTXLogin(error);
  });
}
void LoginSceneManager::BeginManualLogin() { ShowMessage("@Login_Message_Step3"); }

void LoginSceneManager::OnTXLogin(const TavenrixError& error) {
  if (error.IsSuccess()) {
    Done(LoginState::TXLogin);
  } else if (isAutoLogin_ || error.code == TavenrixError::UserCancelled) {
    BackToButtons();
  } else if (error.code == TavenrixError::NotPlayable) {
    PopupUtil::Tell(Format(Translate("@PopupError_ConfigLoad"), error.code), [] { Stage::current->Quit(); });
  } else {
    PopupUtil::Tell(Format(Translate("@PopupError_ConfigLoad"), "TXLogin : " + std::to_string(error.code)),
                    [this] { BackToButtons(); });
  }
}

void LoginSceneManager::BackToButtons() {
  TavenrixManager::Logout([self = Ref(*this)](const TavenrixError&) {
    if (!self) return;
    CloseNexlowSocket(false, "USER_RELOGIN_FAIL");
    self->StartState(LoginState::TXLogin);
  });
}

// ---- into the lobby ------------------------------------------------------------------------------
void LoginSceneManager::Complete() {
  ShowMessage("@Login_Content_Step5");
  // The lobby opens whether the list comes or not.
  TavenrixManager::RequestItemListPurchasable([](const std::vector<Tavenrix::Item>& items, const TavenrixError&) {
    for (auto& item : items) Logger::Info(item.marketItemId + "--" + item.currency + "--" + item.itemName);
    TavenrixManager::RegisterPush(PlayerPrefs::GetInt("Option_Push", 1) == 1);
    if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(true);
    if (beforeLobby) beforeLobby();
    Stage::current->LoadScene(AppBuild::LobbyScene());
  });
  FacebookTrackingManager::LogSuccessLogin(TavenrixManager::LastAuthProvider.Get(),
                                           loggedInByHand ? "ManualLogin" : "AutoLogin", true);
}

// ---- what the player sees ------------------------------------------------------------------------
void LoginSceneManager::ShowMessage(std::string_view key) {
  progress_->SetActive(!key.empty());
  login_->SetActive(key.empty());
  info_->text = Translate(key);
  guest_->SetActive(QuenvarConfigData::Instance().GetClientFlag("guestLoginAOS", true));
}

void LoginSceneManager::ShowErrorPopupTryState(const std::string& message, LoginState state) {
  if (errorPopup_) errorPopup_->Hide();
  Logger::Warning(message);
  errorPopup_ = PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), message, Translate("@Ui_TryAgain"), Translate("@Ui_Quit"),
      [this, state] { StartState(state); }, [] { Stage::current->Quit(); });
}

void LoginSceneManager::ShowErrorPopup(const std::string& message) {
  if (errorPopup_) errorPopup_->Hide();
  errorPopup_ = PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), message, [this] { StartOver(); });
}

void LoginSceneManager::OnReceiveEscape() {
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), Translate("@Popup_ApplicationQuit"), Translate("@Ui_Quit"), Translate("@Ui_Stay"),
      [] { Stage::current->Quit(); }, nullptr);
}

// ---- the other language --------------------------------------------------------------------------
void LoginSwitchLanguageManager::OnActive() {
  Listen(object.Get<Button>()->clicked, &LoginSwitchLanguageManager::Switch);
  const bool isEnglish = LocalizingStringManager::GetLanguageSetting() == Language::English;
  caption_->text = Translate(isEnglish ? "@PopupOption_Vietnamese" : "@PopupOption_English");
}

void LoginSwitchLanguageManager::Switch() {
  const bool isEnglish = LocalizingStringManager::GetLanguageSetting() == Language::English;
  LocalizingStringManager::ChangeLanguage(isEnglish ? Language::Vietnamese : Language::English);
  LocalizingStringManager::Localize();
  caption_->text = Translate(isEnglish ? "@PopupOption_English" : "@PopupOption_Vietnamese");
}

}  // namespace plazio
