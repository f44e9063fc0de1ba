#include "lobby/popup_invite_game.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(PopupInviteGame)

void PopupInviteGame::Open(const Common::PlayerInviteToC& invitation) {
  if (auto* previous = PopupUtil::FindPopup<PopupInviteGame>()) previous->Hide();
  if (auto* popup = PopupUtil::ShowPopup<PopupInviteGame>()) popup->SetData(invitation);
}

void PopupInviteGame::SetData(const Common::PlayerInviteToC& invitation) {
  invitation_ = invitation;
  message_->text = Format(Translate("@PopupInviteGame_Message"), PlayerText(invitation.reqeust_nickname()));
  const GameType channelGame = FindGameType(invitation.channel_id());
  const GameType game = channelGame == GameType::None ? GameModeManager::GetCurrentGameMode() : channelGame;
  game_->text = GetGameName(game);
  emblem_->picture = GameOf(game).emblemPicture;
  roomType_->text = GetRoomText(game, invitation.room_type());
  if (GameOf(game).roomOptions.hasBettingRule) {
    roomType_->text += " · " + GetString(ParseBettingRule(invitation.betting_rule()));
  }
  seedMoney_->text = ToMoneyString(invitation.seed_money());
}

void PopupInviteGame::OnBtnOK() {
  const Common::PlayerInviteToC invitation = invitation_;
  Hide();
  if (auto lobby = LobbySceneManager::Instance()) lobby->AcceptInvitation(invitation);
}

}  // namespace plazio
