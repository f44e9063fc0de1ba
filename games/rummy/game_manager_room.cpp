// The rummy room: its state as the server tells it, who comes and who goes.
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/remote_config.h"
#include "core/sound_manager.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/deck.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/network.h"
#include "games/rummy/panels.h"
#include "games/rummy/table.h"
#include "table/procedure_manager.h"

namespace plazio {

static RummyTableController& Table() { return *RummyTableController::Share(); }

// ---- the whole room -----------------------------------------------------------------------------
void RummyGameManager::SetRoomState(const Kimbo::RummyRoomStateInfo& info) {
  KillSteps();
  CancelLater();
  FillUserRecord(info);
  hasRoomState_ = true;
  isAbleToStart_ = false;
  userState = Kimbo::WAIT;
  currentDiscardCard = nullptr;
  roomType = static_cast<RummyRoomType>(info.roomtype());
  remainDeckCards = info.remaindeckcard();
  drawTurnDuration_ = info.drawcardduration();
  discardTurnDuration_ = info.discardcardduration();
  missionMulti = info.missionmulti();
  missionID.clear();
  laydownedMelds.clear();
  stolenCards.clear();
  numberOfPlayingUser = 0;
  for (auto& player : info.rummyplayerinfo()) {
    numberOfPlayingUser += player.playerstate() != Kimbo::WAIT;
    if (player.seatposition() == info.missionseat()) missionID = player.playerid();
    laydownedMelds.insert(laydownedMelds.end(), player.laiddownmeld().begin(), player.laiddownmeld().end());
    if (!IsUser(player.playerid())) continue;
    for (RummyCard card : player.stolencards()) {
      card.isStolenCard = false;
      stolenCards.push_back(card);
    }
  }
  Add(ShowRoomState(info));
}

// He may come straight from his sign-in, before the lobby has told who he is.
void RummyGameManager::FillUserRecord(const Kimbo::RummyRoomStateInfo& info) {
  MyInfo& me = MyInfo::Instance();
  if (!me.PlazioID().empty() || me.UserID().empty()) return;
  for (auto& player : info.rummyplayerinfo()) {
    if (player.userid() != me.UserID()) continue;
    Common::UserInfo record;
    record.set_user_id(me.UserID());
    record.set_plazio_id(player.playerid());
    record.set_nickname(player.nickname());
    record.set_photo_path(player.avatarurl());
    record.mutable_currency_info()->set_game_money(player.money());
    me.SetUserInfo(record);
  }
}

void RummyGameManager::UpdateRoomState(const Kimbo::RummyGetRoomStateRes& data) {
  SetRoomState(data.roomstate());
  Add(ShowOwnHand(data.handinfo()));
}

void RummyGameManager::UpdateRoomState(const Kimbo::RummyRoomStateNoti& data) {
  SetRoomState(data.roominfo());
  Add(Greet());
}

Routine RummyGameManager::ShowRoomState(Kimbo::RummyRoomStateInfo info) {
  ClearEffects();
  Table().UpdateRoomState(info);
  RummyDeckController::Share()->UpdateRemainCards(remainDeckCards);
  RummyDeckController::Share()->SetGlowEffect(false);
  RummyMenuPanel::Share()->SetRoomInfo(info);
  ChatManagerCanvasUI::Instance()->ChatRequest = this;
  Refresh();
  co_return;
}

Routine RummyGameManager::ShowOwnHand(Kimbo::RummyPlayerHandInfo hand) {
  Table().GetUserSeat().SetCards({hand.cards().begin(), hand.cards().end()},
                                 {hand.blockedmelds().begin(), hand.blockedmelds().end()});
  Refresh();
  co_return;
}

Routine RummyGameManager::Greet() {
  PlayVoice(GetPlazioID(), {"001", "002"});
  co_return;
}

void RummyGameManager::RefreshInviteButton() {
  RummyMenuPanel::Share()->AllowInvite(Table().IsUserHost() && !Table().IsFull());
}

void RummyGameManager::Refresh() {
  RummyActionButtonsController::Share()->UpdatePlayerActionButtons();
  std::string waitsFor;
  if (userState == Kimbo::WAIT && !IsGameRunning()) {
    const Kimbo::RummyPlayerInfo* starter = Table().GetPlayerInfo(starterID);
    if (!Table().IsHaveEnoughtPlayer()) {
      waitsFor = Translate("@Table_WaitPlayers");
    } else if (starter && !IsUser(starterID)) {
      waitsFor = Format(Translate("@Table_WaitStart"), PlayerText(starter->nickname()));
    }
  }
  RummyMenuPanel::Share()->ShowStatus(waitsFor);
}

// ---- others -------------------------------------------------------------------------------------
Routine RummyGameManager::DoPlayerJoin(Kimbo::RummyPlayerJoinNoti data) {
  const Kimbo::RummyPlayerInfo& player = data.rummyplayerinfo();
  if (!Table().IsHaveEnoughtPlayer()) starterID = GetPlazioID();  // he was alone
  Table().UpdateSeatByInfo(player.seatposition(), &player);
  RefreshInviteButton();
  if (userState == Kimbo::WAIT && !IsUser(player.playerid())) isAbleToStart_ = true;
  Refresh();
  SoundManager::PlaySound("1002");
  co_return;
}

Routine RummyGameManager::DoPlayerLeave(Kimbo::RummyPlayerLeaveNoti data) {
  Table().UpdateSeatByInfo(data.seatposition(), nullptr);
  RefreshInviteButton();
  if (!Table().IsHaveEnoughtPlayer()) starterID = GetPlazioID();
  Refresh();
  co_return;
}

Routine RummyGameManager::DoDisconnectRoom(Common::DisconnectRoomToC data) {
  Table().UpdateDisconnectMark(data.seat_index(), data.is_disconnect());
  co_return;
}

enum { Left = 1, Reserved = 2, Stays = 3, NoMoney = 4 };  // how a player goes

Routine RummyGameManager::DoExitRoom(Common::ExitRoomToC data) {
  const int seat = data.seat_index(), how = data.exit_type();
  if (how == Reserved || how == Stays) {
    Table().UpdateRequestToLeaveMark(seat, how == Reserved);
    if (seat == Table().GetUserSeatPosition()) RummyMenuPanel::Share()->ShowExitButton(how == Reserved);
  } else if (how == Left || how == NoMoney) {
    if (seat == Table().GetUserSeatPosition()) {
      BrovikNetworkSender::Send(Common::ExitChannelToS());
      LeaveRoom();
      ProcedureManager::ExitRoom(ProcedureManager::Return::InChannel);
      co_return;
    }
    Table().UpdateSeatByInfo(seat, nullptr);
    Table().UpdateHostMark(data.room_owner_seat_index());
    RefreshInviteButton();
    if (!Table().IsHaveEnoughtPlayer()) starterID = GetPlazioID();
    Refresh();
  }
}

// ---- what players say ---------------------------------------------------------------------------
void RummyGameManager::RequestEmoticon(int index) {
  Common::EmoticonToS message;
  message.set_emoticon_type(index);
  BrovikNetworkSender::Send(message);
}

void RummyGameManager::RequestChat(const std::string& text) {
  Common::ChatMessageToS message;
  message.set_message(QuenvarConfigData::Instance().CheckForbiddenWords(text));
  BrovikNetworkSender::Send(message);
}

Routine RummyGameManager::DoChatMessage(Common::ChatMessageToC data) {
  const Kimbo::RummyPlayerInfo* player = Table().GetPlayerInfo(data.seat_index());
  if (!player) co_return;
  ChatManagerCanvasUI::Instance()->ShowChatMessage(player->nickname(), data.message());
  ChatManagerCanvasUI::Instance()->ShowBubbleChat(data.message(), data.seat_index());
  SoundManager::PlaySound("e_Chat");
}

Routine RummyGameManager::DoEmoticon(Common::EmoticonToC data) {
  ChatManagerCanvasUI::Instance()->ShowBubbleEmoticon(data.emoticon_type(), data.seat_index());
  co_return;
}

Routine RummyGameManager::DoExpressFeeling(Common::ExpressFeelingToC data) {
  ChatManagerCanvasUI::Instance()->ShowExpressFeeling(data.feeling_type(), data.from_seat_index(),
                                                      data.to_seat_index());
  co_return;
}

// ---- away and back ------------------------------------------------------------------------------
void RummyGameManager::LeaveRoom() {
  KillSteps();
  CancelLater();
  hasRoomState_ = false;
  starterID.clear();
  currentTurnPlayerID.clear();
}

void RummyGameManager::OnRejoinRoom() {
  KillSteps();
  RummyNetwork::RequestRoomState();
}

void RummyGameManager::OnPause(bool isPaused) {
  if (!isPaused || !IsAtTable()) return;
  KillSteps();
  RummyNetwork::RequestExitRoom(true);
}

}  // namespace plazio
