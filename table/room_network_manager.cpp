#include "table/room_network_manager.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/screen/input.h"
#include "session/kick_out.h"
#include "session/sign_out.h"
#include "toolkit/logger.h"

namespace plazio {

void RoomNetworkManager::Publish() {
  instance_ = *this;
  auto reconnect = ReconnectManager::Instance();
  if (!reconnect) return;
  reconnect->SetEnable(!*isTestMode);
  const UserAgent* user = Util::GetUser();
  if (user && !user->IsLogind()) reconnect->StartRestoreConnect();  // a table that knows its room asks for nothing
}

void RoomNetworkManager::OnCreated() {
  if (UserAgent* user = Util::GetUser()) {
    user->FlushQueue();  // what was for the scene before
    BrovikCoreInspector::Instance()->connector.GetSession()->FlushQueue();
  }
  Publish();
}

static void TellInvited(const Common::PlayerInviteResultToC& result) {
  enum { Delivered = 0, TooMany = 3 };
  const char* text = result.ret_code() == TooMany     ? "@PopupInviteLimited_Message"
                     : result.ret_code() == Delivered ? "@popup_Message_InviteSuccess"
                                                      : "@popup_Message_InviteFail";
  PopupUtil::Tell(Format(Translate(text), PlayerText(result.other_nickname())));
}

void RoomNetworkManager::OnActive() {
  Hear<Common::ExitRoomToC>([this](const auto& exit) { ExitRoom(exit); });
  Hear<Common::EmoticonToC>([this](const auto& said) { Room().Emoticon(said.seat_index(), said.emoticon_type()); });
  Hear<Common::ExpressFeelingToC>([this](const auto& felt) {
    Room().ExpressFeeling(felt.from_seat_index(), felt.to_seat_index(), felt.feeling_type());
  });
  Hear<Common::ChatMessageToC>([this](const auto& said) {
    std::string line = said.message();
    std::ranges::replace(line, '\n', ' ');  // a bubble of a hundred lines would cover the table
    Room().Chatting(said.seat_index(), line);
  });
  Hear<Common::DisconnectRoomToC>(
      [this](const auto& message) { Room().Disconnect(message.seat_index(), message.is_disconnect()); });
  Hear<Aiocommon::AIOBossCanStartGameNoti>([this](const auto&) { Room().BossCanStartGame(); });
  Hear<Common::PlayerInviteResultToC>(TellInvited);
  Hear<Aiocommon::AIOKickOutToC>([this](const auto&) {
    Logger::Info("AIOKickOutToC---RoomNetworkManager");
    isPutOut_ = true;
    Room().AIOKickOutPlayer();
    WaysOut::tellInLobby("@PopupMessage_AIOKickOutRoom");
  });
  if (UserAgent* user = Util::GetUser()) {
    Listen(user->onForceLeaveRoomListeners.Add([this](UserAgent&, const std::string&, const Payload&) {
      if (!IsAtTable()) return;
      Logger::Info("ForceLeaveRoom", "Packet");
      if (auto notice = WebGLVisibilityChangeEvent::Instance(); notice && !hasRoomInfo_) notice->ShowPopupKickOut();
      ForceLeaveRoom(false);
    }));
    Listen(user->onForceLogoutListeners.Add([this](UserAgent&, const Payload& payload) {
      if (IsAtTable()) ForceLogout(payload);
    }));
  }
  if (auto reconnect = ReconnectManager::Instance())
    Listen(reconnect->onConnectResult, &RoomNetworkManager::OnReconnect);
  InitializeCheckInputTime();
  ReqRoomInfo();
}

// ---- the gate -----------------------------------------------------------------------------------
void RoomNetworkManager::ReqRoomInfo() {
  entering_.Begin([this] {
    // A hand may run there, which nobody leaves: he asks for it on a new line.
    if (*GameServerLogin::hasKeptSeat) return CloseNexlowSocket(false, "GIVEN_UP");
    SendExitRoom(false);  // or his seat would keep him out of every channel
    ForceLeaveRoom(false);
  });
  hasRoomInfo_ = false;
  leaveTaps_.GiveBack();
}

void RoomNetworkManager::RoomInfoCame() {
  hasRoomInfo_ = true;
  entering_.End();
  if (*GameServerLogin::hasKeptSeat) ResumeTaps();
}

void RoomNetworkManager::ForgetRoom() {
  Room().LeaveRoom();
  entering_.End();
  hasRoomInfo_ = false;
  isPutOut_ = false;
  leaveTaps_.GiveBack();
  leaving_.reset();
}

void RoomNetworkManager::SendMessage(const Message& message) {
  if (hasRoomInfo_) return void(BrovikNetworkSender::Send(message));
  Logger::Warning("===Not Receive RoomInfo! Ignore Message : " + WireName(message));
}

void RoomNetworkManager::SendDecision(const Message& message) {
  ProcedureManager::Instance()->CancleTimer();
  Instance()->SendMessage(message);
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
static void LeaveToLogin() {
  StopReconnect();
  RoomNetworkManager::Leave(Where::Login);
}

void RoomNetworkManager::Leave(Where where) {
  if (ForceKickoutComponent::IsTelling()) return;  // why, he reads here; then he goes to the login
  if (auto* network = Instance()) network->ForgetRoom();
  WaysOut::leaveTable(where);
}

void RoomNetworkManager::SendExitRoom(bool isPause) {
  if (auto* network = Instance(); network && !isPause) {
    if (!network->leaveTaps_.Take()) return;
    if (network->leaving_) return network->LeaveSeat(*network->leaving_);
  }
  Logger::Info(std::string("SendExitRoom : ") + (isPause ? "true" : "false"));
  Common::ExitRoomToS exit;
  exit.set_is_pause(isPause);
  BrovikNetworkSender::Send(exit);
}

void RoomNetworkManager::ExitRoom(const Common::ExitRoomToC& exit) {
  Logger::Info(Format("ExitRoom reason--- seatIdex({0})--ExiType({1})---Reason({2}-{3})", exit.seat_index(),
                      exit.exit_type(), exit.reason(), MemberName(exit.reasondetail())));
  if (const PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index()); seat && seat->IsUser())
    leaveTaps_.GiveBack(0.5s);  // a finger that is on its way has not seen it yet
  switch (const auto type = ExitType(exit.exit_type())) {
    case ExitType::IMMEDIATE:
    case ExitType::NOMONEY: return RemovePlayer(exit);
    case ExitType::RESERVE:
    case ExitType::CANCEL: return Room().ExitReservePlayer(exit.seat_index(), type == ExitType::RESERVE);
    case ExitType::NONE: break;
  }
}

void RoomNetworkManager::RemovePlayer(const Common::ExitRoomToC& exit) {
  PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index());  // none: somebody may be about to sit down there
  if (seat) seat->isLatest = false;
  if (seat && seat->IsUser()) {
    const bool hasJustAsked = ExitType(exit.exit_type()) == ExitType::IMMEDIATE && !seat->player.isExitReserve &&
                              exit.reasondetail() == Common::ExitRoomToC::REASON_NONE;
    if (hasJustAsked) return LeaveSeat(exit);
    leaving_ = exit;             // when he has seen how the hand went out
    InitializeCheckInputTime();  // no touch keeps his seat any more
  }
  if (Room().IsWatching(exit.seat_index())) return void(Start(Proc_RemovePlayer(exit)));
  Room().AddProc(Proc_RemovePlayer(exit));
}

Routine RoomNetworkManager::Proc_RemovePlayer(Common::ExitRoomToC exit) {
  const PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index());
  if (seat && seat->IsUser()) {
    while (!Room().IsResultOver()) co_await NextFrame();
    LeaveSeat(exit);
  } else {
    co_await Room().Proc_RemovePlayer(exit.seat_index(), exit.boss_seat_index(), exit.room_owner_seat_index());
  }
}

void RoomNetworkManager::LeaveSeat(Common::ExitRoomToC exit) {
  BrovikNetworkSender::Send(Common::ExitChannelToS(), Travels::AtOnce);
  if (ExitType(exit.exit_type()) == ExitType::NOMONEY) {
    const Where where = WithoutGold();
    if (where == Where::Lobby) WaysOut::tellInLobby("@PopupMessage_OutOfGold");  // a channel says it itself
    return Leave(where);
  }
  Logger::Info("Proc_RemovePlayer ReasonDetail " + MemberName(exit.reasondetail()));
  if (exit.reasondetail() == Common::ExitRoomToC::REASON_AFK && WaysOut::tellInLobby)
    WaysOut::tellInLobby("@PopupMessage_afk_30s");
  if (exit.reasondetail() == Common::ExitRoomToC::REASON_KICK_OUT && !*isPutOut_)  // he had no line as it was said
    WaysOut::tellInLobby("@PopupMessage_AIOKickOutRoom");
  Leave(Where::Channel);
}

void RoomNetworkManager::ForceLeaveRoom(bool isForceLogout) {
  StopReconnect();
  if (isForceLogout || !hasRoomInfo_) {  // nothing that still shows is worth waiting for
    Start(Proc_ForceLeaveRoom(isForceLogout));
  } else {
    Room().AddProc(Proc_ForceLeaveRoom(false));
  }
}

Routine RoomNetworkManager::Proc_ForceLeaveRoom(bool isForceLogout) {
  Logger::Info(std::string("Proc_ForceLeaveRoom--->") + (isForceLogout ? "true" : "false"));
  if (isForceLogout) {
    PopupUtil::Tell(Translate("@Popup_ForceLogoutMessage"), LeaveToLogin);
  } else {
    Leave(Where::Channel);
  }
  co_return;
}

void RoomNetworkManager::ForceLogout(const Payload& payload) {
  if (TellForceLogout(payload, LeaveToLogin)) return;
  Logger::Info("ForceLogout", "Packet");
  ForceLeaveRoom(true);
}

void RoomNetworkManager::OnReconnect(ConnectResult result) {
  if (!IsAtTable()) return ForgetRoom();  // his table asks anew when it opens
  Logger::Info("Reconnect--RoomNetworkManager: " + InWords(result));
  if (result == ConnectResult::OK || result == ConnectResult::ReconnectRoom) {
    if (GameModeManager::GetGameScene() != Stage::current->SceneName()) {  // he sits at another game's table
      return AppBuild::OpenTable(WhileAlive([this] { ForceLeaveRoom(false); }));
    }
    isReportedAway_ = true;  // that he came back may not have reached the server: his next touch tells it again
    return ReturnToRoom();
  }
  if (leaving_ && IsBack(result)) return LeaveSeat(*leaving_);  // his seat was gone before the line was
  if (auto notice = WebGLVisibilityChangeEvent::Instance(); notice && !*isPutOut_) notice->ShowPopupKickOut();
  IsBack(result) ? Leave(Where::Channel) : LeaveToLogin();
}

void RoomNetworkManager::ReturnToRoom() {
  Room().StopProcedure(true);
  ReqRoomInfo();
}

// ---- is he still there? -------------------------------------------------------------------------
void RoomNetworkManager::CoverTable(bool isCovered) {
  if (isCovered && !cancelCollider30sec_) {
    cancelCollider30sec_ = Clone(Templates::current->Get("AwayShade"), &Stage::current->Scene());
  }
  if (!cancelCollider30sec_ || cancelCollider30sec_->IsActive() == isCovered) return;
  cancelCollider30sec_->SetActive(isCovered);
}

void RoomNetworkManager::ReportAway(bool isAway) {
  if (isReportedAway_ == isAway || !hasRoomInfo_) return;
  isReportedAway_ = isAway;
  if (!isAway) backSince_ = Now();
  CoverTable(isAway);
  Logger::Info(Format("SEND NO INPUT:{0}----Game:{1}", isAway ? "true" : "false",
                      InWords(GameModeManager::GetCurrentGameMode())));
  SendNoInput(isAway);
}

void RoomNetworkManager::StartCheckInputTime() {
  Room().CloseTalk();
  if (!std::exchange(isCheckingInput_, true)) checkedSince_ = Now();
}

void RoomNetworkManager::StopCheckInputTime() {
  Logger::Info("StopCheckInputTime");
  isCheckingInput_ = false;
}

void RoomNetworkManager::InitializeCheckInputTime() {
  StopCheckInputTime();
  CoverTable(false);
  isReportedAway_ = false;
}

void RoomNetworkManager::OnFrame() {
  if (AnyInput()) {
    checkedSince_ = Now();
    if (!AwaitsMore() && std::exchange(isCheckingInput_, false)) Logger::Info("IsInput------------>reset");
    if (isReportedAway_) Logger::Info("+++++IsInput reset");
    ReportAway(false);
  } else if (const double idle = Now() - checkedSince_; isCheckingInput_ && idle >= InputCheckTime()) {
    Logger::Info("CheckInputTime");
    Logger::Info("CheckInputTime=============> " + std::to_string(idle));
    isCheckingInput_ = isReportedAway_ = false;  // after a drop the server may have forgotten it
    ReportAway(true);
  }
}

}  // namespace plazio
