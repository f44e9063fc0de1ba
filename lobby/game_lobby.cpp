#include "lobby/game_lobby.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/times.h"
#include "lobby/top_popup.h"
#include "session/account_popups.h"

namespace plazio {

COMPONENT(GameLobbySceneManager)

void GameLobbySceneManager::OnActive() {
  LobbySceneManager::OnActive();
  ListenUntilInactive(MyInfo::Instance().changed, &GameLobbySceneManager::LoadChannelsAndRankingOnce);
}

void GameLobbySceneManager::OnFirstFrame() {
  LobbySceneManager::OnFirstFrame();
  // In other states, entering the app or a channel requests the popups.
  if (GetState() == eLobbyState::InLobby) GetTopPopup();
}

// ---- display ---------------------------------------------------------------------------------------
void GameLobbySceneManager::ShowGameModeUI() {
  lobbyRoot_->SetActive(false);
  channelRoot_->SetActive(false);
  channelListUI_->object.SetActive(false);
  SetQuickPlayVisible(false);
  gameModeSelectUI_->Show();
}

void GameLobbySceneManager::ShowInLobbyUI() {
  ApplyGameStyles();
  changeMode_->SetActive(BaseGameOf(GameModeManager::GetCurrentGameMode()) == GameType::Tienlen);
  gameModeSelectUI_->Hide();
  lobbyRoot_->SetActive(true);
  channelRoot_->SetActive(false);
  channelListUI_->object.SetActive(true);
  channelListUI_->LocalizeText();
  channelListUI_->SetCurrentChannel(int(ChannelType::None), /*channelNo=*/0);
  SetQuickPlayVisible(true);
  if (MyInfo::Instance().isInitialized) LoadChannelsAndRanking();
}

void GameLobbySceneManager::SetQuickPlayVisible(bool isVisible) {
  quickPlay_->SetActive(isVisible);
  quickPlaySpace_->SetActive(isVisible);
}

void GameLobbySceneManager::LoadChannelsAndRanking() {
  hasRequestedChannels_ = true;
  channelListUI_->SetInfo();
  friendRankingReloadRequested();
}

void GameLobbySceneManager::LoadChannelsAndRankingOnce() {
  if (MyInfo::Instance().isInitialized && !hasRequestedChannels_ && channelListUI_->IsActive())
    LoadChannelsAndRanking();
}

void GameLobbySceneManager::ShowInChannelUI() {
  // After a table, the new scene shows nothing yet. ShowInLobbyUI() shows and loads the list of channels.
  if (!channelRoot_->IsActiveSelf() && !lobbyRoot_->IsActiveSelf()) ShowInLobbyUI();
  lobbyRoot_->SetActive(false);
  channelRoot_->SetActive(true);
  changeMode_->SetActive(false);
}

void GameLobbySceneManager::OnBtnChangeMode() {
  SetState(eLobbyState::Space, "OnBtnChangeMode");
  ShowGameModeUI();
}

// ---- channels --------------------------------------------------------------------------------------
void GameLobbySceneManager::OnReturnedFromTable() {
  ShowInChannelUI();
  ReqUserInfo();
  ReqEnterChannel("");  // returns to the channel that the player was in before the game
}

void GameLobbySceneManager::OnChannelEntered(const Common::EnterChannelToC& reply) {
  ShowInChannelUI();
  channelListUI_->SetCurrentChannel(reply.channel_type(), reply.channel_no());
  roomListUI_->SetInfo(reply);
  channelEntered(reply);
  TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Channel);
  ShowReserveMessagePopup();  // for example why the player had to leave the table
}

void GameLobbySceneManager::JoinAnyRoom(const Common::EnterChannelToC& channel) {
  constexpr int roomType = 3, bettingRule = 1;  // the same for every game, although their meaning differs
  if (channel.seed_money_list().empty()) return;
  const int64_t lowestStake = channel.seed_money_list(0);
  ReqAutoJoinRoom(lowestStake, roomType, bettingRule);
}

void GameLobbySceneManager::AcceptInvitation(const Common::PlayerInviteToC& invitation) {
  if (!invitation.room_id().empty()) ReqJoinRoom(invitation.room_id(), invitation.password());
}

void GameLobbySceneManager::OnBtnQuickPlay() {
  if (GetState() == eLobbyState::InChannel) return roomListUI_->OnBtnQuickPlay();
  const ChannelData* channel = channelListUI_->AffordableOrCheapestChannel();
  if (!channel) return LoadChannelsAndRanking();  // the list is still missing
  ReqEnterChannel(channel->channelID, [this](auto&) { roomListUI_->OnBtnQuickPlay(); });
}

void GameLobbySceneManager::RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string&,
                                            const Payload& payload) {
  if (result != AutoJoinRoomResultType::NOT_FOUND) return HandleJoinResult(payload, "AutoJoinRoomRes");
  joiningRoom_.End();
  roomListUI_->OnBtnCreateRoom();
}

// ---- the player's own data -------------------------------------------------------------------------
void GameLobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  const auto today = std::chrono::floor<std::chrono::days>(VietnamNow());
  auto reminder = CheckUnverifiedAcoount::Instance();
  if (reminder->isShowVerifiedToday || !PopupUnverifiedAccount::IsDue(reply.user_info(), today)) return;
  reminder->isShowVerifiedToday = true;
  PopupUtil::ShowPopup<PopupUnverifiedAccount>();
}

}  // namespace plazio
