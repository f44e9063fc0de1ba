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

// ---- state -----------------------------------------------------------------------------------------
void LobbySceneManager::SetState(eLobbyState state, const std::string& whereCall) {
  Logger::Info(Format("StageCall-->:{0}-----Stage: {1}", whereCall, ToString(state)));
  Logger::Info("<Color=red>SetState-eLobbyState</Color>");
  *lobbyState_ = state;
}

void LobbySceneManager::SetState(int state) {
  const bool isKnown = state >= 0 && state <= static_cast<int>(eLobbyState::InGame);
  *lobbyState_ = isKnown ? eLobbyState(state) : eLobbyState::Space;
}

void LobbySceneManager::SetStateAfterLogin(bool logsAsLoginReply) {
  // Tien len begins with the mode selection screen. The all-in-one app has to send EnterAppReq before it enters a
  // lobby.
  if (BaseGameOf(GameModeManager::GetCurrentGameMode()) == GameType::Tienlen) {
    SetState(eLobbyState::Space, logsAsLoginReply ? "RcvLogin_AIO_Space_Tienlen" : "Login_Tienlen");
  } else if (AppBuild::IsAllInOne()) {
    SetState(eLobbyState::Space, logsAsLoginReply ? "RcvLoginAIO_Space_UseAssetBundle" : "Login_UseAssetBundle");
  } else {
    SetState(eLobbyState::InLobby, logsAsLoginReply ? "RcvLoginAIO_InLobby" : "Login_Default");
  }
}

void LobbySceneManager::AddReserveMessagePopup(const std::string& text) { reservePopupMessages_->push_back(text); }

void LobbySceneManager::ShowReserveMessagePopup() {
  const std::vector<std::string> messages = std::exchange(*reservePopupMessages_, {});
  for (auto& text : messages) {
    isSkipRankChangePopup = true;
    PopupUtil::ShowAlert(text);
  }
}

// ---- scene -----------------------------------------------------------------------------------------
void LobbySceneManager::AwakeEx() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(!*isTestMode);
}

void LobbySceneManager::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterApp));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterLobby));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEnterChannel));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvExitChannel));
  ListenToPlayerData();
  if (UserAgent* user = Util::GetUser()) {
    ListenUntilInactive(user->onAutoJoinRoomListeners.Add(this, &LobbySceneManager::RcvAutoJoinRoom));
    ListenUntilInactive(user->onJoinRoomListeners.Add(this, &LobbySceneManager::RcvJoinRoom));
    ListenUntilInactive(user->onCreateRoomListeners.Add(this, &LobbySceneManager::RcvCreateRoom));
    ListenUntilInactive(user->onForceLogoutListeners.Add(this, &LobbySceneManager::RcvForceLogoutNoti));
  }
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &LobbySceneManager::OnReconnect);
  ListenUntilInactive(ReconnectManager::lobbyEntryNeeded.Add([this] {
    // Entering the lobby would take the player out of the channel that they are entering.
    const bool isEnteringChannel = changingChannel_.IsWaiting() && !isLeavingChannel_;
    // After a cancelled wait, this scene is loaded again, and the new one enters the lobby.
    if (!isEnteringChannel && !hasCancelledWait_) RequestCurrentGameLobby();
  }));
  ListenUntilInactive(ReconnectManager::roomRequestFailed, &LobbySceneManager::RcvRoomRefused);
  ListenUntilInactive(ForceKickoutComponent::playerBanned, &LobbySceneManager::StopRepeateLogic);
  SoundManager::PlaySound("LobbyBGM", /*repeat=*/true);
}

void LobbySceneManager::OnInactive() { SoundManager::Stop("LobbyBGM"); }

void LobbySceneManager::OnDestroyed() { Downloads::StopAllRequest(); }  // the photos are no longer needed

void LobbySceneManager::OnFirstFrame() {
  lobbySceneOpened();
  switch (*lobbyState_) {
    case eLobbyState::Space: ShowGameModeUI(); return ReqEnterApp();
    case eLobbyState::InLobby: ShowInLobbyUI(); return RequestCurrentGameLobby();
    case eLobbyState::InChannel: return OnReturnedFromTable();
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
      if (game == GameType::AIO) {
        SetState(eLobbyState::Space, "OnReceiveEscape");
        return ShowGameModeUI();
      }
      break;
    case eLobbyState::Space: break;
  }
  ShowGameEndPopup();
}

void LobbySceneManager::ShowGameEndPopup() { PopupUtil::AskToQuit(); }

// ---- display ---------------------------------------------------------------------------------------
void LobbySceneManager::ApplyGameStyles() {
  // The login may have changed the current game to the one in which the server still has the player.
  if (auto styles = UILableStyleManager::Instance()) {
    styles->gameType = GameModeManager::GetCurrentGameMode();
    styles->NotifyChange();
  }
}

void LobbySceneManager::ShowBanner() {
  if (auto* banner = object.GetInTree<LobbyBannerUI>()) {
    const bool wasVisible = banner->object.IsActiveSelf();  // kept if the setting is missing
    banner->object.SetActive(QuenvarConfigData::Instance().GetClientFlag("bannerEnableAOS", wasVisible));
  }
}

// The all-in-one app overrides the next two functions. In other apps, they only write to the log.
void LobbySceneManager::OnBtnChannelUserList() { Logger::Info("Show User List Popup"); }

void LobbySceneManager::ReqChangeTienlenGameType() { Logger::Info("----ReqChangeTienlenGameType----"); }

void LobbySceneManager::SetGameAndShowLobby(GameType game) {
  GameModeManager::Instance()->SetGameType(game);
  ChangeStateInLobby();
}

void LobbySceneManager::ChangeStateInLobby() {
  SetState(eLobbyState::InLobby, "ChangeStateInLobby");
  ShowInLobbyUI();
}

// ---- entering the app and a lobby ------------------------------------------------------------------
void LobbySceneManager::ReqEnterApp() {
  BeginCancellableWait(enteringAppOrLobby_);
  BrovikNetworkSender::Send(Common::EnterAppReq());
}

// Ignores the reply's result: if the player is in the app already, a server may report an error.
void LobbySceneManager::RcvEnterApp(const Common::EnterAppRes&) {
  GetTopPopup();
  ShowReserveMessagePopup();
  isInitialized_ = true;
  enteringAppOrLobby_.End();
}

void LobbySceneManager::GetTopPopup() { TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Home); }

void LobbySceneManager::RequestCurrentGameLobby() { ReqEnterLobby(GameModeManager::GetCurrentGameMode()); }

void LobbySceneManager::ReqEnterLobby(GameType game) {
  Logger::Info(
      Format("ReqEnterLobby-lobby: {0}---GameType: {1}", Common::GameType_Name(GetGameID(game)), ToString(game)));
  RequestEnterLobby(game);
}

void LobbySceneManager::RcvEnterLobby(const Common::EnterLobbyRes&) { ShowReserveMessagePopup(); }

// ---- lost connection -------------------------------------------------------------------------------
void LobbySceneManager::TryResumConnect() {
  Logger::Info("TryResumConnect-->" + ToString(*lobbyState_));
  if (*lobbyState_ == eLobbyState::Space) RequestCurrentGameLobby();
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
    // The server may already have moved the player. In any case, the reloaded scene begins in the lobby.
    if (&busy == &changingChannel_) SetState(eLobbyState::InLobby, "GivenUp");
    CloseNexlowSocket(/*isShowPopup=*/false, "GIVEN_UP");
  });
}

void LobbySceneManager::EndAllWaits() {
  enteringAppOrLobby_.End();
  changingChannel_.End();
  joiningRoom_.End();
}

Routine LobbySceneManager::ReloadLobbyScene() {
  // OnReconnect() may have sent ExitRoomToS. The server handles messages in order, so the player is out of the room
  // when the reply to this request arrives.
  co_await Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  if (!IsLoggedIn()) co_return;  // OnReconnect() will start this routine again
  Stage::current->LoadScene(AppBuild::LobbyScene());
}

void LobbySceneManager::OnReconnect(ConnectResult result) {
  Logger::Info("Reconnect--LobbySceneManager: " + ToString(result));
  // All pending requests are lost. These local variables keep the busy overlay visible until this function ends, so
  // that it does not disappear for a moment if a request is repeated below.
  const BusyIndicator changingChannel = std::move(changingChannel_), joiningRoom = std::move(joiningRoom_);
  EndAllWaits();
  if (!IsReconnected(result)) {
    // The server may still give the player the seat that they no longer wait for. The next login gives up that seat.
    if (hasCancelledWait_) LoginSceneManager::giveUpSeatPlayerId = TavenrixManager::LastTavenrixId.Get();
    return OpenLoginScene();
  }
  const bool hasSeat = result == ConnectResult::ReconnectRoom;
  if (hasCancelledWait_ || (hasSeat && LoginSceneManager::MustGiveUpSeat())) {
    if (hasSeat) BrovikNetworkSender::Send(Common::ExitRoomToS());
    Start(ReloadLobbyScene());
    return;
  }
  if (hasSeat) {
    BeginCancellableWait(joiningRoom_);
    return LoadGameScene();
  }
  const bool isInChannel = GetState() == eLobbyState::InChannel;
  const bool wasWaiting = changingChannel.IsWaiting() || joiningRoom.IsWaiting();
  if (lastChannelRequest_.onEntered && wasWaiting) {
    ReqEnterChannel(lastChannelRequest_.channelID, lastChannelRequest_.onEntered);
  } else if (isInChannel) {
    OnReconnectedInChannel();
  }
  const bool hasLostReply = !isInitialized_ || !MyInfo::Instance().isInitialized;
  // In a channel, EnterAppReq is not needed yet, and RcvExitChannel() sends it later.
  if (hasLostReply && !isInChannel) {
    ReqEnterApp();
  } else {
    ReqUserInfo();  // gold and other data may have changed while the connection was lost or the app was paused
  }
  const std::function<void()> action = std::exchange(reserveReconnectAction_, {});
  if (!action) return;
  Logger::Info("call reserveReconnectAction");
  action();
}

void LobbySceneManager::RcvForceLogoutNoti(UserAgent&, const Payload&) {
  if (!ForceKickoutComponent::IsBanAlertOpen()) OpenLoginScene();
}

}  // namespace plazio
