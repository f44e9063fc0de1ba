#include "games/maubinh/network.h"

#include "games/maubinh/game_manager.h"

namespace plazio {

COMPONENT(MBNetWork)

IRoom& MBNetWork::Room() const { return *MBGameManager::Instance(); }

void MBNetWork::OnActive() {
  const auto hear = [this]<class M>(void (MBGameManager::*act)(const M&)) {
    AddRoomHandler<M>([act](const M& message) { ((*MBGameManager::Instance()).*act)(message); });
  };
  AddRoomInfoHandler<Common::RoomInfoReply>(
      [](const auto& reply) { MBGameManager::Instance()->UpdateRoomInfo(reply); });
  hear(&MBGameManager::AddPlayerToRoom);
  hear(&MBGameManager::StartGame);
  hear(&MBGameManager::EndGameNoti);
  hear(&MBGameManager::NaturalNoti);
  hear(&MBGameManager::ReMainTimeNoti);
  hear(&MBGameManager::SubmitCardUpdateNoti);
  hear(&MBGameManager::CardArrangementUpdateRes);
  hear(&MBGameManager::SubmitCardRes);
  Listen(ClientNetwork::AddHandler<Aiocommon::AIOBossCanStartGameNoti>(*this, [this](const auto&) {
    // This message comes only once, and possibly before the room info.
    if (!HasRoomInfo()) Room().BossCanStartGame();
  }));
  GameNetworkManager::OnActive();
}

// Opens the scene again, with the state that the server has.
void MBNetWork::ReloadRoom() {
  Room().StopProcedure(true);
  MBGameManager::isInitScene = false;
  MBArrangeCardController::Instance()->SaveSelectedCard();
  ChatManagerCanvasUI::Instance()->SaveDraft();
  AppBuild::OpenTableScene();
}

// ---- requests to the server ---------------------------------------------------------------------
void MBNetWork::RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement) {
  Indicator::Instance()->BlockUI();
  Common::MBCardArangementUpdateReq request;
  *request.mutable_cardarrangement() = arrangement;
  BrovikNetworkSender::Send(request);
}

void MBNetWork::RequestSubmitCards(const Common::MBCardArrangement& arrangement) {
  Indicator::Instance()->BlockUI();
  Common::MBSubmitCardReq request;
  *request.mutable_cardarrangement() = arrangement;
  BrovikNetworkSender::Send(request);
}

}  // namespace plazio
