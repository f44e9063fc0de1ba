#include "games/rummy/network.h"

#include "core/game_mode.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"

namespace plazio {

COMPONENT(RummyNetwork)

IRoom& RummyNetwork::Room() const { return Game(); }
bool RummyNetwork::IsTableOpen() const { return Game().IsTableOpen(); }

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
  AddGameHandlers();
  GameNetworkManager::OnActive();
}

void RummyNetwork::AddGameHandlers() {
  using namespace Kimbo;
  const auto addRoomStateHandler = [this]<class M>(std::type_identity<M>) {
    AddRoomInfoHandler<M>([this](const M& state) {
      const bool hasOwnSeat = Game().UpdateRoomState(state);
      if (!hasOwnSeat) {
        // The table must not show this room, because another player would appear at the player's own seat.
        if (IsTableOpen()) {
          ForceLeaveRoom(false);
        } else {
          StopAndResetRoom();
        }
        return;
      }
      // Not before the table is open, because a hand could start before the player sees it.
      if (IsTableOpen()) SendReadyToPlay();
    });
  };
  addRoomStateHandler(std::type_identity<RummyGetRoomStateRes>());
  addRoomStateHandler(std::type_identity<RummyRoomStateNoti>());
  AddHandlerAfterRoomInfo<RummyPlayerJoinNoti>([](auto& message) { Game().PlayerJoin(message); });
  AddHandlerAfterRoomInfo<RummyPlayerLeaveNoti>([](auto& message) { Game().PlayerLeave(message); });
  AddHandlerAfterRoomInfo<RummyGameStartedNoti>([](auto& message) { Game().StartGame(message); });
  AddHandlerAfterRoomInfo<RummyMoneyChangeNoti>([](auto& message) { Game().MoneyChanged(message); });
  AddHandlerAfterRoomInfo<RummyPlayerNextTurnNoti>([](auto& message) { Game().NextTurn(message); });
  AddHandlerAfterRoomInfo<RummyPlayerDrawCardNoti>([](auto& message) { Game().PlayerDrawcard(message); });
  AddHandlerAfterRoomInfo<RummyPlayerDiscardNoti>([](auto& message) { Game().PlayerDiscardCard(message); });
  AddHandlerAfterRoomInfo<RummyPlayerStealCardNoti>([](auto& message) { Game().PlayerStealCard(message); });
  AddHandlerAfterRoomInfo<RummyPlayerLayDownNoti>([](auto& message) { Game().PlayerLaydownCard(message); });
  AddHandlerAfterRoomInfo<RummyPlayerLayOffNoti>([](auto& message) { Game().PlayerLayOffCard(message); });
  AddHandlerAfterRoomInfo<RummyPlayerRummyNoti>([](auto& message) { Game().PlayerRummy(message); });
  AddHandlerAfterRoomInfo<RummyGameEndNoti>([](auto& message) { Game().GameEnd(message); });
  AddHandlerAfterRoomInfo<RummyUserStealCardRes>([](auto& reply) { Game().UserStealCard(reply); });
  AddHandlerAfterRoomInfo<RummyEditMeldRes>([](auto& reply) { Game().EditRummy(reply); });
  // Other requests need a handler only for refusals. If such a request succeeds, the server tells the whole room.
  const auto addRefusalHandler = [this]<class M>(std::type_identity<M>) {
    AddHandlerAfterRoomInfo<M>([](auto& reply) {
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
  if (scene != SceneNameRummy) return StopAndResetRoom();  // also after a sign-out at the table
  MakeCurrentAndEnableReconnect();
  if (HasRoomInfo()) return SendReadyToPlay();
  // After joining, the server sends the room's state by itself. The client requests it only if it is still missing
  // after this time.
  constexpr Seconds maxWaitTime = 0.5s;
  RoomNetworkManager::ReqRoomInfo();  // only shows the busy overlay
  CallLater(maxWaitTime, &RummyNetwork::RequestRoomStateIfMissing);
}

void RummyNetwork::RequestRoomStateIfMissing() {
  if (!HasRoomInfo() && Stage::current->SceneName() == SceneNameRummy) RequestRoomState();
}

void RummyNetwork::ReqRoomInfo() {
  // Before the table is open, nothing is requested, because the server sends the room's state by itself after joining.
  if (Stage::current->SceneName() != SceneNameRummy) return StopAndResetRoom();
  RoomNetworkManager::ReqRoomInfo();
  RequestRoomState();
}

void RummyNetwork::RequestRoomState() { BrovikNetworkSender::Send(Kimbo::RummyGetRoomStateReq()); }
void RummyNetwork::SendReadyToPlay() { BrovikNetworkSender::Send(Aiocommon::AIOReadyGameToS()); }

}  // namespace plazio
