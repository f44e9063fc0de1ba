// The rummy room: its state as sent by the server, and players who join or leave.
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/sound_manager.h"
#include "engine/screen/input.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/deck.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"
#include "games/rummy/network.h"
#include "games/rummy/panels.h"
#include "games/rummy/table.h"
#include "table/action_queue.h"
#include "table/popup_room_invite.h"
#include "toolkit/logger.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(RummyRoomType, MISSION_CHAIN, MISSION_UNCHAIN, UNMISSION_CHAIN, UNIMSSION_UNCHAIN)  // for the log

// ---- the whole room -----------------------------------------------------------------------------
bool RummyGameManager::SetRoomState(const Kimbo::RummyRoomStateInfo& info) {
  StopProcedure(/*isClear=*/true);
  Logger::Info("ActionQueue.KillAll()" + std::to_string(ActionQueue::AddedActionCount()));
  CancelEndOfHandSteps();
  SetMyInfoIfEmpty(info);
  const auto isOwn = [this](const Kimbo::RummyPlayerInfo& player) { return IsUser(player.playerid()); };
  if (std::ranges::none_of(info.rummyplayerinfo(), isOwn)) return false;
  isAbleToStart_ = info.gamestate() == Kimbo::WAITING;
  userState_ = Kimbo::WAIT;
  currentDiscardCard_ = nullptr;
  mustFindLastDiscard_ = true;
  roomType_ = static_cast<RummyRoomType>(info.roomtype());
  remainDeckCards_ = std::clamp(info.remaindeckcard(), 0, 52);
  drawTurnDuration_ = info.drawcardduration();
  discardTurnDuration_ = info.discardcardduration();
  missionMulti_ = info.missionmulti();
  Logger::Info("RoomType: " + ToString(roomType_));
  missionID_.clear();
  laydownedMelds_.clear();
  stolenCards_.clear();
  numberOfPlayingUser_ = 0;
  for (auto& player : info.rummyplayerinfo()) {
    if (player.playerstate() != Kimbo::WAIT) ++numberOfPlayingUser_;
    if (player.seatposition() == info.missionseat()) missionID_ = player.playerid();
    laydownedMelds_.insert(laydownedMelds_.end(), player.laiddownmeld().begin(), player.laiddownmeld().end());
    if (!isOwn(player)) continue;
    for (RummyCard card : player.stolencards()) {
      card.isStolenCard = false;  // as in DoPlayerStealCard
      stolenCards_.push_back(card);
    }
  }
  AddProc(ShowRoomState(info));
  return true;
}

void RummyGameManager::SetMyInfoIfEmpty(const Kimbo::RummyRoomStateInfo& info) {
  MyInfo& me = MyInfo::Instance();
  if (!me.PlazioID().empty() || me.UserID().empty()) return;
  for (auto& player : info.rummyplayerinfo()) {
    if (player.userid() != me.UserID()) continue;
    Logger::Info("SetUserInfo===>" + player.playerid());
    Common::UserInfo record;
    record.set_user_id(me.UserID());
    record.set_plazio_id(player.playerid());
    record.set_nickname(player.nickname());
    record.set_photo_path(player.avatarurl());
    record.mutable_currency_info()->set_game_money(player.money());
    me.SetUserInfo(record);
  }
}

bool RummyGameManager::UpdateRoomState(const Kimbo::RummyGetRoomStateRes& data) {
  if (data.result() == Kimbo::RummyGetRoomStateRes::ERROR) return false;
  const bool isSeated = SetRoomState(data.roomstate());
  if (!isSeated) return false;
  AddProc(ShowOwnCards(data.handinfo()));
  return true;
}

bool RummyGameManager::UpdateRoomState(const Kimbo::RummyRoomStateNoti& data) {
  const bool isSeated = SetRoomState(data.roominfo());
  if (!isSeated) return false;
  AddProc(PlayOwnGreeting());
  return true;
}

Routine RummyGameManager::ShowRoomState(Kimbo::RummyRoomStateInfo info) {
  HideResult();
  Table().UpdateRoomState(info);
  RummyDeckController::Share()->UpdateRemainCards(remainDeckCards_);
  RummyDeckController::Share()->SetGlowEffect(false);
  RummyMenuPanel::Share()->SetRoomInfo(info);
  const PlayerCanvasUI* own = GetPlayerUI(Table().GetUserSeatPosition());
  if (own && own->player.isExitReserve) RummyMenuPanel::Share()->ShowExitButton(/*isReserve=*/true);
  ChatManagerCanvasUI::Instance()->ChatRequest = this;
  Refresh();
  co_return;
}

Routine RummyGameManager::ShowOwnCards(Kimbo::RummyPlayerHandInfo hand) {
  RummySeatController& seat = Table().GetUserSeat();
  // SetCards replaces the cards that the local player already sees. Taps on the new ones must count immediately.
  if (seat.Hand().GetNumberOfCardsInHand()) AcceptTapsAtNewPositions(/*forSeconds=*/0.3);
  seat.SetCards({hand.cards().begin(), hand.cards().end()}, {hand.blockedmelds().begin(), hand.blockedmelds().end()});
  Refresh();
  co_return;
}

Routine RummyGameManager::PlayOwnGreeting() {
  PlayRandomVoice(GetPlazioID(), {"001", "002"});
  co_return;
}

void RummyGameManager::UpdateInviteButtonAndPopup() {
  RummyMenuPanel::Share()->EnableInviteButton(Table().IsUserHost() && !Table().IsFull());
  if (Table().IsFull()) PopupRoomInvite::CloseIfOpen();
}

void RummyGameManager::Refresh() {
  RummyActionButtonsController::Share()->UpdatePlayerActionButtons();
  std::string status;
  if (userState_ == Kimbo::WAIT && !IsHandOrResultShown()) {
    // Null after the local player has entered the room, because the room's state does not say who may start. Then the
    // status can only say that more players may join.
    const Kimbo::RummyPlayerInfo* starter = Table().GetPlayerInfo(starterID_);
    if (!Table().IsHaveEnoughtPlayer() || (!starter && !Table().IsFull())) {
      status = Translate("@Table_WaitPlayers");
    } else if (starter && !IsUserStarter()) {
      status = Format(Translate("@Table_WaitStart"), PlayerText(starter->nickname()));
    }
  }
  RummyMenuPanel::Share()->ShowStatus(status);
}

// ---- other players ------------------------------------------------------------------------------
Routine RummyGameManager::DoPlayerJoin(Kimbo::RummyPlayerJoinNoti data) {
  const Kimbo::RummyPlayerInfo& player = data.rummyplayerinfo();
  if (!Table().IsHaveEnoughtPlayer()) starterID_ = GetPlazioID();  // the local player was alone
  Table().UpdateSeatByInfo(player.seatposition(), &player);
  UpdateInviteButtonAndPopup();
  if (userState_ == Kimbo::WAIT && !IsHandOrResultShown() && !IsUser(player.playerid())) isAbleToStart_ = true;
  Refresh();
  SoundManager::PlaySound("1002");  // somebody sits down
  co_return;
}

Routine RummyGameManager::FreeSeatAfterResult(int seat) {
  while (!IsResultOver()) co_await NextFrame();
  Table().UpdateSeatByInfo(seat, /*info=*/nullptr);
  UpdateInviteButtonAndPopup();
  if (!Table().IsHaveEnoughtPlayer()) starterID_ = GetPlazioID();
  Refresh();
}

Routine RummyGameManager::DoPlayerLeave(Kimbo::RummyPlayerLeaveNoti data) {
  co_await FreeSeatAfterResult(data.seatposition());
}

Routine RummyGameManager::ShowDisconnected(int seat, bool isDisconnect) {
  Table().UpdateDisconnectMark(seat, isDisconnect);
  co_return;
}

Routine RummyGameManager::ShowLeaveRequest(int seat, bool isReserve) {
  Table().UpdateRequestToLeaveMark(seat, isReserve);
  if (IsUser(seat)) RummyMenuPanel::Share()->ShowExitButton(isReserve);
  co_return;
}

Routine RummyGameManager::Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) {
  Table().UpdateHostMark(hostIndex);
  co_await FreeSeatAfterResult(seat);
  if (Table().GetPlayerInfo(starterID_)) co_return;
  starterID_ = Table().GetPlayerID(bossIndex);  // the player who left would have started the next hand
  Refresh();
}

void RummyGameManager::AIOKickOutPlayer() {
  if (IsTableSceneOpen()) RummyMenuPanel::Share()->KickOutUserAction();
}

// ---- the local player's seat ---------------------------------------------------------------------
bool RummyGameManager::IsUser(int seatPos) const { return seatPos == Table().GetUserSeatPosition(); }

PlayerCanvasUI* RummyGameManager::GetPlayerUI(int seat) const {
  return IsTableSceneOpen() && Table().GetPlayerInfo(seat) ? &Table().GetSeatOnTable(seat).GetPlayerUI() : nullptr;
}

bool RummyGameManager::IsResultOver() const { return GameTime() >= resultEndsAt_; }

void RummyGameManager::LeaveRoom() {
  StopProcedure(/*isClear=*/true);
  CancelEndOfHandSteps();
  starterID_.clear();
  currentTurnPlayerID_.clear();
}

void RummyGameManager::OnPause(bool isPaused) {
  if (!isPaused || !IsTableSceneOpen()) return;
  StopProcedure(/*isClear=*/true);
  RummyNetwork::SendExitRoom(/*isPause=*/true);  // the player keeps the seat
}

}  // namespace plazio
