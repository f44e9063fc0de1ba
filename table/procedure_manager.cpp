#include "table/procedure_manager.h"

#include "core/localizing.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "toolkit/logger.h"

namespace plazio {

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
  std::erase_if(seats, [this](int seat) { return GetPlayerUI(seat) != nullptr; });
  if (seats.empty()) {
    Start(RunAlone(std::move(procedure)));
  } else {
    reserveProc_.push_back({std::move(seats), std::move(procedure)});
  }
}

void ProcedureManager::ReleaseReserved(int seat) {
  std::vector<Routine> ready;
  for (Reserved& reserved : reserveProc_) {
    std::erase(reserved.missing, seat);
    if (reserved.missing.empty()) ready.push_back(std::move(reserved.procedure));
  }
  std::erase_if(reserveProc_, [](const Reserved& reserved) { return reserved.missing.empty(); });
  for (Routine& procedure : ready) Start(RunAlone(std::move(procedure)));
}

void ProcedureManager::ExitRoom(Return where, const std::string& message) {
  StopProcedure(true);
  if (leaveTable) leaveTable(where, message);
}

// ---- of every game ------------------------------------------------------------------------------
Routine ProcedureManager::Proc_RemovePlayer(Common::ExitRoomToC exit) {
  PlayerUI* seat = GetPlayerUI(exit.seat_index());
  if (!seat) co_return;
  if (!seat->IsUser()) {
    RemovePlayer(exit.seat_index(), exit.room_owner_seat_index());
    co_await NextFrame();
    co_return;
  }
  BrovikNetworkSender::Send(Common::ExitChannelToS());
  const bool isAway = exit.reasondetail() == Common::ExitRoomToC::REASON_AFK;
  ExitRoom(exit.exit_type() == 4 ? Return::InLobby : Return::InChannel, isAway ? "@PopupMessage_afk_30s" : "");
}

Routine ProcedureManager::Proc_ForceLeaveRoom(bool isForceLogout) {
  if (!isForceLogout) {
    ExitRoom(Return::InChannel);
    co_return;
  }
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@Popup_ForceLogoutMessage"), [this] {
    if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
    ExitRoom(Return::Login);
  });
}

Routine ProcedureManager::Proc_ExitReservePlayer(int index, bool isReserve) {
  PlayerUI* seat = GetPlayerUI(index);
  seat->player.isExitReserve = isReserve;
  seat->ShowExitReserve(isReserve);
  if (seat->IsUser()) ShowExitReserve(isReserve);
  co_return;
}

Routine ProcedureManager::Proc_Disconnect(int index, bool isDisconnect) {
  GetPlayerUI(index)->ShowDisconnect(isDisconnect);
  co_return;
}

Routine ProcedureManager::Proc_Emoticon(int index, int emoticon) {
  GetPlayerUI(index)->Talk().ShowEmoticon(emoticon);
  co_return;
}

Routine ProcedureManager::Proc_Chatting(int index, std::string message) {
  GetPlayerUI(index)->Talk().ShowTalkMessage(message);
  co_return;
}

Routine ProcedureManager::Proc_ExpressFeeling(int from, int to, int feeling) {
  if (BubbleManager* bubbles = BubbleManager::Instance()) {
    bubbles->ShowExpressFeeling(GetPlayerUI(from)->object.position.Flat(), GetPlayerUI(to)->object.position.Flat(),
                                feeling);
  }
  co_return;
}

}  // namespace plazio
