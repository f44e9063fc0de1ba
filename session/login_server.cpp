// The login scene's last step: the game server, and the name of a new account.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "session/login_scene.h"
#include "session/network.h"
#include "session/popup_set_user_info.h"
#include "session/reconnect_manager.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "session/web_api.h"

namespace plazio {

namespace {
constexpr int mostRetries = 4;  // of a login that the library refuses
constexpr const char* photoOption = "Option_DownloadPhoto";
}  // namespace

// ---- connect, authenticate, log in ---------------------------------------------------------------
void LoginSceneManager::ConnectServer() {
  ShowMessage("@Login_Content_Step4");
  if (!Connect()) FailConnect("HostNotFound", LoginState::LoadConfig);  // the same empty list would not help
}

void LoginSceneManager::FailConnect(const std::string& what, LoginState retry) {
  Logger::Warning(what + " : LoginSceneManager");
  ShowErrorPopupTryState(Translate("@PopupError_Connect_GameServer"), retry);
}

void LoginSceneManager::RcvConnect(bool result) {
  if (!result) return FailConnect("RcvConnect Fail", LoginState::ServerLogin);
  isShowDisconnectPopup = true;
  Authenticate();
}

void LoginSceneManager::RcvAuthentication(bool result) {
  WebAPIManager::Instance()->SetAccessTokenV3();
  if (result) return ReqLogin(false);
  CloseNexlowSocket(false, "AUTHEN_SERVER_FAIL");
  PopupUtil::Tell(Format(Translate("@PopupError_ConfigLoad"), "Authentication Fail"), [this] { BackToButtons(); });
}

void LoginSceneManager::RcvLogin(LoginResultType type, const std::string&, const Common::LoginResult* login) {
  if (type != LoginResultType::LOGIN_SUCCESS) {
    if (retryConnect_++ < mostRetries) return ReqLogin(false);
    retryConnect_ = 0;
    return PopupUtil::Tell(Translate("@PopupError_LoginFail"), [this] { BackToButtons(); });
  }
  retryConnect_ = 0;
  if (!login) return LoginError(AppBuild::UseAssetBundle ? "LoginResult is null" : "Res(fail)");
  const std::string& place = login->location_info().channel_id();
  if (!place.empty()) GameModeManager::Instance()->SetGameTypeOnLogin(place);
  Act(*login);
}

void LoginSceneManager::Act(const Common::LoginResult& login) {
  switch (login.ret_code()) {
    case Common::LoginResult::RET_OK:
    case Common::LoginResult::RET_RELOGIN_LOBBY:
    case Common::LoginResult::RET_RELOGIN_SPACE: return AskForPhotos([this] { Done(LoginState::ServerLogin); });
    case Common::LoginResult::RET_RELOGIN_ROOM: return EnterRoom();
    case Common::LoginResult::RET_CREATE: return AskForPhotos([this] { NameAccount(); });
    case Common::LoginResult::RET_DUPLICATED:
      PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupError_LoginDuplicate"), PlayerText(login.reason())),
          Translate("@Login_Retry"), "", [this] { ReqLogin(true); }, [this] { BackToButtons(); });
      return;
    case Common::LoginResult::RET_PLAYING_GAME:
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"),
                                  Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText(login.reason())),
                                  Translate("@Login_Retry"), [this] { StartOver(); });
      return;
    case Common::LoginResult::RET_BANNED:
      CloseNexlowSocket(false, "RetBanned");
      return ShowErrorPopup(Format(Translate("@PopupError_Banned"), PlayerText(login.reason())));
    default: LoginError("Result " + MemberName(login.ret_code()));
  }
}

void LoginSceneManager::LoginError(const std::string& text) {
  CloseNexlowSocket(false, text);
  Logger::Warning("Restore Fail Login Error : " + text);
  ShowErrorPopup(Format(Translate("@PopupError_ConfigLoad"), "Login : " + text));
}

void LoginSceneManager::StartOver() {
  TavenrixManager::Logout([self = Ref(*this)](const TavenrixError&) {
    if (!self) return;
    CloseNexlowSocket(false, "STATE_LOADCONFIG");
    self->StartState(LoginState::LoadConfig);
  });
}

// On a network that costs him, the player says whether he wants to see photos.
void LoginSceneManager::AskForPhotos(std::function<void()> next) {
  if (Device::Network() == NetworkKind::Local || PlayerPrefs::GetInt(photoOption, 1) != 1) return next();
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_DownloadOption"), next, [next] {
    PlayerPrefs::Set(photoOption, 0);
    next();
  });
}

// ---- the seat that was kept ----------------------------------------------------------------------
void LoginSceneManager::EnterRoom() {  // a table finds its own seat by the user record
  isEnteringRoom_ = true;
  BrovikNetworkSender::Request(Common::UserInfoRequest());
}

void LoginSceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!isEnteringRoom_ || !reply.has_user_info()) return;
  isEnteringRoom_ = false;
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(true);
  AppBuild::OpenTable([this] {
    BrovikNetworkSender::Send(Common::ExitRoomToS());
    PopupUtil::Tell(Translate("@Lobby_RoomJoinFail"), [this] { Done(LoginState::ServerLogin); });
  });
}

// ---- a new account -------------------------------------------------------------------------------
void LoginSceneManager::NameAccount() {  // after a drop it may still be open, with what he has typed
  if (!PopupUtil::FindPopup<PopupSetUserInfo>()) PopupUtil::ShowPopup<PopupSetUserInfo>();
}

void LoginSceneManager::RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply) {
  using Reply = Common::UpdateUserInfoToC;
  ShowMessageLogStoC(reply);
  const bool isNamed = reply.ret_code() == Reply::RET_OK;
  FacebookTrackingManager::LogCreateNickName(
      MyInfo::Instance().NIckname().raw, isNamed ? "CreatedNicknameSuccess" : MemberName(reply.ret_code()), isNamed);
  if (isNamed) Welcome();  // else the popup says why
}

void LoginSceneManager::Welcome() {
  const std::string gold = QuenvarConfigData::Instance().GetClientText("sendgoldnewUser", "100,000");
  auto enter = [this] {  // with the line lost meanwhile, the steps begin anew and lead there
    if (Util::GetUser()->IsLogind()) Done(LoginState::ServerLogin);
  };
  PopupUtil::ShowMessagePopup(Translate("@Ui_Welcome"), Format(Translate("@PopupCongraturation_Desc2"), gold), enter);
}

// ---- what goes wrong -----------------------------------------------------------------------------
void LoginSceneManager::OnError(ErrorCode code, const std::string& command) {
  Logger::Warning("OnErrorCommand / ErrorCode : " + std::to_string(int(code)) + " / msg : " + command);
  const char* cause = code == ErrorCode::TIMEOUT ? "Timeout" : "Server Error";
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_ServerError"), cause), LoginState::LoadConfig);
}

void LoginSceneManager::OnDisconnect(const std::string& reason) {
  Logger::Info("Disconnect result " + reason);
  if (!isShowDisconnectPopup) return;
  isShowDisconnectPopup = false;
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_LostConnection"),
                                reason == "Disconnected" ? Translate("@Login_LineClosed") : reason),
                         LoginState::LoadConfig);
}

}  // namespace plazio
