#include "table/room_network_manager.h"

#include "core/game_mode.h"
#include "core/packet_log.h"
#include "engine/screen/input.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"

namespace plazio {

void RoomNetworkManager::OnCreated() {
  current_ = *this;
  if (UserAgent* user = Util::GetUser()) user->FlushQueue();  // what was for the scene before
}

void RoomNetworkManager::OnActive() {
  Hear<Common::ExitRoomToC>([this](const auto& exit) { ExitRoom(exit); });
  Hear<Common::DisconnectRoomToC>([this](const auto& message) {
    Procedures().TryOrReserveProcedure(Procedures().Proc_Disconnect(message.seat_index(), message.is_disconnect()),
                                       {message.seat_index()});
  });
  Hear<Common::EmoticonToC>([this](const auto& said) {
    Procedures().TryOrReserveProcedure(Procedures().Proc_Emoticon(said.seat_index(), said.emoticon_type()),
                                       {said.seat_index()});
  });
  Hear<Common::ChatMessageToC>([this](const auto& said) {
    Procedures().TryOrReserveProcedure(Procedures().Proc_Chatting(said.seat_index(), said.message()),
                                       {said.seat_index()});
  });
  Hear<Common::ExpressFeelingToC>([this](const auto& felt) {
    Procedures().TryOrReserveProcedure(
        Procedures().Proc_ExpressFeeling(felt.from_seat_index(), felt.to_seat_index(), felt.feeling_type()),
        {felt.from_seat_index(), felt.to_seat_index()});
  });
  if (UserAgent* user = Util::GetUser()) {
    Listen({user->onForceLeaveRoomListeners.Add(
        [self = Ref<RoomNetworkManager>(*this)](UserAgent&, const std::string&, const Payload&) {
          if (self) self->ForceLeaveRoom(false);
        })});
  }
  if (auto reconnect = ReconnectManager::Instance())
    Listen(reconnect->onConnectResult, &RoomNetworkManager::OnReconnect);
  ReqRoomInfo();
}

void RoomNetworkManager::ReqRoomInfo() {
  Indicator::Instance()->Show();
  hasRoomInfo_ = false;
}

void RoomNetworkManager::OpenGate() {
  hasRoomInfo_ = true;
  Indicator::Instance()->Hide("RoomInfo");
}

void RoomNetworkManager::SendMessage(const Message& message) {
  if (hasRoomInfo_) return BrovikNetworkSender::Send(message);
  Logger::Warning("===Not Receive RoomInfo! Ignore Message : " + WireName(message));
}

void RoomNetworkManager::SendExitRoom(bool isPause) {
  Common::ExitRoomToS exit;
  exit.set_is_pause(isPause);
  BrovikNetworkSender::Send(exit);
}

void RoomNetworkManager::ExitRoom(const Common::ExitRoomToC& exit) {
  enum { Left = 1, Reserved = 2, Stays = 3, NoMoney = 4 };
  const int type = exit.exit_type();
  if (type == Left || type == NoMoney) Procedures().AddProc(Procedures().Proc_RemovePlayer(exit));
  if (type != Reserved && type != Stays) return;
  Procedures().TryOrReserveProcedure(Procedures().Proc_ExitReservePlayer(exit.seat_index(), type == Reserved),
                                     {exit.seat_index()});
}

void RoomNetworkManager::ForceLeaveRoom(bool isForceLogout) {
  if (auto reconnect = ReconnectManager::Instance(); reconnect && isForceLogout) reconnect->SetEnable(false);
  Procedures().AddProc(Procedures().Proc_ForceLeaveRoom(isForceLogout));
}

void RoomNetworkManager::OnReconnect(ConnectResult result) {
  switch (result) {
    case ConnectResult::OK:
    case ConnectResult::ReconnectRoom: Procedures().StopProcedure(true); return ReqRoomInfo();
    case ConnectResult::Reconnect:
    case ConnectResult::ReconnectLobby: return Procedures().ExitRoom(ProcedureManager::Return::InChannel);
    default:
      if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
      Procedures().ExitRoom(ProcedureManager::Return::Login);
  }
}

// ---- is he still there? -------------------------------------------------------------------------
void RoomNetworkManager::StartCheckInputTime() {
  if (std::exchange(isReportedAway_, false)) SendNoInput(false);
  lastInput_ = Now();
  isCheckingInput_ = true;
}

void RoomNetworkManager::OnFrame() {
  const bool hasInput = Input::current && AnyInput();
  if (hasInput) {
    lastInput_ = Now();
    if (std::exchange(isReportedAway_, false)) SendNoInput(false);
  } else if (isCheckingInput_ && Now() - lastInput_ >= InputCheckTime().count()) {
    isCheckingInput_ = false;
    isReportedAway_ = true;
    SendNoInput(true);
  }
}

}  // namespace plazio
