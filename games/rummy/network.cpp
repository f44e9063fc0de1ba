#include "games/rummy/network.h"

#include "core/game_mode.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"

namespace plazio {

COMPONENT(RummyNetwork)

IRoom& RummyNetwork::Room() const { return Game(); }
bool RummyNetwork::IsTableOpen() const { return Game().IsTableSceneOpen(); }

// ---- messages from the server -------------------------------------------------------------------
// Each game has its own connection to the server. If the player changes the game or gets a new connection, the
// component is disabled and enabled again, so that OnActive adds the handlers to the new connection.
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
  ListenUntilInactive(Stage::current->onSceneLoaded, &RummyNetwork::OnSceneLoaded);
  AddRummyHandlers();
  GameNetworkManager::OnActive();
}

void RummyNetwork::AddRummyHandlers() {
  using namespace Kimbo;
  const auto addRoomStateHandler = [this]<class M>(std::type_identity<M>) {
    AddRoomInfoHandler<M>([this](const M& state) {
      const bool hasOwnSeat = Game().UpdateRoomState(state);
      if (!hasOwnSeat) {
        // The table must not show this room, because another player would appear at the local player's seat.
        if (IsTableOpen()) {
          ForceLeaveRoom(/*isForceLogout=*/false);
        } else {
          ResetUntilNextRoomInfo();
        }
        return;
      }
      // Only when the table is open. Otherwise, a hand could start before the local player sees the table.
      if (IsTableOpen()) SendReadyToPlay();
    });
  };
  addRoomStateHandler(std::type_identity<RummyGetRoomStateRes>());
  addRoomStateHandler(std::type_identity<RummyRoomStateNoti>());
  AddMessageHandler<RummyPlayerJoinNoti>([](auto& message) { Game().PlayerJoin(message); });
  AddMessageHandler<RummyPlayerLeaveNoti>([](auto& message) { Game().PlayerLeave(message); });
  AddMessageHandler<RummyGameStartedNoti>([](auto& message) { Game().StartGame(message); });
  AddMessageHandler<RummyMoneyChangeNoti>([](auto& message) { Game().MoneyChanged(message); });
  AddMessageHandler<RummyPlayerNextTurnNoti>([](auto& message) { Game().NextTurn(message); });
  AddMessageHandler<RummyPlayerDrawCardNoti>([](auto& message) { Game().PlayerDrawcard(message); });
  AddMessageHandler<RummyPlayerDiscardNoti>([](auto& message) { Game().PlayerDiscardCard(message); });
  AddMessageHandler<RummyPlayerStealCardNoti>([](auto& message) { Game().PlayerStealCard(message); });
  AddMessageHandler<RummyPlayerLayDownNoti>([](auto& message) { Game().PlayerLaydownCard(message); });
  AddMessageHandler<RummyPlayerLayOffNoti>([](auto& message) { Game().PlayerLayOffCard(message); });
  AddMessageHandler<RummyPlayerRummyNoti>([](auto& message) { Game().PlayerRummy(message); });
  AddMessageHandler<RummyGameEndNoti>([](auto& message) { Game().GameEnd(message); });
  AddMessageHandler<RummyUserStealCardRes>([](auto& reply) { Game().UserStealCard(reply); });
  AddMessageHandler<RummyEditMeldRes>([](auto& reply) { Game().EditRummy(reply); });
  // Other requests need a handler only for refusals. If such a request succeeds, the server tells the whole room.
  const auto addRefusalHandler = [this]<class M>(std::type_identity<M>) {
    AddMessageHandler<M>([](auto& reply) {
      if (reply.result() != M::SUCCESS) Game().StopWaitingForReply();
    });
  };
  addRefusalHandler(std::type_identity<RummyUserDrawCardRes>());
  addRefusalHandler(std::type_identity<RummyUserDiscardRes>());
  addRefusalHandler(std::type_identity<RummyUserLayDownRes>());
  addRefusalHandler(std::type_identity<RummyUserLayOffRes>());
}

// ---- the room -----------------------------------------------------------------------------------
void RummyNetwork::OnSceneLoaded(const std::string& scene) {
  if (scene != SceneNameRummy) return ResetUntilNextRoomInfo();  // also after a sign-out at the table
  MakeCurrentAndEnableReconnect();
  if (HasRoomInfo()) return SendReadyToPlay();
  // After joining, the server sends the room's state unasked. The client requests it only if it is still missing
  // after this time.
  constexpr Seconds maxWaitTime = 0.5s;
  RoomNetworkManager::ReqRoomInfo();  // only shows the busy overlay
  CallLater(maxWaitTime, &RummyNetwork::RequestMissingRoomState);
}

void RummyNetwork::RequestMissingRoomState() {
  if (!HasRoomInfo() && Stage::current->SceneName() == SceneNameRummy) RequestRoomState();
}

void RummyNetwork::ReqRoomInfo() {
  if (Stage::current->SceneName() != SceneNameRummy) return ResetUntilNextRoomInfo();
  RoomNetworkManager::ReqRoomInfo();  // only shows the busy overlay
  RequestRoomState();
}

void RummyNetwork::RequestRoomState() { BrovikNetworkSender::Send(Kimbo::RummyGetRoomStateReq()); }
void RummyNetwork::SendReadyToPlay() { BrovikNetworkSender::Send(Aiocommon::AIOReadyGameToS()); }

}  // namespace plazio
