#include "lobby/lobby_scene.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/label_style.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "core/sound_manager.h"
#include "lobby/banners.h"
#include "lobby/gold_ranking.h"
#include "lobby/top_popup.h"
#include "session/ask.h"
#include "session/kick_out.h"
#include "session/login_scene.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "toolkit/downloads.h"

namespace plazio {

// ---- where the player is ---------------------------------------------------------------------------
void LobbySceneManager::SetState(eLobbyState state, const std::string& whereCall) {
  Logger::Info(Format("StageCall-->:{0}-----Stage: {1}", whereCall, ToString(state)));
  Logger::Info("<Color=red>SetState-eLobbyState</Color>");
  *lobbyState_ = state;
}

void LobbySceneManager::SetState(int state) {
  const bool isKnown = state >= 0 && state <= static_cast<int>(eLobbyState::InGame);
  *lobbyState_ = isKnown ? eLobbyState(state) : eLobbyState::Space;
}

void LobbySceneManager::SetStateAfterLogin(bool isAnswer) {
  if (BaseGameOf(GameModeManager::GetCurrentGameMode()) == GameType::Tienlen) {
    SetState(eLobbyState::Space, isAnswer ? "RcvLogin_AIO_Space_Tienlen" : "Login_Tienlen");
  } else if (AppBuild::UseAssetBundle) {
    SetState(eLobbyState::Space, isAnswer ? "RcvLoginAIO_Space_UseAssetBundle" : "Login_UseAssetBundle");
  } else {
    SetState(eLobbyState::InLobby, isAnswer ? "RcvLoginAIO_InLobby" : "Login_Default");
  }
}

void LobbySceneManager::AddReserveMessagePopup(const std::string& text) { reservePopupMessages_->push_back(text); }

void LobbySceneManager::ShowReserveMessagePopup() {
  for (auto& text : std::exchange(*reservePopupMessages_, {})) {
    isSkipRankChangePopup = true;
    PopupUtil::ShowAlert(text);
  }
}

// ---- the scene -------------------------------------------------------------------------------------
void LobbySceneManager::AwakeEx() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(!*isTestMode);
}

void LobbySceneManager::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterApp));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterLobby));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterChannel));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvExitChannel));
  ListenToUserRecord();
  if (UserAgent* user = Util::GetUser()) {
    Listen(user->onAutoJoinRoomListeners.Add(this, &LobbySceneManager::RcvAutoJoinRoom));
    Listen(user->onJoinRoomListeners.Add(this, &LobbySceneManager::RcvJoinRoom));
    Listen(user->onCreateRoomListeners.Add(this, &LobbySceneManager::RcvCreateRoom));
    Listen(user->onForceLogoutListeners.Add(this, &LobbySceneManager::RcvForceLogoutNoti));
  }
  if (auto reconnect = ReconnectManager::Instance())
    Listen(reconnect->onConnectResult, &LobbySceneManager::OnReconnect);
  Listen(ReconnectManager::lobbyEntryRequested.Add([this] {
    const bool isEnteringChannel = changingChannel_.IsOn() && !isLeavingChannel_;  // that would take him out of it
    if (!isEnteringChannel && !hasCancelledWait_) EnterLobbyAgain();               // else the new lobby does so
  }));
  Listen(ReconnectManager::roomRefused, &LobbySceneManager::RcvRoomRefused);
  Listen(ForceKickoutComponent::stopRequests, &LobbySceneManager::StopRepeateLogic);
  SoundManager::PlaySound("LobbyBGM", true);
}

void LobbySceneManager::OnInactive() { SoundManager::Stop("LobbyBGM"); }

void LobbySceneManager::OnDestroyed() { Downloads::StopAllRequest(); }  // photos of rooms that nobody sees any more

void LobbySceneManager::OnFirstFrame() {  // goes on where the player was
  lobbyOpened();
  switch (*lobbyState_) {
    case eLobbyState::Space: ShowGameModeUI(); return ReqEnterApp();
    case eLobbyState::InLobby: ShowInLobbyUI(); return EnterLobbyAgain();
    case eLobbyState::InChannel: return ReturnFromTable();
    case eLobbyState::InGame: return;
  }
}

void LobbySceneManager::OnReceiveEscape() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  switch (*lobbyState_) {
    case eLobbyState::InChannel: return ReqExitChannel();
    case eLobbyState::InGame: return;
    case eLobbyState::InLobby:
      if (game == GameType::None) return;
      if (game != GameType::AIO) break;
      SetState(eLobbyState::Space, "OnReceiveEscape");
      return ShowGameModeUI();
    case eLobbyState::Space: break;
  }
  ShowGameEndPopup();
}

void LobbySceneManager::ShowGameEndPopup() { PopupUtil::AskToQuit(); }

// ---- what shows ------------------------------------------------------------------------------------
void LobbySceneManager::ApplyGameTextStyles() {
  if (auto styles = UILableStyleManager::Instance()) {  // a kept seat may have led him to another game
    styles->gameType = GameModeManager::GetCurrentGameMode();
    styles->NotifyChange();
  }
}

void LobbySceneManager::ShowBanner() {
  if (auto* banner = object.GetInChildren<LobbyBannerUI>()) {
    banner->object.SetActive(
        QuenvarConfigData::Instance().GetClientFlag("bannerEnableAOS", banner->object.IsActiveSelf()));
  }
}

void LobbySceneManager::OnBtnChannelUserList() { Logger::Info("Show User List Popup"); }

void LobbySceneManager::ReqChangeTienlenGameType() { Logger::Info("----ReqChangeTienlenGameType----"); }

void LobbySceneManager::ChangeGame(GameType game) {
  GameModeManager::Instance()->SetGameType(game);
  ChangeStateInLobby();
}

void LobbySceneManager::ChangeStateInLobby() {
  SetState(eLobbyState::InLobby, "ChangeStateInLobby");
  ShowInLobbyUI();
}

// ---- the app and the game's lobby ------------------------------------------------------------------
void LobbySceneManager::ReqEnterApp() {
  BeginCancellableWait(enteringLobby_);
  BrovikNetworkSender::Send(Common::EnterAppReq());
}

// Whatever its result: he may be in already, and a server may call that an error.
void LobbySceneManager::RcvEnterApp(const Common::EnterAppRes&) {
  GetTopPopup();
  ShowReserveMessagePopup();
  isInitialized_ = true;
  enteringLobby_.End();
}

void LobbySceneManager::GetTopPopup() { TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Home); }

void LobbySceneManager::EnterLobbyAgain() { ReqEnterLobby(GameModeManager::GetCurrentGameMode()); }

void LobbySceneManager::ReqEnterLobby(GameType game) {
  Logger::Info(
      Format("ReqEnterLobby-lobby: {0}---GameType: {1}", Common::GameType_Name(GetGameID(game)), ToString(game)));
  RequestEnterLobby(game);
}

void LobbySceneManager::RcvEnterLobby(const Common::EnterLobbyRes&) { ShowReserveMessagePopup(); }

// ---- after a drop ----------------------------------------------------------------------------------
void LobbySceneManager::TryResumConnect() {
  Logger::Info("TryResumConnect-->" + ToString(*lobbyState_));
  if (*lobbyState_ == eLobbyState::Space) EnterLobbyAgain();
}

void LobbySceneManager::OnNetworkDisconnect(const std::string& reason) {
  const std::string text = "Lobby OnNetworkDisconnect reason = " + reason;
  Logger::Error(text);
  PopupUtil::ShowAlert(text);
}

bool LobbySceneManager::IsLoggedIn() {
  auto reconnect = ReconnectManager::Instance();
  return Util::GetUser()->IsLogind() && (!reconnect || reconnect->IsRestoreComplete());
}

void LobbySceneManager::BeginCancellableWait(BusyIndicator& busy) {
  busy.Begin([this, &busy] {
    hasCancelledWait_ = true;
    if (&busy == &changingChannel_) SetState(eLobbyState::InLobby, "GivenUp");  // the server may have him in either
    CloseNexlowSocket(false, "GIVEN_UP");
  });
}

void LobbySceneManager::EndAllWaits() {
  enteringLobby_.End();
  changingChannel_.End();
  joiningRoom_.End();
}

Routine LobbySceneManager::ReloadLobbyScene() {
  co_await Ask<Common::UserInfoReply>(Common::UserInfoRequest());       // then the server has also heard what he leaves
  if (IsLoggedIn()) Stage::current->LoadScene(AppBuild::LobbyScene());  // else once the line is back
}

void LobbySceneManager::OnReconnect(ConnectResult result) {
  Logger::Info("Reconnect--LobbySceneManager: " + ToString(result));
  // What was under way is lost. Who goes on sees the same overlay, with its offer to stop waiting.
  const BusyIndicator changing = std::move(changingChannel_), joining = std::move(joiningRoom_);
  EndAllWaits();
  if (!IsReconnected(result)) {
    if (hasCancelledWait_) LoginSceneManager::seatLeaverId = TavenrixManager::LastTavenrixId.Get();
    return OpenLoginScene();
  }
  const bool isSeated = result == ConnectResult::ReconnectRoom;
  if (hasCancelledWait_ || (isSeated && LoginSceneManager::LeavesSeat())) {
    if (isSeated) BrovikNetworkSender::Send(Common::ExitRoomToS());
    Start(ReloadLobbyScene());
    return;
  }
  if (isSeated) {
    BeginCancellableWait(joiningRoom_);
    return LoadGameScene();
  }
  const bool isInChannel = GetState() == eLobbyState::InChannel;
  if (lastChannelRequest_.onEntered && (changing.IsOn() || joining.IsOn())) {
    ReqEnterChannel(lastChannelRequest_.channelID, lastChannelRequest_.onEntered);
  } else if (isInChannel) {
    OnReconnectedInChannel();
  }
  if (!isInChannel && (!isInitialized_ || !MyInfo::Instance().isInitialized)) {  // or the record that follows was lost
    ReqEnterApp();
  } else {
    ReqUserInfo();  // gold may have moved without an answer, and other news found no line or a sleeping phone
  }
  if (auto action = std::exchange(reserveReconnectAction_, {})) {
    Logger::Info("call reserveReconnectAction");
    action();
  }
}

void LobbySceneManager::RcvForceLogoutNoti(UserAgent&, const Payload&) {
  if (!ForceKickoutComponent::IsBanNoticeOpen()) OpenLoginScene();
}

}  // namespace plazio
