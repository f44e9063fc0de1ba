#include "games/maubinh/game_manager.h"

#include "core/localizing.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "engine/screen/input.h"
#include "games/maubinh/help.h"
#include "games/maubinh/network.h"
#include "session/kick_out.h"
#include "table/action_queue.h"
#include "table/closes_on_turn.h"
#include "table/popup_room_invite.h"

namespace plazio {

COMPONENT(MBGameManager)

static MBNetWork& Network() { return *MBNetWork::Instance(); }

void MBGameManager::OnActive() {
  ListenUntilInactive(
      arrange_->exchangeRequested.Add([](const auto& cards) { Network().RequestArrangementCardUpdate(cards); }));
  ListenUntilInactive(arrange_->submitRequested, &MBGameManager::RequestSubmitCards);
  ListenUntilInactive(arrange_->replyTimedOut, &MBGameManager::ReloadGame);
  if (auto visibility = WebGLVisibilityChangeEvent::Instance()) {
    ListenUntilInactive(visibility->onVisibilytyChange, &MBGameManager::OnVisibilityChange);
  }
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &MBGameManager::OnReconnect);
}

void MBGameManager::OnFirstFrame() {
  ChatManagerCanvasUI::Instance()->ChatRequest = *this;
  Input::current->isMultiTouchAllowed = false;  // only one card can be dragged at a time
}

void MBGameManager::OnInactive() {
  if (Input::current) Input::current->isMultiTouchAllowed = true;
}

// ---- the room -----------------------------------------------------------------------------------
namespace {
// Values of room_state().
enum TuvoRoomState { WAITTING = 10, PLAYING = 20, ARRANG = 50, RESULT = 300 };
}  // namespace

bool MBGameManager::IsRoomPlaying() const {
  return roomInfo_.room_state() == PLAYING || roomInfo_.room_state() == ARRANG;
}

void MBGameManager::UpdateRoomInfo(const Common::RoomInfoReply& reply) {
  Common::RoomInfoReply room = reply;
  roomInfo_ = room.room_info();
  controls_->UpdateRoomInfo(roomInfo_);
  if (roomInfo_.room_state() == RESULT) {  // the marks for "finished arranging" are no longer shown
    for (auto& player : *room.mutable_room_player_infos()) player.set_is_submit(false);
  }
  const bool isSeated = seatManager_->UpdateListPLayer(room.room_player_infos());
  const bool hasTimeLimit = roomInfo_.totaltime() > 0;
  if (!isSeated || !hasTimeLimit) {
    TableExitHooks::showInLobby("@Lobby_CommonErrorMessage");
    return RoomNetworkManager::Leave(ExitDestination::Channel);
  }
  seatManager_->SetHostIndex(roomInfo_.room_owner_seat_index());
  seatManager_->SetBossIndex(roomInfo_.boss_seat_index());
  if (IsRoomPlaying()) {
    controls_->ShowStartButton(false);
    RestoreCurrentHand();
  } else {
    CheckAbleToStart();
  }
  // Marks the button if the local player leaves after this hand.
  controls_->ShowExitButton(seatManager_->GetMySeat()->playerUI->player.isExitReserve);
  UpdateWaitingText();
  if (isInitScene) {
    PlayOwnGreeting();
    OpenHelpAutomatically();
  }
  Logger::Info("mb channel type :" + std::to_string(roomInfo_.channel_type()));
  // All players can invite until somebody joins or leaves. Then CheckAbleToInvite allows it only to the owner.
  controls_->ShowInviteButton(ChannelType(roomInfo_.channel_type()) == ChannelType::Friend);
}

void MBGameManager::PlayOwnGreeting() {
  SoundManager::PlaySound("e_In");
  SoundManager::PlaySound(seatManager_->GetMySeat()->IsWoman() ? "W_1_1" : "M_1_1");
}

void MBGameManager::OpenHelpAutomatically() {
  // After a restart of the app, the local player may return to a hand in progress. The help would cover the cards.
  const bool isInGame = IsRoomPlaying() && seatManager_->GetMySeat()->IsPlaying();
  if (!isInGame && HelpPopup::IsAutoOpenEnabled(HELP_POPUP_NOT_SHOW_KEY)) PopupUtil::ShowPopup<PopupTuvoHelp>();
}

bool MBGameManager::AreCardsOnTable() const {
  // Searches the whole seat, because revealed cards leave their slots.
  const auto hasCards = [](const Ref<MBSeatController>& seat) {
    return seat->object.GetInTree<MBCardView>() != nullptr;
  };
  return std::ranges::any_of(seatManager_->listSeatController, hasCards);
}

void MBGameManager::RestoreCurrentHand() {
  if (AreCardsOnTable()) return;  // the server sent the room info again
  const MBSeatController& own = *seatManager_->GetMySeat();
  if (!own.IsPlaying()) return deckController_->DealCardToPlayingPlayer(/*myCards=*/nullptr);
  const CardList cards = MBCardArrangement(own.PlayerInfo->hand_cards()).GetListCard();
  deckController_->DealCardToPlayingPlayer(&cards);
}

void MBGameManager::CheckAbleToStart() {
  const bool isBoss = roomInfo_.boss_seat_index() == seatManager_->GetMySeatIndex();
  if (!isBoss || !seatManager_->IsAbleToPlay()) controls_->ShowStartButton(false);
}

void MBGameManager::CheckAbleToInvite() {
  const int maxPlayers = roomInfo_.maxplayer();  // 0 if the server did not send it
  const bool isFull = maxPlayers > 0 ? seatManager_->PlayerCount() >= maxPlayers : seatManager_->IsFull();
  controls_->ShowInviteButton(ChannelType(roomInfo_.channel_type()) == ChannelType::Friend &&
                              roomInfo_.room_owner_seat_index() == seatManager_->GetMySeatIndex() && !isFull);
  if (isFull) PopupRoomInvite::CloseIfOpen();
}

void MBGameManager::AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added) {
  ActionQueue::AddAction(WhileAlive([this, info = added.room_player_info()](auto finished) {
    seatManager_->AddPlayerToRoom(info);
    CheckAbleToInvite();
    if (!IsRoomPlaying()) CheckAbleToStart();
    UpdateWaitingText();
    finished();
  }));
}

Routine MBGameManager::Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) {
  seatManager_->SetBossIndex(bossIndex);
  seatManager_->SetHostIndex(hostIndex);
  roomInfo_.set_boss_seat_index(bossIndex);
  roomInfo_.set_room_owner_seat_index(hostIndex);
  seatManager_->RemovePlayer(seat);
  CheckAbleToInvite();
  CheckAbleToStart();
  UpdateWaitingText();
  co_return;
}

void MBGameManager::ExitReservePlayer(int seat, bool isReserve) {
  RunWhenSeated({seat}, [=, this] { seatManager_->ExitReservePlayer(seat, isReserve); });
  if (seat == seatManager_->GetMySeatIndex()) controls_->ShowExitButton(isReserve);
}

void MBGameManager::Disconnect(int seat, bool isDisconnect) {
  RunWhenSeated({seat}, [=, this] { seatManager_->Disconnect(seat, isDisconnect); });
}

std::string MBGameManager::WaitingText() const {
  const MBSeatController* own = seatManager_->GetMySeat();
  if (AreCardsOnTable()) return own && own->IsPlaying() ? "" : Translate("@Ui_NextHand");
  if (!seatManager_->IsAbleToPlay()) return Translate("@Table_WaitPlayers");
  const MBSeatController* boss = seatManager_->GetSeatBySeatIndex(roomInfo_.boss_seat_index());
  if (!boss || !boss->PlayerInfo || boss == own) return "";
  return Format(Translate("@Table_WaitStart"), PlayerText(boss->PlayerInfo->nickname()));
}

void MBGameManager::UpdateWaitingText() { controls_->ShowStatus(WaitingText()); }

PlayerCanvasUI* MBGameManager::GetPlayerUI(int seat) const {
  const MBSeatController* found = seatManager_->GetSeatBySeatIndex(seat);
  return found && found->PlayerInfo ? found->playerUI.Get() : nullptr;
}

bool MBGameManager::CanRemoveWithoutQueue(int seat) const {
  return GetPlayerUI(seat) && !seatManager_->GetSeatBySeatIndex(seat)->IsPlaying();
}

// ---- the queue ----------------------------------------------------------------------------------
void MBGameManager::AddProc(Routine procedure) { ActionQueue::AddAction(*this, std::move(procedure)); }

void MBGameManager::StopProcedure(bool) { ActionQueue::KillAll(); }

void MBGameManager::LeaveRoom() {
  ActionQueue::KillAll();
  isInitScene = true;  // the player comes to the next table from the lobby
}

// ---- a hand -------------------------------------------------------------------------------------
void MBGameManager::StartGame(const Common::StartGameToC& start) {
  seatManager_->UpdatePlayerState(start);
  const MBSeatController* own = seatManager_->GetMySeat();
  if (own && own->IsPlaying()) Network().StartCheckInputTime();  // also closes the chat
  roomInfo_.set_room_state(PLAYING);
  ActionQueue::AddAction(WhileAlive([this, start](auto finished) {
    seatManager_->UpdatePlayerState(start);  // again, because queued messages may have seated more players
    deckController_->ClearTable();
    deckController_->DealCardToSeat(MBCardArrangement(start.playercards()).GetListCard(), finished);
    controls_->ShowStartButton(false);
    UpdateWaitingText();
    SoundManager::PlaySound("e_CardShuffle");
    SoundManager::PlaySound("e_start");
  }));
}

void MBGameManager::ReMainTimeNoti(const Common::MBRemainTimeNoti& notice) {
  const MBSeatController* own = seatManager_->GetMySeat();
  if (own && own->IsPlaying() && !own->IsSubmit()) {
    const bool isOpening = arrange_->ShowPanelArrangement(notice.remaintime(), roomInfo_.totaltime());
    if (!isOpening) return;  // only the timer changed
    ClosesOnTurn::CloseAll();
    CloseChatPanels();
  } else {
    arrange_->ShowTimer(notice.remaintime(), roomInfo_.totaltime());
  }
}

void MBGameManager::CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& reply) {
  Indicator::Instance()->UnBlockUI();
  if (reply.result() == Common::MBCardArangementUpdateRes::SUCCESS) {
    arrange_->ApplyAcceptedExchange();
  } else {
    arrange_->CancelPendingRequests();
  }
}

void MBGameManager::RequestSubmitCards(const MBCardArrangement& cards) {
  Network().RequestSubmitCards(cards);
  Network().StopCheckInputTime();
}

void MBGameManager::SubmitCardRes(const Common::MBSubmitCardRes& reply) {
  Indicator::Instance()->UnBlockUI();
  arrange_->CancelPendingRequests();
  if (reply.result() == Common::MBSubmitCardRes::SUCCESS) arrange_->OnCardSubmited();
}

void MBGameManager::SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice) {
  // Queued, because the deal may still wait until the previous result disappears.
  ActionQueue::AddAction(WhileAlive([this, id = notice.plazioid()](auto finished) {
    seatManager_->SubmitCardNoti(id);
    finished();
  }));
}

void MBGameManager::EndGameNoti(const Common::MBEndGameNoti& message) {
  Network().StopCheckInputTime();
  arrange_->HideTimer();
  arrange_->OnCardSubmited();  // closes the panel if the player is still arranging
  seatManager_->ShowEndGame(message);
}

void MBGameManager::RequestStartGame() { Network().SendStartGame(); }

void MBGameManager::RequestExitGame(bool isPause) { MBNetWork::SendExitRoom(isPause); }

void MBGameManager::OnReconnect(ConnectResult result) { Logger::Info("Reconnect--MBGameManager: " + ToString(result)); }

void MBGameManager::ReloadGame() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->StartRestoreConnect();
}

void MBGameManager::OnPause(bool isPaused) {
  if (!isPaused) return;
  ActionQueue::KillAll();
  RequestExitGame(/*isPause=*/true);
}

}  // namespace plazio
