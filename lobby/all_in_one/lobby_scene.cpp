#include "lobby/all_in_one/lobby_scene.h"

#include <boost/algorithm/string/predicate.hpp>

#include "core/game_downloads.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/all_in_one/select_game_type.h"
#include "lobby/popup_invite_game.h"
#include "lobby/top_popup.h"
#include "session/kick_out.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"

namespace plazio {

COMPONENT(AllInOneLobbySceneManager)
BOOST_DESCRIBE_ENUM(AutoJoinRoomResultType, CREATE, JOIN, NOT_FOUND)  // for the log

// Returns whether the product is an app for a single game. Such an app can also use this lobby.
static bool IsSingleGameBuild() { return AllinOneAssetBundleManager::GetGameTypeFollowProductName() != GameType::AIO; }

void AllInOneLobbySceneManager::AwakeEx() {
  LobbySceneManager::AwakeEx();
  const bool isDownloaded =
      AllinOneAssetBundleManager::GetInstance()->DidDownloadGame(GameModeManager::GetCurrentGameMode());
  const bool hasEnteredLobby = GetState() != eLobbyState::Space;
  loadingPage_->SetActive(!hasEnteredLobby && !isDownloaded);
  UpdateProgress(0);
  FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "First Launch");
}

void AllInOneLobbySceneManager::OnActive() {
  LobbySceneManager::OnActive();
  ListenUntilInactive(MyInfo::Instance().changed, &AllInOneLobbySceneManager::CheckGuestNoti);
  ListenUntilInactive(MyInfo::Instance().changed, &AllInOneLobbySceneManager::ScheduleLowGoldCheck);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &AllInOneLobbySceneManager::RcvEnterGame));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &AllInOneLobbySceneManager::RcvExitLobby));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &AllInOneLobbySceneManager::RcvPlayerInvite));
}

void AllInOneLobbySceneManager::OnFirstFrame() {
  ApplyGameStyles();
  CheckGuestNoti();
  const std::string bonus = QuenvarConfigData::Instance().GetClientText("shopBonusGold");
  shopBonusGold_->text = "+" + (bonus.empty() ? "100" : bonus) + "%";
  if (GetState() == eLobbyState::InLobby) {  // back from a table, so the player is in the app already
    isInitialized_ = true;
    // "First Launch" is a fixed text, also for a return from a table.
    FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "First Launch");
  }
  LobbySceneManager::OnFirstFrame();
  if (loadingPage_->IsActive()) enteringAppOrLobby_.End();  // the busy overlay would hide the loading page
}

// ---- display ---------------------------------------------------------------------------------------
void AllInOneLobbySceneManager::ShowGameModeUI() {
  gameModeSelectUI_->Hide();
  channelListUI_->object.SetActive(false);
}

void AllInOneLobbySceneManager::ShowInLobbyUI() {
  const bool hasNoGame = GameModeManager::GetCurrentGameMode() == GameType::AIO;
  gameModeSelectUI_->Hide();
  channelListUI_->object.SetActive(!hasNoGame);
  if (hasNoGame) return gameModeSelectUI_->Show();
  ApplyGameStyles();
  channelListUI_->LocalizeText();
  auto* typeButtons = channelListUI_->object.GetInTree<AIOSelectGameType>();
  if (typeButtons) typeButtons->ResetRadioButton();
  channelListUI_->ResetData();
}

void AllInOneLobbySceneManager::OnReturnedFromTable() {
  isInitialized_ = true;
  hasJustEnteredLobby_ = true;
  ReqUserInfo();  // the gold may have changed after the player left the table
  ChangeStateInLobby();
  ShowReserveMessagePopup();
}

void AllInOneLobbySceneManager::OnReceiveEscape() {
  if (loadingPage_->IsActive()) return;
  if (lobbyRoot_->IsActive()) return SetNewsPanelOpen(false);  // lobbyRoot_ is the news panel
  Logger::Info("1 ---------> " + ToString(GetState()));
  if (GetState() == eLobbyState::InChannel) return ReqLeaveChannel();
  if (GetState() != eLobbyState::InLobby) return LobbySceneManager::OnReceiveEscape();
  if (IsSingleGameBuild() || GameModeManager::GetCurrentGameMode() == GameType::AIO) return ShowGameEndPopup();
  GameModeManager::Instance()->SetGameType(GameType::AIO);
  ShowGameModeUI();
  ReqEnterApp();  // RcvEnterApp() then requests the lobby in which the player chooses a game
}

// ---- entering the app and a lobby ------------------------------------------------------------------
void AllInOneLobbySceneManager::RcvEnterApp(const Common::EnterAppRes& reply) {
  Logger::Info("<Color=red>RcvEnterApp </Color>");
  LobbySceneManager::RcvEnterApp(reply);
  ReqUserInfo();
  auto bundles = AllinOneAssetBundleManager::GetInstance();
  const GameType game = GameModeManager::GetCurrentGameMode();
  if (bundles->DidDownloadGame(game)) return ReqEnterLobby(game);
  // The player enters the lobby even if the download fails.
  Download(AllinOneAssetBundleManager::GetGameTypeFollowProductName(), [this](bool) { FinishDownloadAsset(); });
}

void AllInOneLobbySceneManager::GetTopPopup() {
  if (!IsSingleGameBuild()) return LobbySceneManager::GetTopPopup();
  if (GetState() == eLobbyState::InLobby) TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Channel);
}

void AllInOneLobbySceneManager::Download(GameType game, std::function<void(bool)> onFinished) {
  loadingPage_->SetActive(true);
  AllinOneAssetBundleManager::GetInstance()->DownloadGameScene(
      game, WhileAlive([this](float fraction) { UpdateProgress(fraction); }), WhileAlive(std::move(onFinished)));
}

void AllInOneLobbySceneManager::UpdateProgress(float fraction) {
  progressLabel_->text = std::to_string(std::lrint(fraction * 100)) + "%";
  progressSprite_->amount = fraction;
}

void AllInOneLobbySceneManager::FinishDownloadAsset() {
  gameModeSelectUI_->OnSelectGame(AllinOneAssetBundleManager::GetGameTypeFollowProductName());
}

void AllInOneLobbySceneManager::ReqEnterLobby(GameType game) {
  if (enteringAppOrLobby_.IsWaiting()) return;  // after a lost connection, several functions may request the lobby
  BeginCancellableWait(enteringAppOrLobby_);
  requestedLobby_ = game;
  LobbySceneManager::ReqEnterLobby(game);
}

void AllInOneLobbySceneManager::RcvEnterLobby(const Common::EnterLobbyRes& reply) {
  LobbySceneManager::RcvEnterLobby(reply);
  enteringAppOrLobby_.End();
  requestedLobby_.reset();
  loadingPage_->SetActive(false);
  TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Channel);
  if (reply.result() == Common::EnterLobbyRes::SUCCESS) {
    chatManager_->ClearChatMessage();
    isChangingTienlenGameType_ = false;
    gameBeforeInvitation_.reset();
    *currentLobbyID_ = reply.lobby_id();
    TavenrixManager::LastLocationUser.Set(reply.lobby_id());
    const GameType game = FindGameType(reply.lobby_id());
    SetGameAndShowLobby(game == GameType::None ? GameType::AIO : game);
  } else {
    Logger::Error("EnterLobbyRes result = " + PascalCaseEnumName(reply.result()));
    const bool isFull = reply.result() == Common::EnterLobbyRes::LOBBY_IS_FULL;
    const bool wasChangingMode = CancelTienlenModeChange();
    const bool hasLeftLobby = wasChangingMode;  // such a change begins with leaving the previous lobby
    auto returnToLobby = WhileAlive([this, hasLeftLobby] {
      const bool showsLobby = channelListUI_->IsActive() || gameModeSelectUI_->IsActive();
      if (!showsLobby) return ReqEnterLobby(GameType::AIO);
      if (!hasLeftLobby) return;  // the player is still in the previous lobby
      ShowGameModeUI();           // hides the previous lobby until the player is in a lobby again
      RequestCurrentGameLobby();
    });
    PopupUtil::ShowAlert(Translate(isFull ? "@Lobby_Full" : "@Lobby_CommonErrorMessage"), returnToLobby);
  }
  hasJustEnteredLobby_ = true;
  ScheduleLowGoldCheck();
}

// RcvExitLobby() then enters the other lobby.
void AllInOneLobbySceneManager::ReqChangeTienlenGameType() {
  isChangingTienlenGameType_ = true;
  ReqLeaveLobby();
}

void AllInOneLobbySceneManager::ReqLeaveLobby() {
  Logger::Info("==============================ReqLeaveLobby==============================");
  BeginCancellableWait(enteringAppOrLobby_);
  requestedLobby_.reset();
  BrovikNetworkSender::Send(Common::ExitLobbyReq());
}

void AllInOneLobbySceneManager::RcvExitLobby(const Common::ExitLobbyRes& reply) {
  if (requestedLobby_) return;  // a lobby was requested again after a reconnect
  enteringAppOrLobby_.End();
  if (reply.result() != Common::ExitLobbyRes::SUCCESS) {
    CancelTienlenModeChange();
    return PopupUtil::ShowErrorAlert();
  }
  // The reply to an earlier EnterLobbyReq may have reset isChangingTienlenGameType_. The player left the lobby anyway,
  // so they enter it again.
  if (!isChangingTienlenGameType_) return RequestCurrentGameLobby();
  const bool isInFourPlayerLobby = GameModeManager::GetCurrentGameMode() == GameType::Tienlen;
  ReqEnterLobby(isInFourPlayerLobby ? GameType::TienlenVS : GameType::Tienlen);
}

bool AllInOneLobbySceneManager::CancelTienlenModeChange() {
  if (!isChangingTienlenGameType_) return false;
  isChangingTienlenGameType_ = false;
  channelListUI_->object.GetInTree<AIOSelectGameType>()->SelectDefaultMode();
  return true;
}

void AllInOneLobbySceneManager::OnReconnect(ConnectResult result) {
  Logger::Info("Reconnect--AIOLobbySceneManager: " + ToString(result));
  const bool hasLostLobbyReply = enteringAppOrLobby_.IsWaiting();
  channelListUI_->tapLimiter.AllowNextTap();
  // The player accepted an invitation to another game, but cancelled the wait. The server may have them in that game's
  // channel, but they return to the lobby of their previous game.
  if (hasCancelledWait_ && gameBeforeInvitation_) {
    GameModeManager::Instance()->SetGameType(*gameBeforeInvitation_);
    SetState(eLobbyState::InLobby, "GivenUp");
  }
  LobbySceneManager::OnReconnect(result);
  const bool isAtTable = result == ConnectResult::ReconnectRoom;
  if (!IsReconnected(result) || isAtTable || !isInitialized_ || !hasLostLobbyReply) return;
  const bool wasLeavingLobby = !requestedLobby_;
  // If a change of the mode was interrupted, the player first enters the previous lobby again. There,
  // ResetRadioButton() selects the chosen mode, which begins the change again.
  if (wasLeavingLobby) isChangingTienlenGameType_ = false;
  ReqEnterLobby(requestedLobby_.value_or(GameModeManager::GetCurrentGameMode()));
}

// ---- entering a channel and a room -----------------------------------------------------------------
void AllInOneLobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  Logger::Info(Format("RcvEnterChannel--->{0}--{1}", RequestedOrLastChannelId(), reply.channel_no()));
  TavenrixManager::LastLocationUser.Set(RequestedOrLastChannelId());
  LobbySceneManager::RcvEnterChannel(reply);
}

void AllInOneLobbySceneManager::HandleChannelRefusal(const std::string& reason, bool) {
  channelListUI_->tapLimiter.AllowNextTap();
  LobbySceneManager::HandleChannelRefusal(reason, /*isReturn=*/true);
  FacebookTrackingManager::LogCompleteJoinRoomEvent(RequestedOrLastChannelId(), reason, /*isFriendChannel=*/false);
}

void AllInOneLobbySceneManager::OnChannelEntered(const Common::EnterChannelToC&) {
  isJoiningAnyRoom_ = false;
  const GameType channelGame = FindGameType(LastChannelId.Get());
  const GameType currentGame = GameModeManager::GetCurrentGameMode();
  if (channelGame == GameType::None || channelGame == currentGame) return;
  if (!gameBeforeInvitation_) gameBeforeInvitation_ = currentGame;
  GameModeManager::Instance()->SetGameType(channelGame);
}

void AllInOneLobbySceneManager::AcceptInvitation(const Common::PlayerInviteToC& invitation) {
  ReqEnterChannel(invitation.channel_id(),
                  [this, invitation](auto&) { ReqJoinRoom(invitation.room_id(), invitation.password()); });
}

void AllInOneLobbySceneManager::LoadGameScene() {
  if (loadingPage_->IsActive()) return;  // the game is being downloaded
  // After an invitation or an update, the game may have to be downloaded first. The loading page shows the progress.
  const auto showProgress = [this](float fraction) {
    joiningRoom_.End();  // the busy overlay would hide the loading page
    loadingPage_->SetActive(true);
    UpdateProgress(fraction);
  };
  AllinOneAssetBundleManager::GetInstance()->SetProgressCallback(GameModeManager::GetCurrentGameMode(),
                                                                 WhileAlive(showProgress));
  LobbySceneManager::LoadGameScene();
}

void AllInOneLobbySceneManager::JoinAnyRoom(const Common::EnterChannelToC& channel) {
  // In the channel for friends, players only create rooms or follow invitations.
  if (channel.channel_type() == int(ChannelType::Friend)) return HandleJoinFailure(Translate("@Lobby_CreateRoomFail"));
  BeginCancellableWait(joiningRoom_);
  isJoiningAnyRoom_ = true;
  const GameType game = GameModeManager::GetCurrentGameMode();
  constexpr int64_t defaultStake = 10'000;  // if the channel does not have it, the server chooses another one
  Common::JoinRoomInfo room = MakeJoinInfo(defaultStake, AIOSelectGameType::GetGametype(game), int(BettingRule::Free));
  room.set_max_user(4);  // the seats of a new room, if the server has to create one
  UserAgent* user = BrovikNetworkSender::GetUserOrReconnect(room);
  if (user) user->AutoJoinRoom(CreatesRoomIfNoneFits(), GetGameIDString(game), Payload().Add(room));
  // "Success" only means that the request was sent.
  FacebookTrackingManager::LogCompleteJoinRoomEvent(LastChannelId.Get(), "Success", /*isFriendChannel=*/false);
}

Common::JoinRoomInfo AllInOneLobbySceneManager::MakeJoinInfo(int64_t stake, int roomType, int bettingRule) const {
  const GameType game = GameModeManager::GetCurrentGameMode();
  Logger::Info("AIO_______________ " + ToString(game));
  Common::JoinRoomInfo room = LobbySceneManager::MakeJoinInfo(stake, roomType, bettingRule);
  room.set_game_type(GetGameID(game));
  return room;
}

void AllInOneLobbySceneManager::ReqLeaveChannel() {
  Logger::Info("==============================ReqLeaveChannel==============================");
  SendExitChannel(SendMode::AfterPreviousReply);
}

void AllInOneLobbySceneManager::RcvExitChannel(const Common::ExitChannelToC& reply) {
  const bool hasLeft = reply.ret_code() == 0;
  FacebookTrackingManager::LogPlazioEvent("Leave Room", reply.channel_id(), /*changeValue=*/0, hasLeft);
  FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "Leave Room", /*changeValue=*/0, hasLeft);
  ShowReserveMessagePopup();
  if (hasLeft) TavenrixManager::LastLocationUser.Set(reply.channel_id());
  std::optional<GameType> previousGame;
  if (hasLeft) previousGame = std::exchange(gameBeforeInvitation_, {});
  if (previousGame) GameModeManager::Instance()->SetGameType(*previousGame);
  if (hasLeft && boost::icontains(reply.channel_id(), "lobby")) {  // the player was in no channel
    if (isLeavingChannel_) changingChannel_.End();
    isLeavingChannel_ = false;
    // The player had left the channel before, but the reply was lost.
    if (GetState() == eLobbyState::InChannel) SetState(eLobbyState::InLobby, "RcvExitChannel");
  } else {
    LobbySceneManager::RcvExitChannel(reply);
    if (hasLeft) TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Channel);
  }
  if (previousGame) RequestCurrentGameLobby();  // the server still has the player in the other game's lobby
}

void AllInOneLobbySceneManager::RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result,
                                                const std::string& roomId, const Payload& payload) {
  Logger::Info("RcvAutoJoinRoom---result: " + ToString(result));
  if (result == AutoJoinRoomResultType::NOT_FOUND) {
    joiningRoom_.End();
    return HandleJoinFailure(Translate("@Popup_NoEmptyRoom"));
  }
  const bool isNewRoom = !payload.GetPacket(WireName<Common::JoinRoomResult>());
  if (!isNewRoom) return HandleJoinResult(payload, "AutoJoinRoomRes");
  Logger::Info("RcvAutoJoinRoom redirect to RcvCreateRoom");
  RcvCreateRoom(user, /*result=*/true, roomId, payload);
}

std::string AllInOneLobbySceneManager::CreateRoomErrorText(const Common::CreateRoomResult& result) const {
  if (result.ret_code() != Common::CreateRoomResult::RET_NOT_ENOUGH_GOLD)
    return LobbySceneManager::CreateRoomErrorText(result);
  return Format(Translate("@PopupCreateRoom_RetNotEnoughGold"), MakeStringMoney(result.min_money()));
}

void AllInOneLobbySceneManager::HandleJoinFailure(const std::string& text) {
  loadingPage_->SetActive(false);
  channelListUI_->tapLimiter.AllowNextTap();
  if (isJoiningAnyRoom_) {  // leaves the channel now, not when the alert closes
    isJoiningAnyRoom_ = false;
    ReqExitChannel();
    return PopupUtil::ShowAlert(text);
  }
  PopupUtil::ShowAlert(text, [] {
    if (auto lobby = Instance()) lobby->ReqExitChannel();
  });
}

void AllInOneLobbySceneManager::RcvPlayerInvite(const Common::PlayerInviteToC& invitation) {
  PopupInviteGame::Open(invitation);
}

void AllInOneLobbySceneManager::RcvForceLogoutNoti(UserAgent&, const Payload& payload) {
  const bool showsReason = TrySignOutWithReason(payload, OpenLoginScene);
  if (!showsReason) return OpenLoginScene();
  SetState(eLobbyState::Space, "RcvForceLogoutNoti-AllInOneLobbySceneManager");
}

}  // namespace plazio
