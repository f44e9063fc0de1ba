#include "lobby/popup_invite_game.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(PopupInviteGame)

void PopupInviteGame::Open(const Common::PlayerInviteToC& invitation) {
  if (auto* old = PopupUtil::FindPopup<PopupInviteGame>()) old->Hide();
  if (auto* popup = PopupUtil::ShowPopup<PopupInviteGame>()) popup->SetData(invitation);
}

void PopupInviteGame::SetData(const Common::PlayerInviteToC& invitation) {
  invitation_ = invitation;
  message_->text = Format(Translate("@PopupInviteGame_Message"), PlayerText(invitation.reqeust_nickname()));
  const GameType channelGame = FindGameType(invitation.channel_id());
  const GameType game = channelGame == GameType::None ? GameModeManager::GetCurrentGameMode() : channelGame;
  game_->text = GetGameName(game);
  emblem_->picture = GameOf(game).emblem;
  const std::string rule = GetString(ParseBettingRule(invitation.betting_rule()));
  roomType_->text = GetRoomText(game, invitation.room_type()) + (GameOf(game).rooms.hasBettingRule ? " · " + rule : "");
  seedMoney_->text = ToMoneyString(invitation.seed_money());
}

void PopupInviteGame::OnBtnOK() {
  roomID_ = invitation_.room_id();
  password_ = invitation_.password();
  const std::string channel = invitation_.channel_id();
  Hide();
  auto lobby = LobbySceneManager::Instance();
  if (!lobby) return;
  if (AppBuild::UseAssetBundle) {
    IsJoiningFriendRoom = true;
    lobby->ReqEnterChannel(channel);
  } else if (!roomID_->empty()) {
    lobby->ReqJoinRoom(roomID_, password_);
  }
}

void PopupInviteGame::OnBtnCancle() {
  Hide();
  ResetState();
}

void PopupInviteGame::ResetState() {
  IsJoiningFriendRoom = false;
  password_->clear();
}

}  // namespace plazio
