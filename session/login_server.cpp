// The login scene's last step: the game server, and the name of a new account.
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
constexpr int maxLoginRetries = 4;  // of a login that the library refuses
}  // namespace

// ---- connect, authenticate, log in ---------------------------------------------------------------
void LoginSceneManager::ConnectServer() {
  ShowMessage("@Login_Content_Step4");
  Logger::Log("Login Step : GameServer Connect");
  if (!Connect()) FailConnect("HostNotFound", LoginState::LoadConfig);  // the same empty list would not help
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
  const bool isForAllGames = AppBuild::UseAssetBundle;
  if (type != LoginResultType::LOGIN_SUCCESS) {
    if (retryConnect_ < maxLoginRetries) {
      Logger::Log((isForAllGames ? "Reconnect Login AIOLobby count : " : "Reconnect Login002 count : ") +
                  std::to_string(retryConnect_++));
      return ReqLogin(false);
    }
    retryConnect_ = 0;
    isShowDisconnectPopup = false;  // he begins anew with or without this line, and reads why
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

bool LoginSceneManager::LeavesSeat() {
  return !seatLeaverId->empty() && *seatLeaverId == TavenrixManager::LastTavenrixId.Get();
}

void LoginSceneManager::HandleLoginResult(const Common::LoginResult& login) {
  switch (login.ret_code()) {
    case Common::LoginResult::RET_RELOGIN_LOBBY:
    case Common::LoginResult::RET_RELOGIN_SPACE:
      Logger::Info("Relogin-LoginResult.Types.eRetCode." + EnumValueName(login.ret_code()) + "-loginscenemanager");
      [[fallthrough]];
    case Common::LoginResult::RET_OK:
      if (PopupUtil::FindPopup<PopupSetUserInfo>()) return ShowWelcomePopup();  // it is his: only the answer was lost
      if (welcomePopup_) return;  // another answer, while he still reads it
      return AskToLoadPhotos(WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
    case Common::LoginResult::RET_RELOGIN_ROOM:
      if (!LeavesSeat()) return ReturnToTable();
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
      isShowDisconnectPopup = false;  // as above
      PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText(login.reason())),
          Translate("@Login_Retry"), WhileAlive([this] {
            StartStateLoadConfig(AppBuild::UseAssetBundle ? "STATE_LOADCONFIG" : "RELOGIN_RETPLAYINGGAME");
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

// On a network that costs him, the player says whether he wants to see photos.
void LoginSceneManager::AskToLoadPhotos(std::function<void()> next) {
  if (Device::Network() == NetworkKind::Local || !photoOption.IsOn()) return next();
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_DownloadOption"), next, [next] {
    photoOption.Set(false);
    next();
  });
}

// ---- the seat that was kept ----------------------------------------------------------------------
void LoginSceneManager::ReturnToTable() {  // a table finds its own seat by the user record
  isReturningToTable_ = true;
  BrovikNetworkSender::Send(Common::UserInfoRequest());
}

void LoginSceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!isReturningToTable_) return;
  if (!reply.has_user_info()) return OnError(ErrorCode::UNKNOWN, WireName(reply));
  // That may take a while. If the line drops meanwhile, he reads so here, and the table brings it back when it opens.
  AppBuild::OpenTableScene(WhileAlive([this] {
    if (errorPopup_) return;  // what has kept the table away took the line, too: he begins anew
    isReturningToTable_ = false;
    BrovikNetworkSender::Send(Common::ExitRoomToS());
    PopupUtil::ShowAlert(Translate("@Lobby_RoomJoinFail"),
                         WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
  }));
}

// ---- a new account -------------------------------------------------------------------------------
void LoginSceneManager::AskForName() {  // after a drop it may still be open, with what he has typed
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
  if (isNamed) ShowWelcomePopup();  // else the popup says why
}

void LoginSceneManager::ShowWelcomePopup() {
  if (auto* name = PopupUtil::FindPopup<PopupSetUserInfo>()) name->Hide();  // he may have stopped waiting for it
  const std::string gold = QuenvarConfigData::Instance().GetClientText("sendgoldnewUser", "100,000");
  auto enter = WhileAlive([this] {  // with the line lost meanwhile, the steps begin anew and lead there
    if (Util::GetUser()->IsLogind()) FinishWaiting(LoginState::WaitForServerLogin);
  });
  auto* popup = PopupUtil::ShowPopup<PopupMessage>("PopupCongraturation");
  welcomePopup_ = *popup;
  popup->SetData(Translate("@Ui_Welcome"), Format(Translate("@PopupCongraturation_Desc2"), gold),
                 PopupMessage::ButtonType::ONE, "", "", enter, nullptr);
}

// ---- what goes wrong -----------------------------------------------------------------------------
void LoginSceneManager::OnError(ErrorCode code, const std::string&) {
  const char* cause = code == ErrorCode::TIMEOUT ? "Timeout" : "Server Error";
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_ServerError"), cause), LoginState::LoadConfig);
}

void LoginSceneManager::OnDisconnect(const std::string& reason) {
  Logger::Info("Disconnect result " + reason);
  if (!isShowDisconnectPopup) return;
  isShowDisconnectPopup = false;
  while (auto* asked = PopupUtil::FindPopup<PopupMessage>()) asked->Hide();  // the next login asks again
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_LostConnection"),
                                reason == "Disconnected" ? Translate("@Login_LineClosed") : reason),
                         LoginState::LoadConfig);
}

}  // namespace plazio
