#include "games/rummy/network.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/panels.h"
#include "session/kick_out.h"
#include "table/room_network_manager.h"

namespace plazio {

COMPONENT(RummyNetwork)

static RummyGameManager& Game() { return *RummyGameManager::Instance(); }

// ---- ways out that the player did not choose ----------------------------------------------------
static void ToChannel() {
  Game().LeaveRoom();
  ProcedureManager::ExitRoom(ProcedureManager::Return::InChannel);
}

static void StopReconnect() {  // the sign-in switches it on again
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
}

static void ToLogin() {
  StopReconnect();
  Game().LeaveRoom();
  ProcedureManager::ExitRoom(ProcedureManager::Return::Login);
}

static void LoggedOut(const Payload& payload) {
  StopReconnect();
  if (payload.GetPacket(WireName<Common::LoginResult>())) return TellForceLogout(payload, ToLogin);
  PopupUtil::Tell(Translate("@Popup_ForceLogoutMessage"), ToLogin);
}

// ---- what it hears ------------------------------------------------------------------------------
void RummyNetwork::OnActive() {
  Listen(Stage::current->onSceneLoaded, &RummyNetwork::OnSceneLoaded);
  if (auto reconnect = ReconnectManager::Instance()) Listen(reconnect->onConnectResult, &RummyNetwork::OnReconnect);
}

void RummyNetwork::OnFrame() {  // each game has a user of its own on the server
  UserAgent* user = GameModeManager::GetCurrentGameMode() == GameType::Kimbo ? Util::GetUser() : nullptr;
  if (user == user_) return;
  Deafen();
  user_ = user;
  if (user) HearAll();
}

void RummyNetwork::Deafen() {
  for (auto& subscription : std::exchange(hearing_, {})) subscription.end();
  user_ = nullptr;
}

template <class M> void RummyNetwork::Hear(std::function<void(const M&)> act) {
  hearing_.push_back(user_->AddListener<M>([act](UserAgent&, const M& message) {
    ShowMessageLog(message);
    Guard("rummy", WireName<M>().c_str(), [&] { act(message); });
  }));
}

void RummyNetwork::HearAll() {
  using namespace Kimbo;
  Hear<RummyGetRoomStateRes>([](auto& state) {
    Game().UpdateRoomState(state);
    SendReady();
  });
  Hear<RummyRoomStateNoti>([](auto& state) {
    Game().UpdateRoomState(state);
    SendReady();
  });
  Hear<RummyPlayerJoinNoti>([](auto& message) { Game().PlayerJoin(message); });
  Hear<RummyPlayerLeaveNoti>([](auto& message) { Game().PlayerLeave(message); });
  Hear<RummyGameStartedNoti>([](auto& message) { Game().StartGame(message); });
  Hear<RummyMoneyChangeNoti>([](auto& message) { Game().MoneyChanged(message); });
  Hear<RummyPlayerNextTurnNoti>([](auto& message) { Game().NextTurn(message); });
  Hear<RummyPlayerDrawCardNoti>([](auto& message) { Game().PlayerDrawcard(message); });
  Hear<RummyPlayerDiscardNoti>([](auto& message) { Game().PlayerDiscardCard(message); });
  Hear<RummyPlayerStealCardNoti>([](auto& message) { Game().PlayerStealCard(message); });
  Hear<RummyPlayerLayDownNoti>([](auto& message) { Game().PlayerLaydownCard(message); });
  Hear<RummyPlayerLayOffNoti>([](auto& message) { Game().PlayerLayOffCard(message); });
  Hear<RummyPlayerRummyNoti>([](auto& message) { Game().PlayerRummy(message); });
  Hear<RummyGameEndNoti>([](auto& message) { Game().GameEnd(message); });
  // Of the answers to his own wishes only these change something: what was granted, everybody is told.
  Hear<RummyUserStealCardRes>([](auto& answer) { Game().UserStealCard(answer); });
  Hear<RummyEditMeldRes>([](auto& answer) { Game().EditRummy(answer); });
  Hear<RummyUserDrawCardRes>([](auto& answer) {
    if (answer.result() == RummyUserDrawCardRes::ERROR) Game().RequestRefused();
  });
  Hear<RummyUserDiscardRes>([](auto& answer) {
    if (answer.result() == RummyUserDiscardRes::ERROR) Game().RequestRefused();
  });
  Hear<RummyUserLayDownRes>([](auto&) {});  // for the log
  Hear<RummyUserLayOffRes>([](auto&) {});
  Hear<RummyUserRummyRes>([](auto&) {});
  Hear<Common::ExitRoomToC>([](auto& exit) { Game().ExitRoom(exit); });
  Hear<Common::DisconnectRoomToC>([](auto& message) { Game().DisconnectRoom(message); });
  Hear<Common::ChatMessageToC>([](auto& said) { Game().ChatMessage(said); });
  Hear<Common::EmoticonToC>([](auto& said) { Game().Emoticon(said); });
  Hear<Common::ExpressFeelingToC>([](auto& felt) { Game().ExpressFeeling(felt); });
  Hear<Common::PlayerInviteResultToC>(&RoomNetworkManager::TellInvited);
  Hear<Aiocommon::AIOKickOutToC>([](auto&) {
    if (ProcedureManager::tellInLobby) ProcedureManager::tellInLobby("@PopupMessage_AIOKickOutRoom");
  });
  hearing_.push_back(user_->onForceLeaveRoomListeners.Add([](auto&...) {
    if (Game().IsAtTable()) ToChannel();
  }));
  hearing_.push_back(user_->onForceLogoutListeners.Add([](UserAgent&, const Payload& why) {
    if (Game().IsAtTable()) LoggedOut(why);
  }));
}

void RummyNetwork::OnSceneLoaded(const std::string& scene) {  // he may come here without having joined just now
  if (scene == SceneNameRummy && !Game().HasRoomState()) RequestRoomState();
}

void RummyNetwork::OnReconnect(ConnectResult result) {
  if (!Game().IsAtTable()) return;
  switch (result) {
    case ConnectResult::OK:
    case ConnectResult::ReconnectRoom: return Game().OnRejoinRoom();
    case ConnectResult::Reconnect:
    case ConnectResult::ReconnectLobby:
      if (auto notice = WebGLVisibilityChangeEvent::Instance()) notice->ShowPopupKickOut();
      return ToChannel();
    default: ToLogin();
  }
}

// ---- what it says -------------------------------------------------------------------------------
void RummyNetwork::RequestExitRoom(bool isPause) {
  Common::ExitRoomToS exit;
  exit.set_is_pause(isPause);
  BrovikNetworkSender::Send(exit);
}
void RummyNetwork::RequestRoomState() { BrovikNetworkSender::Send(Kimbo::RummyGetRoomStateReq()); }
void RummyNetwork::SendReady() { BrovikNetworkSender::Send(Aiocommon::AIOReadyGameToS()); }

}  // namespace plazio
