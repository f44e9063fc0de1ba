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

void RoomNetworkManager::MakeCurrentAndEnableReconnect() {
  instance_ = *this;
  auto reconnect = ReconnectManager::Instance();
  if (!reconnect) return;
  reconnect->SetEnable(!*isTestMode);
  const UserAgent* user = Util::GetUser();
  // Otherwise, the reconnect would start only with the table's next message to the server.
  if (user && !user->IsLogind()) reconnect->StartRestoreConnect();
}

void RoomNetworkManager::OnCreated() {
  if (UserAgent* user = Util::GetUser()) {
    user->FlushQueue();
    BrovikCoreInspector::Instance()->connector.GetSession()->FlushQueue();
  }
  MakeCurrentAndEnableReconnect();
}

// Makes the lobby show an alert that the hand continued without the player.
static void ShowMissedHandAlertInLobby() {
  if (auto alert = WebGLVisibilityChangeEvent::Instance()) alert->ShowPopupKickOut();
}

static void ShowInviteSentOrFailed(const Common::PlayerInviteResultToC& result) {
  enum { Delivered = 0, TooManyInvitations = 3 };
  const char* textKey = "@popup_Message_InviteFail";
  if (result.ret_code() == Delivered) textKey = "@popup_Message_InviteSuccess";
  if (result.ret_code() == TooManyInvitations) textKey = "@PopupInviteLimited_Message";
  PopupUtil::ShowAlert(Format(Translate(textKey), PlayerText(result.other_nickname())));
}

void RoomNetworkManager::OnActive() {
  AddMessageHandler<Common::ExitRoomToC>([this](const auto& exit) { ExitRoom(exit); });
  AddMessageHandler<Common::EmoticonToC>(
      [this](const auto& message) { Room().Emoticon(message.seat_index(), message.emoticon_type()); });
  AddMessageHandler<Common::ExpressFeelingToC>([this](const auto& message) {
    Room().ExpressFeeling(message.from_seat_index(), message.to_seat_index(), message.feeling_type());
  });
  AddMessageHandler<Common::ChatMessageToC>([this](const auto& message) {
    std::string text = message.message();
    std::ranges::replace(text, '\n', ' ');  // line breaks could make a bubble that covers the table
    Room().Chatting(message.seat_index(), text);
  });
  AddMessageHandler<Common::DisconnectRoomToC>(
      [this](const auto& message) { Room().Disconnect(message.seat_index(), message.is_disconnect()); });
  AddMessageHandler<Aiocommon::AIOBossCanStartGameNoti>([this](const auto&) { Room().BossCanStartGame(); });
  AddMessageHandler<Common::PlayerInviteResultToC>(ShowInviteSentOrFailed);
  AddMessageHandler<Aiocommon::AIOKickOutToC>([this](const auto&) {
    Logger::Info("AIOKickOutToC---RoomNetworkManager");
    hasShownKickAtThisTable_ = true;
    Room().AIOKickOutPlayer();
    TableExitHooks::showInLobby("@PopupMessage_AIOKickOutRoom");
  });
  if (UserAgent* user = Util::GetUser()) {
    ListenUntilInactive(user->onForceLeaveRoomListeners.Add([this](UserAgent&, const std::string&, const Payload&) {
      if (!IsTableOpen()) return;
      Logger::Info("ForceLeaveRoom", "Packet");
      if (!hasRoomInfo_) ShowMissedHandAlertInLobby();  // the seat was lost before the table opened
      ForceLeaveRoom(/*isForceLogout=*/false);
    }));
    ListenUntilInactive(user->onForceLogoutListeners.Add([this](UserAgent&, const Payload& payload) {
      if (IsTableOpen()) ForceLogout(payload);
    }));
  }
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &RoomNetworkManager::OnReconnect);
  InitializeCheckInputTime();
  ReqRoomInfo();
}

// ---- room information ---------------------------------------------------------------------------
void RoomNetworkManager::ReqRoomInfo() {
  const auto onCancelled = [this] {
    // The local player may be in a hand, which nobody can leave. So the client reconnects and requests the room again.
    if (*GameServerLogin::hasKeptSeat) return CloseNexlowSocket(/*isShowPopup=*/false, "GIVEN_UP");
    SendExitRoom(/*isPause=*/false);  // a player with a seat can't enter any channel
    ForceLeaveRoom(/*isForceLogout=*/false);
  };
  enteringOverlay_.Begin(onCancelled);
  hasRoomInfo_ = false;
  leaveTaps_.AllowNextTap();
}

void RoomNetworkManager::StartHandlingMessages() {
  hasRoomInfo_ = true;
  enteringOverlay_.End();
  if (*GameServerLogin::hasKeptSeat) RequirePauseIfLastTapMissed();  // taps did nothing during the reconnect
}

void RoomNetworkManager::ResetUntilNextRoomInfo() {
  Room().LeaveRoom();
  enteringOverlay_.End();
  hasRoomInfo_ = false;
  hasShownKickAtThisTable_ = false;
  leaveTaps_.AllowNextTap();
  exitAfterResult_.reset();
  hasLeft_ = false;
}

void RoomNetworkManager::SendMessage(const Message& message) {
  if (hasRoomInfo_) {
    BrovikNetworkSender::Send(message);
  } else {
    Logger::Warning("===Not Receive RoomInfo! Ignore Message : " + WireName(message));
  }
}

void RoomNetworkManager::SendMove(const Message& message) {
  ProcedureManager::Instance()->CancleTimer();
  Instance()->SendMessage(message);
}

// ---- chat ---------------------------------------------------------------------------------------
void RoomNetworkManager::SendEmoticon(int emoticonType) {
  Common::EmoticonToS message;
  message.set_emoticon_type(emoticonType);
  Instance()->SendMessage(message);
}

void RoomNetworkManager::SendExpressFeeling(int toSeatIndex, int feelingType) {
  Common::ExpressFeelingToS message;
  message.set_to_seat_index(toSeatIndex);
  message.set_feeling_type(feelingType);
  BrovikNetworkSender::Send(message);  // unlike SendMessage, also before the room's information arrives
}

void RoomNetworkManager::SendChatMessage(const std::string& chatMessage) {
  Common::ChatMessageToS message;
  message.set_message(QuenvarConfigData::Instance().CheckForbiddenWords(chatMessage));
  Instance()->SendMessage(message);
}

void RoomNetworkManager::SendGameReady() { Instance()->SendMessage(Aiocommon::AIOReadyGameToS()); }

// ---- leaving ------------------------------------------------------------------------------------
static void ReturnToLogin() {
  DisableReconnect();
  RoomNetworkManager::Leave(ExitDestination::Login);
}

void RoomNetworkManager::Leave(ExitDestination destination) {
  // The login scene opens when the player closes the alert.
  if (ForceKickoutComponent::IsBanAlertOpen()) return;
  if (auto* network = Instance()) {
    network->ResetUntilNextRoomInfo();
    network->hasLeft_ = true;
  }
  TableExitHooks::openSceneAfterTable(destination);
}

void RoomNetworkManager::SendExitRoom(bool isPause) {
  if (auto* network = Instance(); network && !isPause) {
    if (!network->leaveTaps_.Allow()) return;
    if (network->exitAfterResult_) return network->LeaveAndShowReason(*network->exitAfterResult_);
  }
  Logger::Info(std::string("SendExitRoom : ") + (isPause ? "true" : "false"));
  Common::ExitRoomToS exit;
  exit.set_is_pause(isPause);
  BrovikNetworkSender::Send(exit);
}

void RoomNetworkManager::ExitRoom(const Common::ExitRoomToC& exit) {
  Logger::Info(Format("ExitRoom reason--- seatIdex({0})--ExiType({1})---Reason({2}-{3})", exit.seat_index(),
                      exit.exit_type(), exit.reason(), PascalCaseEnumName(exit.reasondetail())));
  if (const PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index()); seat && seat->IsUser())
    leaveTaps_.AllowNextTap(/*delay=*/0.5s);  // earlier taps are meant for the exit button's old state
  const auto type = ExitType(exit.exit_type());
  switch (type) {
    case ExitType::IMMEDIATE:
    case ExitType::NOMONEY: return RemovePlayer(exit);
    case ExitType::RESERVE:
    case ExitType::CANCEL: return Room().ExitReservePlayer(exit.seat_index(), type == ExitType::RESERVE);
    case ExitType::NONE: break;
  }
}

void RoomNetworkManager::RemovePlayer(const Common::ExitRoomToC& exit) {
  // Null if a queued procedure still has to add this player.
  PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index());
  if (seat) seat->isSeatUpToDate = false;
  if (seat && seat->IsUser()) {
    // Players who asked to leave during the hand (isExitReserve), or whom the server removes, first see its result.
    const bool leavesImmediately = ExitType(exit.exit_type()) == ExitType::IMMEDIATE && !seat->player.isExitReserve &&
                                   exit.reasondetail() == Common::ExitRoomToC::REASON_NONE;
    if (leavesImmediately) return LeaveAndShowReason(exit);
    exitAfterResult_ = exit;
    InitializeCheckInputTime();  // a player without a seat can't be AFK
  }
  if (Room().CanRemoveWithoutQueue(exit.seat_index())) {
    Start(Proc_RemovePlayer(exit));
  } else {
    Room().AddProc(Proc_RemovePlayer(exit));
  }
}

Routine RoomNetworkManager::Proc_RemovePlayer(Common::ExitRoomToC exit) {
  const PlayerCanvasUI* seat = Room().GetPlayerUI(exit.seat_index());
  if (seat && seat->IsUser()) {
    while (!Room().IsResultOver()) co_await NextFrame();
    LeaveAndShowReason(exit);
  } else {
    co_await Room().Proc_RemovePlayer(exit.seat_index(), exit.boss_seat_index(), exit.room_owner_seat_index());
  }
}

void RoomNetworkManager::LeaveAndShowReason(Common::ExitRoomToC exit) {
  BrovikNetworkSender::Send(Common::ExitChannelToS(), SendMode::Immediate);
  if (ExitType(exit.exit_type()) == ExitType::NOMONEY) {
    const ExitDestination destination = DestinationWithoutGold();
    // With ExitDestination::Channel, the lobby enters the channel again. If the server refuses, the lobby shows why.
    if (destination == ExitDestination::Lobby) TableExitHooks::showInLobby("@PopupMessage_OutOfGold");
    return Leave(destination);
  }
  Logger::Info("Proc_RemovePlayer ReasonDetail " + PascalCaseEnumName(exit.reasondetail()));
  if (exit.reasondetail() == Common::ExitRoomToC::REASON_AFK) TableExitHooks::showInLobby("@PopupMessage_afk_30s");
  // hasShownKickAtThisTable_ is still false if the player was disconnected when the server sent AIOKickOutToC.
  if (exit.reasondetail() == Common::ExitRoomToC::REASON_KICK_OUT && !*hasShownKickAtThisTable_)
    TableExitHooks::showInLobby("@PopupMessage_AIOKickOutRoom");
  Leave(ExitDestination::Channel);
}

void RoomNetworkManager::ForceLeaveRoom(bool isForceLogout) {
  DisableReconnect();
  if (isForceLogout || !hasRoomInfo_) {  // doesn't wait for the procedures in the queue
    Start(Proc_ForceLeaveRoom(isForceLogout));
  } else {
    Room().AddProc(Proc_ForceLeaveRoom(/*isForceLogout=*/false));
  }
}

Routine RoomNetworkManager::Proc_ForceLeaveRoom(bool isForceLogout) {
  Logger::Info(std::string("Proc_ForceLeaveRoom--->") + (isForceLogout ? "true" : "false"));
  if (isForceLogout) {
    PopupUtil::ShowAlert(Translate("@Popup_ForceLogoutMessage"), ReturnToLogin);
  } else {
    Leave(ExitDestination::Channel);
  }
  co_return;
}

void RoomNetworkManager::ForceLogout(const Payload& payload) {
  if (TrySignOutWithReason(payload, ReturnToLogin)) return;
  Logger::Info("ForceLogout", "Packet");
  ForceLeaveRoom(/*isForceLogout=*/true);
}

void RoomNetworkManager::OnReconnect(ConnectResult result) {
  // This object can outlive its table. The next table requests its room when it opens.
  if (!IsTableOpen()) return ResetUntilNextRoomInfo();
  Logger::Info("Reconnect--RoomNetworkManager: " + ToString(result));
  if (result == ConnectResult::OK || result == ConnectResult::ReconnectRoom) {
    // The local player now sits at another game's table.
    if (GameModeManager::GetGameScene() != Stage::current->SceneName()) {
      const auto onFailed = WhileAlive([this] { ForceLeaveRoom(/*isForceLogout=*/false); });
      return AppBuild::OpenTableScene(onFailed);
    }
    // The server may still count the local player as AFK, so the next touch has to report that they are back.
    isAfkAtServer_ = true;
    return ReloadRoom();
  }
  const bool isReconnectedWithoutSeat = IsReconnected(result);  // otherwise, the reconnect failed
  // The exit and the reply to the login arrived in the same frame. The lobby already shows the reason, if there is one.
  if (hasLeft_ && isReconnectedWithoutSeat) return;
  // The player lost the seat before disconnecting.
  if (exitAfterResult_ && isReconnectedWithoutSeat) return LeaveAndShowReason(*exitAfterResult_);
  if (!*hasShownKickAtThisTable_) ShowMissedHandAlertInLobby();
  if (isReconnectedWithoutSeat) {
    Leave(ExitDestination::Channel);
  } else {
    ReturnToLogin();
  }
}

void RoomNetworkManager::ReloadRoom() {
  Room().StopProcedure(/*isClear=*/true);
  ReqRoomInfo();
}

// ---- AFK ----------------------------------------------------------------------------------------
void RoomNetworkManager::ShowAfkCover(bool isCovered) {
  if (isCovered && !cancelCollider30sec_) {
    cancelCollider30sec_ = Clone(Templates::current->Get("AwayShade"), &Stage::current->SceneRoot());
  }
  if (!cancelCollider30sec_ || cancelCollider30sec_->IsActive() == isCovered) return;
  cancelCollider30sec_->SetActive(isCovered);
}

void RoomNetworkManager::ReportAfkChange(bool isAfk) {
  if (isAfkAtServer_ == isAfk || !hasRoomInfo_) return;
  isAfkAtServer_ = isAfk;
  if (!isAfk) afkEndedAt_ = GameTime();
  ShowAfkCover(isAfk);
  Logger::Info(Format("SEND NO INPUT:{0}----Game:{1}", isAfk ? "true" : "false",
                      ToString(GameModeManager::GetCurrentGameMode())));
  SendNoInput(isAfk);
}

void RoomNetworkManager::StartCheckInputTime() {
  Room().CloseChatPanels();
  if (!isCheckingInput_) idleStartedAt_ = GameTime();
  isCheckingInput_ = true;
}

void RoomNetworkManager::StopCheckInputTime() {
  Logger::Info("StopCheckInputTime");
  isCheckingInput_ = false;
}

void RoomNetworkManager::InitializeCheckInputTime() {
  StopCheckInputTime();
  ShowAfkCover(false);
  isAfkAtServer_ = false;
}

void RoomNetworkManager::OnFrame() {
  if (HasTouchOrKeyPress()) {
    idleStartedAt_ = GameTime();
    if (isCheckingInput_ && !RestartsAfkCheckOnTouch()) {
      isCheckingInput_ = false;
      Logger::Info("IsInput------------>reset");
    }
    if (isAfkAtServer_) Logger::Info("+++++IsInput reset");
    ReportAfkChange(false);
  } else if (const double idle = GameTime() - idleStartedAt_; isCheckingInput_ && idle >= InputCheckTime()) {
    Logger::Info("CheckInputTime");
    Logger::Info("CheckInputTime=============> " + std::to_string(idle));
    isCheckingInput_ = false;
    isAfkAtServer_ = false;  // otherwise, ReportAfkChange would send nothing after a reconnect
    ReportAfkChange(true);
  }
}

}  // namespace plazio
