#include "table/room_network_manager.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/screen/input.h"
#include "session/kick_out.h"
#include "toolkit/logger.h"

namespace plazio {

void RoomNetworkManager::OnCreated() {
  instance_ = *this;
  UserAgent* user = Util::GetUser();
  if (!user) return;
  user->FlushQueue();  // what was for the scene before
  BrovikCoreInspector::Instance()->connector.GetSession()->FlushQueue();
}

void RoomNetworkManager::TellInvited(const Common::PlayerInviteResultToC& result) {
  enum { Delivered = 0, TooMany = 3 };
  const char* text = result.ret_code() == TooMany     ? "@PopupInviteLimited_Message"
                     : result.ret_code() == Delivered ? "@popup_Message_InviteSuccess"
                                                      : "@popup_Message_InviteFail";
  PopupUtil::Tell(Format(Translate(text), PlayerText(result.other_nickname())));
}

void RoomNetworkManager::OnActive() {
  Hear<Common::ExitRoomToC>([this](const auto& exit) { ExitRoom(exit); });
  Hear<Common::EmoticonToC>([](const auto& said) {  //
    Procedures().Emoticon(said.seat_index(), said.emoticon_type());
  });
  Hear<Common::ExpressFeelingToC>([this](const auto& felt) {
    Procedures().ExpressFeeling(felt.from_seat_index(), felt.to_seat_index(), felt.feeling_type());
  });
  Hear<Common::ChatMessageToC>([](const auto& said) {  //
    Procedures().Chatting(said.seat_index(), said.message());
  });
  Hear<Common::DisconnectRoomToC>(
      [this](const auto& message) { Procedures().Disconnect(message.seat_index(), message.is_disconnect()); });
  Hear<Aiocommon::AIOBossCanStartGameNoti>([](const auto&) { Procedures().AddProc(Procedures().BossCanStartGame()); });
  Hear<Common::PlayerInviteResultToC>(TellInvited);
  Hear<Aiocommon::AIOKickOutToC>([this](const auto&) { Procedures().AIOKickOutPlayer(); });
  if (UserAgent* user = Util::GetUser()) {
    Listen(user->onForceLeaveRoomListeners.Add(
        [self = Ref<RoomNetworkManager>(*this)](UserAgent&, const std::string&, const Payload&) {
          if (self) self->ForceLeaveRoom(false);
        }));
    Listen(
        {user->onForceLogoutListeners.Add([self = Ref<RoomNetworkManager>(*this)](UserAgent&, const Payload& payload) {
          if (self) self->ForceLogout(payload);
        })});
  }
  if (auto reconnect = ReconnectManager::Instance())
    Listen(reconnect->onConnectResult, &RoomNetworkManager::OnReconnect);
  StopCheckInputTime();
  ReqRoomInfo();
}

// ---- the gate -----------------------------------------------------------------------------------
void RoomNetworkManager::ReqRoomInfo() {
  entering_.Begin([this] { ForceLeaveRoom(false); });
  hasRoomInfo_ = false;
}

void RoomNetworkManager::RoomInfoCame() {
  hasRoomInfo_ = true;
  entering_.End();
}

void RoomNetworkManager::SendMessage(const Message& message) {
  if (hasRoomInfo_) return BrovikNetworkSender::Send(message);
  Logger::Warning("===Not Receive RoomInfo! Ignore Message : " + WireName(message));
}

// ---- what players say ---------------------------------------------------------------------------
void RoomNetworkManager::SendEmoticon(int emoticonType) {
  Common::EmoticonToS message;
  message.set_emoticon_type(emoticonType);
  Instance()->SendMessage(message);
}

void RoomNetworkManager::SendExpressFeeling(int toSeatIndex, int feelingType) {
  Common::ExpressFeelingToS message;
  message.set_to_seat_index(toSeatIndex);
  message.set_feeling_type(feelingType);
  BrovikNetworkSender::Send(message);
}

void RoomNetworkManager::SendChatMessage(const std::string& chatMessage) {
  Common::ChatMessageToS message;
  message.set_message(QuenvarConfigData::Instance().CheckForbiddenWords(chatMessage));
  Instance()->SendMessage(message);
}

void RoomNetworkManager::SendGameReady() { Instance()->SendMessage(Aiocommon::AIOReadyGameToS()); }

// ---- ways out -----------------------------------------------------------------------------------
void RoomNetworkManager::SendExitRoom(bool isPause) {
  Common::ExitRoomToS exit;
  exit.set_is_pause(isPause);
  BrovikNetworkSender::Send(exit);
}

void RoomNetworkManager::ExitRoom(const Common::ExitRoomToC& exit) {
  enum { Left = 1, Reserved = 2, Stays = 3, NoMoney = 4 };
  switch (exit.exit_type()) {
    case Left:
    case NoMoney: return Procedures().AddProc(Procedures().Proc_RemovePlayer(exit));
    case Reserved: return Procedures().ExitReservePlayer(exit.seat_index(), true);
    case Stays: return Procedures().ExitReservePlayer(exit.seat_index(), false);
  }
}

static void StopReconnect() {  // lobby and login scene switch it on again
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
}

void RoomNetworkManager::ForceLeaveRoom(bool isForceLogout) {
  StopReconnect();
  if (!Procedures().HasBegun()) Procedures().ClearProcedure();
  Procedures().AddProc(Procedures().Proc_ForceLeaveRoom(isForceLogout));
}

void RoomNetworkManager::ForceLogout(const Payload& payload) {
  if (!payload.GetPacket(WireName<Common::LoginResult>())) return ForceLeaveRoom(true);
  TellForceLogout(payload, [] { ProcedureManager::ExitRoom(ProcedureManager::Return::Login); });
}

void RoomNetworkManager::OnReconnect(ConnectResult result) {
  switch (result) {
    case ConnectResult::OK:
    case ConnectResult::ReconnectRoom: return ReturnToRoom();
    case ConnectResult::ReconnectLobby:
      if (Procedures().IsInHand()) return Procedures().ExitRoom(ProcedureManager::Return::InChannel);
      [[fallthrough]];  // else the server does not tell him anything: what a hand has brought without him it does
    case ConnectResult::Reconnect: return LoseSeat();
    default: StopReconnect(); Procedures().ExitRoom(ProcedureManager::Return::Login);
  }
}

void RoomNetworkManager::LoseSeat() {
  if (ProcedureManager::tellInLobby) ProcedureManager::tellInLobby("@PopupKickout_InGame");
  Procedures().ExitRoom(ProcedureManager::Return::InChannel);
}

void RoomNetworkManager::ReturnToRoom() {
  if (GameModeManager::GetGameScene() != Stage::current->SceneName()) {  // he sits at another game's table
    return AllinOneAssetBundleManager::OpenTable([this] { ForceLeaveRoom(false); });
  }
  Procedures().StopProcedure(true);
  isReportedAway_ = true;  // that he came back may not have reached the server: his next touch tells it again
  ReqRoomInfo();
}

// ---- is he still there? -------------------------------------------------------------------------
void RoomNetworkManager::ReportAway(bool isAway) {
  if (isReportedAway_ == isAway || !hasRoomInfo_) return;
  isReportedAway_ = isAway;
  cancelCollider30sec_->object.SetActive(isAway);
  SendNoInput(isAway);
}

void RoomNetworkManager::StartCheckInputTime(Seconds limit) {
  inputCheckTime_ = limit;
  if (std::exchange(isCheckingInput_, true)) return;
  lastInput_ = Now();
  ReportAway(false);
}

void RoomNetworkManager::StopCheckInputTime() {
  isCheckingInput_ = false;
  cancelCollider30sec_->object.SetActive(false);
}

void RoomNetworkManager::OnFrame() {
  if (AnyInput()) {
    lastInput_ = Now();
    inputCheckTime_ = usualInputCheckTime;
    ReportAway(false);
  } else if (isCheckingInput_ && Now() - lastInput_ >= inputCheckTime_.count()) {
    isCheckingInput_ = false;
    ReportAway(true);
  }
}

}  // namespace plazio
