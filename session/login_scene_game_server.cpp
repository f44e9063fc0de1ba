// The last step of the login scene: the game server's login, and the name of a new account.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/options.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "session/login_scene.h"
#include "session/network.h"
#include "session/popup_set_user_info.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "session/web_api.h"

namespace plazio {

namespace {
constexpr int maxLoginRetries = 4;  // of a login that fails without a LoginResult
}  // namespace

// ---- connect, authenticate, log in ---------------------------------------------------------------
void LoginSceneManager::ConnectServer() {
  ShowMessage("@Login_Content_Step4");
  Logger::Log("Login Step : GameServer Connect");
  if (!Connect()) FailConnect("HostNotFound", LoginState::LoadConfig);  // the configuration names no server
}

void LoginSceneManager::FailConnect(const std::string& what, LoginState retry) {
  Logger::Error(what + " : LoginSceneManager");
  ShowErrorPopupTryState(Translate("@PopupError_Connect_GameServer"), retry);
}

void LoginSceneManager::RcvConnect(bool result) {
  Logger::Log("GameServerAuth Start");
  if (!result) return FailConnect("RcvConnect Fail", LoginState::ServerLogin);
  isShowDisconnectPopup = true;
  Authenticate();
}

void LoginSceneManager::RcvAuthentication(bool result) {
  Logger::Log("GameServerLogin Start");
  WebAPIManager::Instance()->SetAccessTokenV3();
  if (result) return ReqLogin(false);
  Logger::Error("RcvAuthentication Fail");
  CloseNexlowSocket(false, "AUTHEN_SERVER_FAIL");
  PopupUtil::ShowAlert(Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused")),
                       WhileAlive([this] { StartStateTavenrixManualLogin(); }));
}

void LoginSceneManager::RcvLogin(LoginResultType type, const std::string&, const Common::LoginResult* login) {
  const bool isForAllGames = AppBuild::isAllInOne;
  if (type != LoginResultType::LOGIN_SUCCESS) {
    if (retryConnect_ < maxLoginRetries) {
      Logger::Log((isForAllGames ? "Reconnect Login AIOLobby count : " : "Reconnect Login002 count : ") +
                  std::to_string(retryConnect_++));
      return ReqLogin(false);
    }
    retryConnect_ = 0;
    isShowDisconnectPopup = false;  // the popup below is enough if the connection closes
    const char* reason = isForAllGames ? "LOGIN_FAIL" : "USER_RELOGIN_FAIL";
    return PopupUtil::ShowAlert(Translate("@PopupError_LoginFail"),
                                WhileAlive([this, reason] { StartStateTavenrixManualLogin(reason); }));
  }
  retryConnect_ = 0;
  if (!login) return LoginError(isForAllGames ? "LoginResult is null" : "Res(fail)");
  const std::string& place = login->location_info().channel_id();
  if (IsSeatInOtherApp(*login)) {
    return PopupUtil::ShowAlert(Format(Translate("@Login_SeatInOtherApp"), GetGameName(FindGameType(place))),
                                WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
  }
  if (!place.empty()) GameModeManager::Instance()->SetGameTypeOnLogin(place);
  HandleLoginResult(*login);
}

bool LoginSceneManager::MustGiveUpSeat() {
  return !seatLeaverId->empty() && *seatLeaverId == TavenrixManager::LastTavenrixId.Get();
}

void LoginSceneManager::HandleLoginResult(const Common::LoginResult& login) {
  switch (login.ret_code()) {
    case Common::LoginResult::RET_RELOGIN_LOBBY:
    case Common::LoginResult::RET_RELOGIN_SPACE:
      Logger::Info("Relogin-LoginResult.Types.eRetCode." + EnumValueName(login.ret_code()) + "-loginscenemanager");
      [[fallthrough]];
    case Common::LoginResult::RET_OK:
      if (PopupUtil::FindPopup<PopupSetUserInfo>()) return ShowWelcomePopup();  // the reply to the name was lost
      if (welcomePopup_) return;  // a second reply, while the popup is open
      return AskToLoadPhotos(WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
    case Common::LoginResult::RET_RELOGIN_ROOM:
      if (!MustGiveUpSeat()) return ReturnToTable();
      BrovikNetworkSender::Send(Common::ExitRoomToS());
      return FinishWaiting(LoginState::WaitForServerLogin);
    case Common::LoginResult::RET_CREATE: return AskToLoadPhotos(WhileAlive([this] { AskForName(); }));
    case Common::LoginResult::RET_DUPLICATED:
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"),
                                  Format(Translate("@PopupError_LoginDuplicate"), PlayerText(login.reason())),
                                  Translate("@Login_Retry"), "", WhileAlive([this] { ReqLogin(true); }),
                                  WhileAlive([this] { StartStateTavenrixManualLogin(); }));
      return;
    case Common::LoginResult::RET_PLAYING_GAME:
      isShowDisconnectPopup = false;  // the popup is enough, as above
      PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText(login.reason())),
          Translate("@Login_Retry"), WhileAlive([this] {
            StartStateLoadConfig(AppBuild::isAllInOne ? "STATE_LOADCONFIG" : "RELOGIN_RETPLAYINGGAME");
          }));
      return;
    case Common::LoginResult::RET_BANNED:
      CloseNexlowSocket(false, "RetBanned");
      return ShowErrorPopup(Format(Translate("@PopupError_Banned"), PlayerText(login.reason())));
    default: LoginError("Result " + EnumValueName(login.ret_code()));
  }
}

void LoginSceneManager::LoginError(const std::string& text) {
  CloseNexlowSocket(false, text);
  Logger::Error("Restore Fail Login Error : " + text);
  ShowErrorPopup(Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused")));
}

// On a network that may cost money, asks the player whether to load photos.
void LoginSceneManager::AskToLoadPhotos(std::function<void()> next) {
  if (Device::Network() == NetworkKind::Local || !downloadPhotosOption.IsOn()) return next();
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_DownloadOption"), next, [next] {
    downloadPhotosOption.Set(false);
    next();
  });
}

// ---- returning to a kept seat --------------------------------------------------------------------
void LoginSceneManager::ReturnToTable() {  // requests the user record first, by which the table finds the player's seat
  isReturningToTable_ = true;
  BrovikNetworkSender::Send(Common::UserInfoRequest());
}

void LoginSceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!isReturningToTable_) return;
  if (!reply.has_user_info()) return OnError(ErrorCode::UNKNOWN, WireName(reply));
  // Loading the table may take a while. If the connection is lost meanwhile, this scene tells the player, and the table
  // reconnects when it opens.
  AppBuild::OpenTableScene(WhileAlive([this] {
    if (errorPopup_) return;  // the connection is lost, too, and its popup offers to start again
    isReturningToTable_ = false;
    BrovikNetworkSender::Send(Common::ExitRoomToS());
    PopupUtil::ShowAlert(Translate("@Lobby_RoomJoinFail"),
                         WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
  }));
}

// ---- name of a new account -----------------------------------------------------------------------
void LoginSceneManager::AskForName() {  // after a lost connection the popup may still be open, with the typed name
  if (!PopupUtil::FindPopup<PopupSetUserInfo>()) PopupUtil::ShowPopup<PopupSetUserInfo>();
}

void LoginSceneManager::RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply) {
  using Reply = Common::UpdateUserInfoToC;
  const auto code = reply.ret_code();
  const bool isNamed = code == Reply::RET_OK;
  const bool isForHisName =
      code == Reply::RET_INVALID_NICKNAME || code == Reply::RET_ALREADY_NICKNAME || code == Reply::RET_SAME_ID_NICKNAME;
  if (!isNamed && !isForHisName) Logger::Error("UpdateUserInfoToC RetCode = " + EnumValueName(code));
  const std::string result =
      isNamed ? "CreatedNicknameSuccess" : EnumValueName(isForHisName ? code : Reply::RET_NOT_FOUND_USER);
  FacebookTrackingManager::LogCreateNickName(MyInfo::Instance().NIckname().raw, result, isNamed);
  if (isNamed) ShowWelcomePopup();  // otherwise PopupSetUserInfo shows the reason
}

void LoginSceneManager::ShowWelcomePopup() {
  // It is still open if the player has cancelled waiting for the reply.
  if (auto* name = PopupUtil::FindPopup<PopupSetUserInfo>()) name->Hide();
  const std::string gold = QuenvarConfigData::Instance().GetClientText("sendgoldnewUser", "100,000");
  auto enter = WhileAlive([this] {  // if the connection is lost, the login starts again instead
    if (Util::GetUser()->IsLogind()) FinishWaiting(LoginState::WaitForServerLogin);
  });
  auto* popup = PopupUtil::ShowPopup<PopupMessage>("PopupCongraturation");
  welcomePopup_ = *popup;
  popup->SetData(Translate("@Ui_Welcome"), Format(Translate("@PopupCongraturation_Desc2"), gold),
                 PopupMessage::ButtonType::ONE, "", "", enter, nullptr);
}

// ---- errors --------------------------------------------------------------------------------------
void LoginSceneManager::OnError(ErrorCode code, const std::string&) {
  const char* cause = code == ErrorCode::TIMEOUT ? "Timeout" : "Server Error";
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_ServerError"), cause), LoginState::LoadConfig);
}

void LoginSceneManager::OnDisconnect(const std::string& reason) {
  Logger::Info("Disconnect result " + reason);
  if (!isShowDisconnectPopup) return;
  isShowDisconnectPopup = false;
  while (auto* asked = PopupUtil::FindPopup<PopupMessage>()) asked->Hide();  // the next login opens it again if needed
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_LostConnection"),
                                reason == "Disconnected" ? Translate("@Login_LineClosed") : reason),
                         LoginState::LoadConfig);
}

}  // namespace plazio
