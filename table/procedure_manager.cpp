#include "table/procedure_manager.h"

#include "core/grades.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "core/text_markup.h"
#include "session/tracking.h"
#include "table/popup_room_invite.h"
#include "table/room_network_manager.h"
#include "toolkit/logger.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(ProcedureManager)

void ProcedureManager::OnFrame() {
  for (;;) {
    StartReadyUnqueuedProcedures();
    if (!currentProcedure_.IsOver() || listProcData_.empty()) return;
    QueuedProcedure next = std::move(listProcData_.front());
    listProcData_.pop_front();
    procedureQueuedSeconds_ = static_cast<float>(GameTime() - next.queuedAt);
    currentProcedure_ = Start(std::move(next.procedure));
  }
}

void ProcedureManager::StartReadyUnqueuedProcedures() {
  for (size_t i = 0; i < reserveProc_.size();) {
    if (!std::ranges::all_of(reserveProc_[i].seats, [this](int seat) { return HasUpToDatePlayer(seat); })) {
      ++i;
      continue;
    }
    Routine procedure = std::move(reserveProc_[i].procedure);
    reserveProc_.erase(reserveProc_.begin() + static_cast<long>(i));
    Start(std::move(procedure));
  }
}

void ProcedureManager::StopProcedure(bool isClear) {
  if (isClear) {
    listProcData_.clear();
    reserveProc_.clear();
    PlayerManagerInst->ForEachPlayer([](PlayerCanvasUI& seat) { seat.isSeatUpToDate = false; });
  }
  StopRoutines();
}

// ---- players join -------------------------------------------------------------------------------
bool ProcedureManager::SetUpTableOrLeaveIfNotSeated(const Room& room,
                                                    const std::vector<PlayerCanvasUI::Data>& players) {
  channelType_ = room.channelType;
  roomType_ = room.roomType;
  roomState_ = room.state;
  // The room's information does not contain the result of the last hand, so the table already waits for the next hand.
  if (roomState_ == Common::ROOM_STATE_RESULT) roomState_ = Common::ROOM_STATE_WAITING;
  TableManagerInst->SetRoomType(roomType_);
  PlayerManagerInst->SetRoomType(room.maxPlayerCount, roomType_);
  InputManagerInst->ShowGameStartButton(false);
  EffectManagerInst->Initialize();
  seedMoney_ = room.seedMoney;
  TableManagerInst->SetRoomInfo(channelType_, room.number, room.password, seedMoney_);

  const auto ownPlayer = std::ranges::find(players, MyInfo::Instance().UserID(), &PlayerCanvasUI::Data::userId);
  if (ownPlayer != players.end()) {
    PlayerManagerInst->SetUserSeat(ownPlayer->seatIndex);
  } else if (!players.empty()) {
    // If the client stayed, another player would appear at the local player's seat.
    RoomNetworkManager::Instance()->ForceLeaveRoom(/*isForceLogout=*/false);
    return false;
  }
  for (const auto& player : players) PlayerManagerInst->JoinPlayer(player, IsRoomStartable());
  if (!players.empty()) {
    PlayerManagerInst->SetHostData(room.ownerIndex);
    PlayerManagerInst->SetBoss(room.bossIndex);
  }
  if (PlayerManagerInst->User().player.isExitReserve) TableManagerInst->ShowExitButton(/*isReserve=*/true);
  UpdateInviteButtonAndPopup();
  TableManagerInst->ShowStatus("");
  if (IsRoomStartable()) {
    PlayerManagerInst->AllHideBoss();  // the status says who may start
    UpdateStartButtonAndStatus();
  }
  return true;
}

bool ProcedureManager::Join(const PlayerCanvasUI::Data& player) {
  const bool hasSeat = PlayerManagerInst->JoinPlayer(player, IsRoomStartable());
  if (!hasSeat) return false;
  UpdateInviteButtonAndPopup();
  if (player.seatIndex != PlayerManagerInst->User().serverIndex) SoundManager::PlaySound("e_In");
  if (IsRoomStartable() && !InputManagerInst->IsStartButtonShown()) TableManagerInst->ShowStatus(TableStatusText());
  return true;
}

std::string ProcedureManager::TableStatusText() const {
  // Whether the player on this seat also plays the next hand.
  const auto stays = [this](const PlayerCanvasUI& seat) {
    return !seat.player.isExitReserve && seat.player.gameMoney >= seedMoney_;
  };
  if (RoomNetworkManager::Instance()->HasLostSeat() || !stays(PlayerManagerInst->User())) return "";
  int stayingCount = 0;
  PlayerManagerInst->ForEachPlayer([&](PlayerCanvasUI& seat) {
    if (stays(seat)) ++stayingCount;
  });
  const PlayerCanvasUI* boss = PlayerManagerInst->GetPlayerUI(PlayerManagerInst->BossServerIndex());
  if (!boss || stayingCount < PlayerManager::MinPlayers(roomType_)) return Translate("@Table_WaitPlayers");
  if (boss->IsUser()) return Translate("@Table_YouStart");
  if (!stays(*boss)) return "";  // the next boss isn't known until this boss leaves
  return Format(Translate("@Table_WaitStart"), boss->player.nickname);
}

void ProcedureManager::UpdateStartButtonAndStatus() {
  const bool isAllowed = PlayerManagerInst->IsAvailableGameStart(roomType_);
  InputManagerInst->ShowGameStartButton(isAllowed);
  TableManagerInst->ShowStatus(isAllowed ? "" : TableStatusText());
}

Routine ProcedureManager::Proc_BossCanStartGame() {
  Logger::Warning("BossCanStartGame --> 0");
  InputManagerInst->ShowGameStartButton(true);
  TableManagerInst->ShowStatus("");
  co_return;
}

// ---- phases of a hand ---------------------------------------------------------------------------
void ProcedureManager::SetGameStart(int64_t seedMoney) {
  roomState_ = Common::ROOM_STATE_START_GAME;
  PlayerManagerInst->SetGameStart();
  InputManagerInst->SetGameStart();
  EffectManagerInst->SetGameStart();
  seedMoney_ = seedMoney;
  TableManagerInst->SetSeedMoney(seedMoney);
  TableManagerInst->ShowStatus("");
}

void ProcedureManager::SetGameResult(int bossIndex) {
  roomState_ = Common::ROOM_STATE_RESULT;
  PlayerManagerInst->SetBoss(bossIndex);
  PlayerManagerInst->SetGameResult();
  EffectManagerInst->SetGameResult();
}

void ProcedureManager::SetGameResultEnd() {
  TableManagerInst->SetGameResultEnd();
  PlayerManagerInst->SetGameResultEnd();
  EffectManagerInst->SetGameResultEnd();
}

void ProcedureManager::TrackOwnMoneyChange(const std::vector<SeatResult>& results) const {
  const auto own = std::ranges::find(results, PlayerManagerInst->User().serverIndex, &SeatResult::seat);
  if (own == results.end()) return;
  const char* outcome = "Draw";
  if (own->moneyChange < 0) outcome = "Lose";
  if (own->moneyChange > 0) outcome = "Win";
  FacebookTrackingManager::LogChangeMoney(MyInfo::Instance().PlazioID(), outcome, own->moneyChange);
}

Routine ProcedureManager::RefreshLevels(std::vector<SeatResult> results) {
  bool hasLevelUp = false;
  for (const SeatResult& result : results) {
    PlayerCanvasUI* seat = PlayerManagerInst->GetPlayerUI(result.seat);
    if (!seat || !seat->RefreshLevel(result.level, /*isShowAnimation=*/true)) continue;
    hasLevelUp = true;
    EffectManagerInst->ShowLevelUpEffect(*seat);
    if (!seat->IsUser()) continue;
    FacebookTrackingManager::LogAchievedLevelEvent(seat->player.plazioId, WholeLevel(result.level));
    NoticeManager::ShowAtBottom(Translate("@LevelUpMessage"));
  }
  if (hasLevelUp) co_await 1.5s;
}

void ProcedureManager::SendReadyForNextHand() { RoomNetworkManager::SendGameReady(); }

Routine ProcedureManager::EndGame() {
  // The server deals the next hand two seconds after the ready message, so the client sends this message two seconds
  // before the result disappears.
  constexpr int resultSeconds = 4, readySecondsBeforeEnd = 2;
  for (int remaining = resultSeconds; remaining > 0; --remaining) {
    if (remaining == readySecondsBeforeEnd) SendReadyForNextHand();
    TableManagerInst->ShowStatus(TableStatusText());
    co_await 1s;
  }
  SetGameResultEnd();
  roomState_ = Common::ROOM_STATE_WAITING;
  TableManagerInst->ShowStatus(TableStatusText());
}

// ---- players leave ------------------------------------------------------------------------------
Routine ProcedureManager::Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) {
  if (const PlayerCanvasUI* seatUI = PlayerManagerInst->GetPlayerUI(seat)) BubbleManagerInst->Hide(*seatUI);
  PlayerManagerInst->LeavePlayer(seat);
  PlayerManagerInst->SetHostData(hostIndex);
  PlayerManagerInst->SetBoss(bossIndex);
  UpdateInviteButtonAndPopup();
  if (IsRoomStartable()) UpdateStartButtonAndStatus();
  co_return;
}

void ProcedureManager::UpdateInviteButtonAndPopup() {
  TableManagerInst->ShowInviteButton(channelType_ == ChannelType::Friend && !PlayerManagerInst->IsFull());
  if (PlayerManagerInst->IsFull()) PopupRoomInvite::CloseIfOpen();
}

// ---- outside the queue --------------------------------------------------------------------------
Routine ProcedureManager::Proc_ExitReservePlayer(int seat, bool isReserve) {
  PlayerCanvasUI& seatUI = *PlayerManagerInst->GetPlayerUI(seat);
  seatUI.ExitReservePlayer(isReserve);
  if (seatUI.IsUser()) TableManagerInst->ShowExitButton(isReserve);
  co_return;
}

Routine ProcedureManager::Proc_AIOKickOutPlayer() {
  TableManagerInst->KickOutUserAction();
  co_return;
}

Routine ProcedureManager::Proc_Emoticon(int seat, int emoticon) {
  BubbleManagerInst->ShowEmoticon(*PlayerManagerInst->GetPlayerUI(seat), emoticon);
  co_return;
}

Routine ProcedureManager::Proc_ExpressFeeling(int from, int to, int feeling) {
  BubbleManagerInst->ShowExpressFeeling(*PlayerManagerInst->GetPlayerUI(from), *PlayerManagerInst->GetPlayerUI(to),
                                        feeling);
  co_return;
}

Routine ProcedureManager::Proc_Chatting(int seat, std::string message) {
  const PlayerCanvasUI& seatUI = *PlayerManagerInst->GetPlayerUI(seat);
  InputManagerInst->ShowChatMessage("[" + seatUI.player.nickname.raw + "] " + message, seatUI.IsUser());
  BubbleManagerInst->ShowTalkMessage(seatUI, message);
  co_return;
}

Routine ProcedureManager::Proc_Disconnect(int seat, bool isDisconnect) {
  PlayerManagerInst->GetPlayerUI(seat)->ShowDisconnect(isDisconnect);
  co_return;
}

}  // namespace plazio
