#include "lobby/lobby_scene.h"

#include "core/all_in_one.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/label_style.h"
#include "core/money.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "lobby/top_popup.h"
#include "session/kick_out.h"
#include "session/network.h"
#include "toolkit/downloads.h"

namespace plazio {

COMPONENT(LobbySceneManager)

// ---- where the player is ---------------------------------------------------------------------------
void LobbySceneManager::SetState(eLobbyState state, const std::string& whereCall) {
  Logger::Info(Format("StageCall-->:{0}-----Stage: {1}", whereCall, boost::describe::enum_to_string(state, "")));
  *lobbyState_ = state;
}

void LobbySceneManager::BeginAfterLogin() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  if (game == GameType::Tienlen || game == GameType::TienlenVS) {
    SetState(eLobbyState::Space, "Login_Tienlen");
  } else if (AllinOneAssetBundleManager::UseAssetBundle) {
    SetState(eLobbyState::Space, "Login_UseAssetBundle");
  } else {
    SetState(eLobbyState::InLobby, "Login_Default");
  }
}

void LobbySceneManager::AddReserveMessagePopup(const std::string& text) { reservePopupMessages_->push_back(text); }

void LobbySceneManager::ShowReserveMessagePopup() {
  for (auto& text : std::exchange(*reservePopupMessages_, {})) {
    isSkipRankChangePopup = true;
    PopupUtil::Tell(text);
  }
}

// ---- the scene -------------------------------------------------------------------------------------
void LobbySceneManager::AwakeEx() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(true);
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
  Listen(ReconnectManager::enterLobby, &LobbySceneManager::EnterLobbyAgain);
  Listen(ReconnectManager::roomRefused, &LobbySceneManager::StopWaiting);
  Listen(ReconnectManager::exitChannel, &LobbySceneManager::ReqExitChannel);
  Listen(ForceKickoutComponent::stopRequests, &LobbySceneManager::StopRepeateLogic);

  Listen(backButton_->clicked, &LobbySceneManager::OnReceiveEscape);
  if (quickPlay_) Listen(quickPlay_->clicked, &LobbySceneManager::OnBtnQuickPlay);
  if (changeMode_) Listen(changeMode_->clicked, &LobbySceneManager::OnBtnChangeMode);
  SoundManager::PlaySound("LobbyBGM", true);
}

void LobbySceneManager::OnInactive() { SoundManager::Stop("LobbyBGM"); }

void LobbySceneManager::OnDestroyed() { Downloads::StopAllRequest(); }  // photos of rooms that nobody sees any more

void LobbySceneManager::OnPause(bool paused) { Stage::current->frameRate = paused ? 5 : 60; }

void LobbySceneManager::OnFirstFrame() {  // goes on where the player was
  switch (*lobbyState_) {
    case eLobbyState::Space: ShowGameModeUI(); return ReqEnterApp();
    case eLobbyState::InLobby: ShowInLobbyUI(); return EnterLobbyAgain();
    case eLobbyState::InChannel: return ReturnFromTable();
    case eLobbyState::InGame: return;
  }
}

void LobbySceneManager::ReturnFromTable() {
  ShowInChannelUI();
  ReqUserInfo();
  ReqEnterChannel("");
}

void LobbySceneManager::OnReceiveEscape() {
  if (*lobbyState_ == eLobbyState::InChannel) return ReqExitChannel();
  if (*lobbyState_ == eLobbyState::InGame) return;
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), Translate("@Popup_ApplicationQuit"), Translate("@Ui_Quit"), Translate("@Ui_Stay"),
      [] { Stage::current->Quit(); }, nullptr);
}

// ---- what shows ------------------------------------------------------------------------------------
void LobbySceneManager::ShowGameModeUI() {
  lobbyRoot_->SetActive(false);
  channelRoot_->SetActive(false);
  channelListUI_->object.SetActive(false);
  quickPlay_->object.SetActive(false);
  gameModeSelectUI_->Show();
}

void LobbySceneManager::LocalizeText() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  gameName_->text = GetGameName(game);
  if (auto styles = UILableStyleManager::Instance()) {  // a kept seat may have led him to another game
    styles->gameType = game;
    styles->NotifyChange();
  }
}

void LobbySceneManager::ShowInLobbyUI() {
  LocalizeText();
  const GameType game = GameModeManager::GetCurrentGameMode();
  changeMode_->object.SetActive(game == GameType::Tienlen || game == GameType::TienlenVS);
  gameModeSelectUI_->Hide();
  lobbyRoot_->SetActive(true);
  channelRoot_->SetActive(false);
  channelListUI_->object.SetActive(true);
  channelListUI_->ShowCurrent(int(ChannelType::None), 0);
  quickPlay_->object.SetActive(true);
  if (MyInfo::Instance().isInitialized) LoadChannels();  // their order depends on his gold
}

void LobbySceneManager::LoadChannels() {
  hasChannels_ = true;
  channelListUI_->SetInfo();
  friendsWanted();
}

void LobbySceneManager::ShowInChannelUI() {
  if (!channelRoot_->IsActiveSelf() && !lobbyRoot_->IsActiveSelf()) ShowInLobbyUI();  // straight from a table
  lobbyRoot_->SetActive(false);
  channelRoot_->SetActive(true);
  changeMode_->object.SetActive(false);
}

void LobbySceneManager::OnBtnChangeMode() {
  SetState(eLobbyState::Space, "OnBtnChangeMode");
  ShowGameModeUI();
}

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
  entering_.Begin();
  BrovikNetworkSender::Request(Common::EnterAppReq());
}

void LobbySceneManager::RcvEnterApp(const Common::EnterAppRes& reply) {
  ShowMessageLog(reply);
  appEntered();
  TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Home);
  ShowReserveMessagePopup();
  isInitialized_ = true;
  entering_.End();
}

void LobbySceneManager::EnterLobbyAgain() { ReqEnterLobby(GameModeManager::GetCurrentGameMode()); }

void LobbySceneManager::ReqEnterLobby(GameType game) { RequestLobby(game); }

void LobbySceneManager::RcvEnterLobby(const Common::EnterLobbyRes& reply) {
  ShowMessageLog(reply);
  ShowReserveMessagePopup();
}

// ---- channels --------------------------------------------------------------------------------------
void LobbySceneManager::ReqEnterChannel(const std::string& channelID) {
  changingChannel_.Begin();
  afterChannel_ = channelID.empty() ? Next::Stay : Next::AutoJoin;
  if (!channelID.empty()) *channelID_ = channelID;
  Common::EnterChannelToS request;
  request.set_channel_id(channelID);
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::RcvEnterChannel(const Common::EnterChannelToC& reply) {
  ShowMessageLog(reply);
  changingChannel_.End();
  isLeavingChannel_ = false;
  const Next next = std::exchange(afterChannel_, Next::Stay);
  if (reply.ret_code() != Common::EnterChannelToC::RET_OK) {
    RefuseChannel(reply, next == Next::Stay);
    return;
  }
  ShowInChannelUI();
  channelListUI_->ShowCurrent(reply.channel_type(), reply.channel_no());
  roomListUI_->SetInfo(reply);
  SetState(eLobbyState::InChannel, "EnterChannelToC");
  channelEntered(reply);
  TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Channel);
  ShowReserveMessagePopup();  // why he is back from his table
  if (next == Next::QuickPlay) return roomListUI_->OnBtnQuickPlay();
  if (next == Next::AutoJoin && !reply.seed_money_list().empty()) {
    ReqAutoJoinRoom(reply.seed_money_list(0), 3, 1);
  }
}

std::string LobbySceneManager::RefuseChannel(const Common::EnterChannelToC& reply, bool isReturn) {
  using Reply = Common::EnterChannelToC;
  std::string text = Translate("@Popup_ChannelRetFail");
  auto tellLimit = [&](const char* key, int64_t ChannelData::*limit) {
    auto channel = std::ranges::find(*listChannel, *channelID_, &ChannelData::channelID);
    if (channel != listChannel->end()) text = Format(Translate(key), MakeStringMoney((*channel).*limit));
  };
  auto tellAsItIs = [&](const char* words) {
    Logger::Error("EnterChannelToC RetCode = " + MemberName(reply.ret_code()));
    if (!AllinOneAssetBundleManager::UseAssetBundle) text = words;
  };
  switch (reply.ret_code()) {
    case Reply::RET_NO_MONEY: tellLimit("@Popup_JoinChannelMinMoney", &ChannelData::channelEnterMinMoney); break;
    case Reply::RET_EXCEED_MONEY: tellLimit("@Popup_JoinChannelMaxMoney", &ChannelData::channelEnterLimitMoney); break;
    case Reply::RET_CHANNEL_FULL: text = Translate("@Popup_ChannelFull"); break;
    case Reply::RET_CHANNEL_CLOSED:
      if (AllinOneAssetBundleManager::HasTable()) {
        tellAsItIs("KEnterChannelToC RetChannelClosed");
      } else {
        text = Translate("@Lobby_NoTable");
      }
      break;
    case Reply::RET_CHANNEL_NO_AUTHORITY: tellAsItIs("KEnterChannelToC RetChannelNoAuthority"); break;
    case Reply::RET_CHANNEL_FAILED: tellAsItIs("KEnterChannelToC RetChannelFailed"); break;
    default: break;
  }
  auto leave = [] {
    if (auto lobby = Instance()) lobby->ReqExitChannel();
  };
  const bool isNowhere = isReturn && *lobbyState_ == eLobbyState::InChannel;  // else he is still where he was
  PopupUtil::Tell(text, isNowhere ? leave : std::function<void()>());
  return text;
}

void LobbySceneManager::ReqExitChannel() {
  changingChannel_.Begin();
  isLeavingChannel_ = true;
  BrovikNetworkSender::Send(Common::ExitChannelToS());
}

void LobbySceneManager::RcvExitChannel(const Common::ExitChannelToC& reply) {
  ShowMessageLog(reply);
  if (!std::exchange(isLeavingChannel_, false)) return;  // a table has left it, and the player is back in it already
  changingChannel_.End();
  if (reply.ret_code() != 0) {
    Logger::Error("ExitChannelToC RetCode = " + std::to_string(reply.ret_code()));
    return PopupUtil::Tell(Translate("@Lobby_CommonErrorMessage"));
  }
  ShowInLobbyUI();
  if (!isInitialized_) ReqEnterApp();
  SetState(eLobbyState::InLobby, "RcvExitChannel");
}

void LobbySceneManager::OnBtnQuickPlay() {
  if (*lobbyState_ == eLobbyState::InChannel) return roomListUI_->OnBtnQuickPlay();
  const ChannelData* channel = channelListUI_->FirstOpenChannel();
  if (!channel) return LoadChannels();  // they have not come
  ReqEnterChannel(channel->channelID);
  afterChannel_ = Next::QuickPlay;
}

// ---- after a drop ----------------------------------------------------------------------------------
void LobbySceneManager::StopWaiting() {
  entering_.End();
  changingChannel_.End();
  joining_.End();
}

void LobbySceneManager::OnReconnect(ConnectResult result) {
  const bool isOnHisWay = changingChannel_.IsOn() && !isLeavingChannel_ && afterChannel_ != Next::Stay;
  StopWaiting();  // what was under way is lost
  switch (result) {
    case ConnectResult::OK:
    case ConnectResult::Reconnect:
    case ConnectResult::ReconnectLobby: break;
    case ConnectResult::ReconnectRoom: return LoadGameScene();
    default: return ToLogin();
  }
  const bool isInChannel = channelRoot_ && channelRoot_->IsActive();
  if (isInChannel) {
    ReqEnterChannel("");
  } else if (isOnHisWay) {
    ReqEnterChannel(*channelID_);
  }
  if (!isInChannel && (!isInitialized_ || !MyInfo::Instance().isInitialized)) {  // or the record that follows was lost
    ReqEnterApp();
  } else {
    hasRecord_ ? AskForCurrency() : ReqUserInfo();  // gold may have moved without an answer
  }
  if (auto action = std::exchange(reserveReconnectAction_, {})) action();
}

void LobbySceneManager::RcvForceLogoutNoti(UserAgent&, const Payload&) {
  if (!ForceKickoutComponent::IsTelling()) ToLogin();
}

void LobbySceneManager::ToLogin() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
  Stage::current->LoadScene(AllinOneAssetBundleManager::LoginScene());
}

}  // namespace plazio
