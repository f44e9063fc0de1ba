#include "games/rummy/network.h"

#include "core/game_mode.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/here.h"

namespace plazio {

COMPONENT(RummyNetwork)

IRoom& RummyNetwork::Room() const { return Game(); }
bool RummyNetwork::IsAtTable() const { return Game().IsAtTable(); }

// ---- what it hears ------------------------------------------------------------------------------
void RummyNetwork::OnFrame() {  // each game has a user of its own on the server
  UserAgent* user = GameModeManager::GetCurrentGameMode() == GameType::Kimbo ? Util::GetUser() : nullptr;
  if (user != user_) {
    user_ = user;
    Logger::Info(user_ ? "Enable RummyNetwork" : "Disable RummyNetwork");
    SetEnabled(false);
    SetEnabled(true);
  }
  NetworkOf::OnFrame();
}

void RummyNetwork::OnActive() {
  if (!user_) return;
  Listen(Stage::current->onSceneLoaded, &RummyNetwork::OnSceneLoaded);
  HearGame();
  NetworkOf::OnActive();
}

void RummyNetwork::HearGame() {
  using namespace Kimbo;
  const auto hearRoom = [this]<class M>(std::type_identity<M>) {
    HearRoomInfo<M>([this](const M& state) {
      const bool isHis = Game().UpdateRoomState(state);  // else somebody else would sit in his place
      if (!isHis) return IsAtTable() ? ForceLeaveRoom(false) : ForgetRoom();
      if (IsAtTable()) SendReady();  // else a hand might begin that he cannot see yet
    });
  };
  hearRoom(std::type_identity<RummyGetRoomStateRes>());
  hearRoom(std::type_identity<RummyRoomStateNoti>());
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
  const auto hearRefusal = [this]<class M>(std::type_identity<M>) {
    Hear<M>([](auto& answer) {
      if (answer.result() != M::SUCCESS) Game().EndRequest();
    });
  };
  hearRefusal(std::type_identity<RummyUserDrawCardRes>());
  hearRefusal(std::type_identity<RummyUserDiscardRes>());
  hearRefusal(std::type_identity<RummyUserLayDownRes>());
  hearRefusal(std::type_identity<RummyUserLayOffRes>());
}

// ---- the room -----------------------------------------------------------------------------------
void RummyNetwork::OnSceneLoaded(const std::string& scene) {
  if (scene != SceneNameRummy) return ForgetRoom();  // also when he was signed out at the table
  Publish();
  if (HasRoomInfo()) return SendReady();
  constexpr Seconds patience = 0.5s;  // whoever has joined just now is told without asking
  RoomNetworkManager::ReqRoomInfo();
  CallLater(patience, &RummyNetwork::AskUnlessTold);
}

void RummyNetwork::AskUnlessTold() {
  if (!HasRoomInfo() && Stage::current->SceneName() == SceneNameRummy) RequestRoomState();
}

void RummyNetwork::ReqRoomInfo() {
  if (Stage::current->SceneName() != SceneNameRummy) return ForgetRoom();  // whoever joins is told without asking
  RoomNetworkManager::ReqRoomInfo();
  RequestRoomState();
}

void RummyNetwork::RequestRoomState() { BrovikNetworkSender::Send(Kimbo::RummyGetRoomStateReq()); }
void RummyNetwork::SendReady() { BrovikNetworkSender::Send(Aiocommon::AIOReadyGameToS()); }

}  // namespace plazio
