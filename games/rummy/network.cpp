#include "games/rummy/network.h"

#include "core/game_mode.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"

namespace plazio {

COMPONENT(RummyNetwork)

IRoom& RummyNetwork::Room() const { return Game(); }
bool RummyNetwork::IsAtTable() const { return Game().IsAtTable(); }

// ---- messages from the server -------------------------------------------------------------------
// Each game has its own connection to the server.
void RummyNetwork::OnFrame() {
  UserAgent* user = GameModeManager::GetCurrentGameMode() == GameType::Kimbo ? Util::GetUser() : nullptr;
  if (user != user_) {
    user_ = user;
    Logger::Info(user_ ? "Enable RummyNetwork" : "Disable RummyNetwork");
    SetEnabled(false);
    SetEnabled(true);
  }
  GameNetworkManager::OnFrame();
}

void RummyNetwork::OnActive() {
  if (!user_) return;
  Listen(Stage::current->onSceneLoaded, &RummyNetwork::OnSceneLoaded);
  AddGameHandlers();
  GameNetworkManager::OnActive();
}

void RummyNetwork::AddGameHandlers() {
  using namespace Kimbo;
  const auto hearRoom = [this]<class M>(std::type_identity<M>) {
    AddRoomInfoHandler<M>([this](const M& state) {
      // If the player has no seat in the room, the table must not show it: somebody else would appear in the player's
      // place.
      const bool isHis = Game().UpdateRoomState(state);
      if (!isHis) return IsAtTable() ? ForceLeaveRoom(false) : ResetRoomState();
      if (IsAtTable()) SendReady();  // only at an open table: otherwise a hand could start unseen
    });
  };
  hearRoom(std::type_identity<RummyGetRoomStateRes>());
  hearRoom(std::type_identity<RummyRoomStateNoti>());
  AddRoomHandler<RummyPlayerJoinNoti>([](auto& message) { Game().PlayerJoin(message); });
  AddRoomHandler<RummyPlayerLeaveNoti>([](auto& message) { Game().PlayerLeave(message); });
  AddRoomHandler<RummyGameStartedNoti>([](auto& message) { Game().StartGame(message); });
  AddRoomHandler<RummyMoneyChangeNoti>([](auto& message) { Game().MoneyChanged(message); });
  AddRoomHandler<RummyPlayerNextTurnNoti>([](auto& message) { Game().NextTurn(message); });
  AddRoomHandler<RummyPlayerDrawCardNoti>([](auto& message) { Game().PlayerDrawcard(message); });
  AddRoomHandler<RummyPlayerDiscardNoti>([](auto& message) { Game().PlayerDiscardCard(message); });
  AddRoomHandler<RummyPlayerStealCardNoti>([](auto& message) { Game().PlayerStealCard(message); });
  AddRoomHandler<RummyPlayerLayDownNoti>([](auto& message) { Game().PlayerLaydownCard(message); });
  AddRoomHandler<RummyPlayerLayOffNoti>([](auto& message) { Game().PlayerLayOffCard(message); });
  AddRoomHandler<RummyPlayerRummyNoti>([](auto& message) { Game().PlayerRummy(message); });
  AddRoomHandler<RummyGameEndNoti>([](auto& message) { Game().GameEnd(message); });
  // These two replies are always handled. For the requests below, a success is announced to the whole room, so only
  // refusals are handled.
  AddRoomHandler<RummyUserStealCardRes>([](auto& answer) { Game().UserStealCard(answer); });
  AddRoomHandler<RummyEditMeldRes>([](auto& answer) { Game().EditRummy(answer); });
  const auto hearRefusal = [this]<class M>(std::type_identity<M>) {
    AddRoomHandler<M>([](auto& answer) {
      if (answer.result() != M::SUCCESS) Game().StopWaitingForReply();
    });
  };
  hearRefusal(std::type_identity<RummyUserDrawCardRes>());
  hearRefusal(std::type_identity<RummyUserDiscardRes>());
  hearRefusal(std::type_identity<RummyUserLayDownRes>());
  hearRefusal(std::type_identity<RummyUserLayOffRes>());
}

// ---- the room -----------------------------------------------------------------------------------
void RummyNetwork::OnSceneLoaded(const std::string& scene) {
  if (scene != SceneNameRummy) return ResetRoomState();  // also after a sign-out at the table
  MakeCurrent();
  if (HasRoomInfo()) return SendReady();
  // After joining, the server sends the state by itself. It is requested if it has not come by then.
  constexpr Seconds patience = 0.5s;
  RoomNetworkManager::ReqRoomInfo();
  CallLater(patience, &RummyNetwork::RequestRoomStateIfMissing);
}

void RummyNetwork::RequestRoomStateIfMissing() {
  if (!HasRoomInfo() && Stage::current->SceneName() == SceneNameRummy) RequestRoomState();
}

void RummyNetwork::ReqRoomInfo() {
  // After joining, the server sends the state by itself.
  if (Stage::current->SceneName() != SceneNameRummy) return ResetRoomState();
  RoomNetworkManager::ReqRoomInfo();
  RequestRoomState();
}

void RummyNetwork::RequestRoomState() { BrovikNetworkSender::Send(Kimbo::RummyGetRoomStateReq()); }
void RummyNetwork::SendReady() { BrovikNetworkSender::Send(Aiocommon::AIOReadyGameToS()); }

}  // namespace plazio
