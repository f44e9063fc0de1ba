#include "table/procedure_manager.h"

#include "core/localizing.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ProcedureManager)

void ProcedureManager::OnFirstFrame() {
  isEnabled_ = true;
  if (!listProcData_.empty()) running_ = Start(Run());
}

void ProcedureManager::AddProc(Routine procedure) {
  listProcData_.push_back(std::move(procedure));
  if (isEnabled_ && !isRunning_) running_ = Start(Run());
}

Routine ProcedureManager::Run() {
  isRunning_ = true;
  while (!listProcData_.empty()) {
    Routine next = std::move(listProcData_.front());
    listProcData_.pop_front();
    co_await RunAlone(std::move(next));
  }
  isRunning_ = false;
}

Routine ProcedureManager::RunAlone(Routine procedure) {  // one that fails must not hold up the table
  try {
    co_await std::move(procedure);
  } catch (const std::exception& error) {
    Logger::Error(std::string("a procedure has failed: ") + error.what());
  }
}

void ProcedureManager::StopProcedure(bool isClear) {
  if (isClear) {
    listProcData_.clear();
    reserveProc_.clear();
  }
  isRunning_ = false;
  StopRoutines();
  if (isEnabled_ && !listProcData_.empty()) running_ = Start(Run());
}

void ProcedureManager::TryOrReserveProcedure(Routine procedure, std::vector<int> seats) {
  std::erase_if(seats, [this](int seat) { return PlayerManagerInst->IsJoinedPlayer(seat); });
  if (seats.empty()) {
    Start(RunAlone(std::move(procedure)));
  } else {
    reserveProc_.push_back({std::move(seats), std::move(procedure)});
  }
}

void ProcedureManager::ReleaseReserved(int seat) {
  std::vector<Routine> ready;
  for (Prce_ReserveInfo& reserved : reserveProc_) {
    std::erase(reserved.missing, seat);
    if (reserved.missing.empty()) ready.push_back(std::move(reserved.procedure));
  }
  std::erase_if(reserveProc_, [](const Prce_ReserveInfo& reserved) { return reserved.missing.empty(); });
  for (Routine& procedure : ready) Start(RunAlone(std::move(procedure)));
}

void ProcedureManager::ExitRoom(Return where) {
  StopProcedure(true);
  if (leaveTable) leaveTable(where);
}

// ---- somebody leaves ----------------------------------------------------------------------------
Routine ProcedureManager::Proc_RemovePlayer(Common::ExitRoomToC exit) {
  constexpr int noMoney = 4;
  PlayerUI* seat = PlayerManagerInst->GetPlayerUI(exit.seat_index());
  if (!seat) co_return;
  if (!seat->IsUser()) {
    co_await Proc_RemovePlayer(exit.seat_index(), exit.boss_seat_index(), exit.room_owner_seat_index());
    co_return;
  }
  BrovikNetworkSender::Send(Common::ExitChannelToS());
  if (exit.exit_type() == noMoney) {
    ExitRoom(Return::InLobby);
    co_return;
  }
  if (exit.reasondetail() == Common::ExitRoomToC::REASON_AFK && tellInLobby) tellInLobby("@PopupMessage_afk_30s");
  ExitRoom(Return::InChannel);
}

Routine ProcedureManager::Proc_RemovePlayer(int index, int bossIndex, int hostIndex) {
  BubbleManagerInst->Hide(PlayerManagerInst->GetClientIndex(index));
  PlayerManagerInst->LeavePlayer(index);
  PlayerManagerInst->SetHostData(hostIndex);
  PlayerManagerInst->SetBoss(bossIndex);
  RefreshInviteButton();
  co_return;
}

void ProcedureManager::RefreshInviteButton() {  // only friends can be invited, and only where they find a seat
  TableManagerInst->ShowInviteButton(channelType_ == ChannelType::Friend && !PlayerManagerInst->IsFull());
}

Routine ProcedureManager::Proc_ForceLeaveRoom(bool isForceLogout) {
  if (!isForceLogout) {
    ExitRoom(Return::InChannel);
    co_return;
  }
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_ForceLogoutMessage"), [self = Ref(*this)] {
    if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
    if (self) self->ExitRoom(Return::Login);
  });
}

// ---- beside the others --------------------------------------------------------------------------
Routine ProcedureManager::Proc_ExitReserve(int index, bool isReserve) {
  PlayerUI& seat = *PlayerManagerInst->GetPlayerUI(index);
  seat.ExitReservePlayer(isReserve);
  if (seat.IsUser()) TableManagerInst->ShowExitButton(isReserve);
  co_return;
}

Routine ProcedureManager::Proc_AIOKickOutPlayer() {
  TableManagerInst->KickOutUserAction();
  if (tellInLobby) tellInLobby("@PopupMessage_AIOKickOutRoom");
  co_return;
}

Routine ProcedureManager::Proc_Emoticon(int seat, int emoticon) {
  BubbleManagerInst->ShowEmoticon(PlayerManagerInst->GetClientIndex(seat), emoticon);
  co_return;
}

Routine ProcedureManager::Proc_ExpressFeeling(int from, int to, int feeling) {
  BubbleManagerInst->ShowExpressFeeling(PlayerManagerInst->GetClientIndex(from), PlayerManagerInst->GetClientIndex(to),
                                        feeling);
  co_return;
}

Routine ProcedureManager::Proc_Chatting(int index, std::string message) {
  const PlayerUI& seat = *PlayerManagerInst->GetPlayerUI(index);
  InputManagerInst->ShowChatMessage("[" + seat.player.nickname + "] " + message, seat.IsUser());
  BubbleManagerInst->ShowTalkMessage(seat.clientIndex, message);
  co_return;
}

Routine ProcedureManager::Proc_Disconnect(int index, bool isDisconnect) {
  PlayerManagerInst->GetPlayerUI(index)->ShowDisconnect(isDisconnect);
  co_return;
}

}  // namespace plazio
