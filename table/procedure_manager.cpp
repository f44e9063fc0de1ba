#include "table/procedure_manager.h"

#include "core/localizing.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ProcedureManager)

void ProcedureManager::OnFrame() {
  for (;;) {
    StartReserved();
    if (!current_.IsOver() || listProcData_.empty()) return;
    Routine next = std::move(listProcData_.front());
    listProcData_.pop_front();
    current_ = Start(std::move(next));
  }
}

void ProcedureManager::StartReserved() {
  for (size_t i = 0; i < reserveProc_.size();) {
    const bool isReady = std::ranges::all_of(reserveProc_[i].seats,
                                             [this](int seat) { return PlayerManagerInst->IsJoinedPlayer(seat); });
    if (!isReady) {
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
  }
  StopRoutines();
}

void ProcedureManager::ExitRoom(Return where) {
  if (Instance()) Instance()->StopProcedure(true);
  if (leaveTable) leaveTable(where);
}

// ---- somebody leaves ----------------------------------------------------------------------------
Routine ProcedureManager::Proc_RemovePlayer(Common::ExitRoomToC exit) {
  constexpr int noMoney = 4;
  if (exit.seat_index() != PlayerManagerInst->User().serverIndex) {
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
  if (const PlayerUI* seat = PlayerManagerInst->GetPlayerUI(index)) BubbleManagerInst->Hide(seat->clientIndex);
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
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_ForceLogoutMessage"), [] {
    if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
    ExitRoom(Return::Login);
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
