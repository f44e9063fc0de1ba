// The last step of the login scene: the login at the game server. For new accounts, the player also chooses a name.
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

// ---- connect, authenticate, log in ---------------------------------------------------------------
void LoginSceneManager::ConnectServer() {
  ShowMessage("@Login_Content_Step4");
  Logger::Log("Login Step : GameServer Connect");
  const bool hasServer = StartConnecting();
  if (!hasServer) FailConnect("HostNotFound", LoginState::LoadConfig);
}

void LoginSceneManager::FailConnect(const std::string& error, LoginState retryState) {
  Logger::Error(error + " : LoginSceneManager");
  ShowErrorPopupTryState(Translate("@PopupError_Connect_GameServer"), retryState);
}

void LoginSceneManager::RcvConnect(bool isSuccessful) {
  Logger::Log("GameServerAuth Start");
  if (!isSuccessful) return FailConnect("RcvConnect Fail", LoginState::ServerLogin);
  isShowDisconnectPopup = true;
  Authenticate();
}

void LoginSceneManager::RcvAuthentication(bool isSuccessful) {
  Logger::Log("GameServerLogin Start");
  WebAPIManager::Instance()->SetAccessTokenV3();
  if (isSuccessful) return ReqLogin(/*isForceKickOut=*/false);
  Logger::Error("RcvAuthentication Fail");
  CloseNexlowSocket(/*isShowPopup=*/false, "AUTHEN_SERVER_FAIL");
  PopupUtil::ShowAlert(Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused")),
                       WhileAlive([this] { StartStateTavenrixManualLogin(); }));
}

void LoginSceneManager::RcvLogin(LoginResultType type, const std::string&, const Common::LoginResult* result) {
  const bool isAllInOne = AppBuild::IsAllInOne();
  if (type != LoginResultType::LOGIN_SUCCESS) {
    if (retryConnect_ < maxLoginRetries) {
      Logger::Log((isAllInOne ? "Reconnect Login AIOLobby count : " : "Reconnect Login002 count : ") +
                  std::to_string(retryConnect_));
      ++retryConnect_;
      return ReqLogin(/*isForceKickOut=*/false);
    }
    retryConnect_ = 0;
    isShowDisconnectPopup = false;  // the popup below is enough if the connection closes
    const char* reason = isAllInOne ? "LOGIN_FAIL" : "USER_RELOGIN_FAIL";
    return PopupUtil::ShowAlert(Translate("@PopupError_LoginFail"),
                                WhileAlive([this, reason] { StartStateTavenrixManualLogin(reason); }));
  }
  retryConnect_ = 0;
  if (!result) return AbortLogin(isAllInOne ? "LoginResult is null" : "Res(fail)");
  const std::string& locationId = result->location_info().channel_id();
  if (IsSeatInOtherApp(*result)) {
    return PopupUtil::ShowAlert(Format(Translate("@Login_SeatInOtherApp"), GetGameName(FindGameType(locationId))),
                                WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
  }
  if (!locationId.empty()) GameModeManager::Instance()->SetGameTypeOnLogin(locationId);
  HandleLoginResult(*result);
}

bool LoginSceneManager::MustGiveUpSeat() {
  return !giveUpSeatPlayerId->empty() && *giveUpSeatPlayerId == TavenrixManager::LastTavenrixId.Get();
}

void LoginSceneManager::HandleLoginResult(const Common::LoginResult& result) {
  const PlayerText otherDevice(result.reason());  // the reason given with RET_DUPLICATED and RET_PLAYING_GAME
  switch (result.ret_code()) {
    case Common::LoginResult::RET_RELOGIN_LOBBY:
    case Common::LoginResult::RET_RELOGIN_SPACE:
      Logger::Info("Relogin-LoginResult.Types.eRetCode." + PascalCaseEnumName(result.ret_code()) +
                   "-loginscenemanager");
      [[fallthrough]];
    case Common::LoginResult::RET_OK:
      // If this popup is still open, the server saved the name, but its reply was lost.
      if (PopupUtil::FindPopup<PopupSetUserInfo>()) return ShowWelcomePopup();
      if (welcomePopup_) return;  // the repeated login continues when the player closes this popup
      return AskToLoadPhotos(WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
    case Common::LoginResult::RET_RELOGIN_ROOM:
      if (!MustGiveUpSeat()) return ReturnToTable();
      BrovikNetworkSender::Send(Common::ExitRoomToS());
      return FinishWaiting(LoginState::WaitForServerLogin);
    case Common::LoginResult::RET_CREATE: return AskToLoadPhotos(WhileAlive([this] { AskForName(); }));
    case Common::LoginResult::RET_DUPLICATED:
      PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupError_LoginDuplicate"), otherDevice),
          Translate("@Login_Retry"), /*cancleBtnString=*/"", WhileAlive([this] { ReqLogin(/*isForceKickOut=*/true); }),
          WhileAlive([this] { StartStateTavenrixManualLogin(); }));
      return;
    case Common::LoginResult::RET_PLAYING_GAME:  // The session on the other device cannot end during a hand.
      isShowDisconnectPopup = false;             // the popup below is enough if the connection closes
      PopupUtil::ShowMessagePopup(
          Translate("@Popup_Notice"), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), otherDevice),
          Translate("@Login_Retry"), WhileAlive([this] {
            StartStateLoadConfig(AppBuild::IsAllInOne() ? "STATE_LOADCONFIG" : "RELOGIN_RETPLAYINGGAME");
          }));
      return;
    case Common::LoginResult::RET_BANNED:
      CloseNexlowSocket(/*isShowPopup=*/false, "RetBanned");
      return ShowErrorPopup(Format(Translate("@PopupError_Banned"), PlayerText(result.reason())));
    default: AbortLogin("Result " + PascalCaseEnumName(result.ret_code()));
  }
}

void LoginSceneManager::AbortLogin(const std::string& reasonForLog) {
  CloseNexlowSocket(/*isShowPopup=*/false, reasonForLog);
  Logger::Error("Restore Fail Login Error : " + reasonForLog);
  ShowErrorPopup(Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused")));
}

void LoginSceneManager::AskToLoadPhotos(std::function<void()> next) {
  if (Device::Network() == NetworkKind::WifiOrCable || !photosOnMobileDataOption.IsOn()) return next();
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_DownloadOption"), next, [next] {
    photosOnMobileDataOption.Set(false);
    next();
  });
}

// ---- returning to a kept seat --------------------------------------------------------------------
// The table needs the user record to find the player's seat. RcvUserInfo() opens the table when the record arrives.
void LoginSceneManager::ReturnToTable() {
  isReturningToTable_ = true;
  BrovikNetworkSender::Send(Common::UserInfoRequest());
}

void LoginSceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!isReturningToTable_) return;
  if (!reply.has_user_info()) return OnError(ErrorCode::UNKNOWN, WireName(reply));
  auto onTableFailed = WhileAlive([this] {
    if (errorPopup_) return;  // the connection is also lost, and this popup offers to start again
    isReturningToTable_ = false;
    BrovikNetworkSender::Send(Common::ExitRoomToS());
    PopupUtil::ShowAlert(Translate("@Lobby_RoomJoinFail"),
                         WhileAlive([this] { FinishWaiting(LoginState::WaitForServerLogin); }));
  });
  // If the connection is lost while the table loads, this scene shows a popup, and the table reconnects when it opens.
  AppBuild::OpenTableScene(onTableFailed);
}

// ---- name of a new account -----------------------------------------------------------------------
void LoginSceneManager::AskForName() {  // after a lost connection, the popup may still be open with the typed name
  if (!PopupUtil::FindPopup<PopupSetUserInfo>()) PopupUtil::ShowPopup<PopupSetUserInfo>();
}

void LoginSceneManager::RcvUpdateUserInfo(const Common::UpdateUserInfoToC& reply) {
  using Reply = Common::UpdateUserInfoToC;
  const auto code = reply.ret_code();
  const bool isSuccessful = code == Reply::RET_OK;
  const bool isNameRefused =
      code == Reply::RET_INVALID_NICKNAME || code == Reply::RET_ALREADY_NICKNAME || code == Reply::RET_SAME_ID_NICKNAME;
  if (!isSuccessful && !isNameRefused) Logger::Error("UpdateUserInfoToC RetCode = " + PascalCaseEnumName(code));
  const auto reportedError = isNameRefused ? code : Reply::RET_NOT_FOUND_USER;  // the same for all other errors
  const std::string result = isSuccessful ? "CreatedNicknameSuccess" : PascalCaseEnumName(reportedError);
  FacebookTrackingManager::LogCreateNickName(MyInfo::Instance().NIckname().raw, result, isSuccessful);
  if (isSuccessful) ShowWelcomePopup();  // if not, PopupSetUserInfo shows the reason
}

void LoginSceneManager::ShowWelcomePopup() {
  // The popup for the name is still open if the player cancelled waiting for the reply.
  if (auto* namePopup = PopupUtil::FindPopup<PopupSetUserInfo>()) namePopup->Hide();
  const std::string gold = QuenvarConfigData::Instance().GetClientText("sendgoldnewUser", "100,000");
  auto onClosed = WhileAlive([this] {
    // If the connection was lost, this login cannot continue. A new login begins instead.
    if (Util::GetUser()->IsLogind()) FinishWaiting(LoginState::WaitForServerLogin);
  });
  auto* popup = PopupUtil::ShowPopup<PopupMessage>("PopupCongraturation");
  welcomePopup_ = *popup;
  popup->SetData(Translate("@Ui_Welcome"), Format(Translate("@PopupCongraturation_Desc2"), gold),
                 PopupMessage::ButtonType::ONE, /*okBtnString=*/"", /*cancleBtnString=*/"", onClosed,
                 /*onCancle=*/nullptr);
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
  // Popups about this login are outdated. The next login opens them again if they are needed.
  while (auto* popup = PopupUtil::FindPopup<PopupMessage>()) popup->Hide();
  ShowErrorPopupTryState(Format(Translate("@PopupError_Connect_LostConnection"),
                                reason == "Disconnected" ? Translate("@Login_LineClosed") : reason),
                         LoginState::LoadConfig);
}

}  // namespace plazio
