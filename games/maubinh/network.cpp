#include "games/maubinh/network.h"

#include "games/maubinh/game_manager.h"

namespace plazio {

COMPONENT(MBNetWork)

IRoom& MBNetWork::Room() const { return *MBGameManager::Instance(); }

void MBNetWork::OnActive() {
  const auto addHandler = [this]<class M>(void (MBGameManager::*method)(const M&)) {
    AddMessageHandler<M>([method](const M& message) { ((*MBGameManager::Instance()).*method)(message); });
  };
  AddRoomInfoHandler<Common::RoomInfoReply>(
      [](const auto& reply) { MBGameManager::Instance()->UpdateRoomInfo(reply); });
  addHandler(&MBGameManager::AddPlayerToRoom);
  addHandler(&MBGameManager::StartGame);
  addHandler(&MBGameManager::EndGameNoti);
  addHandler(&MBGameManager::IgnoreNaturalNoti);
  addHandler(&MBGameManager::ReMainTimeNoti);
  addHandler(&MBGameManager::SubmitCardUpdateNoti);
  addHandler(&MBGameManager::CardArrangementUpdateRes);
  addHandler(&MBGameManager::SubmitCardRes);
  ListenUntilInactive(ClientNetwork::AddHandler<Aiocommon::AIOBossCanStartGameNoti>(*this, [this](const auto&) {
    // The server sends this message only once, possibly before the room info. The base class handles it only after the
    // room info, so the earlier case is handled here.
    if (!HasRoomInfo()) Room().BossCanStartGame();
  }));
  GameNetworkManager::OnActive();
}

// The new scene requests the state of the room.
void MBNetWork::ReloadRoom() {
  Room().StopProcedure(/*isClear=*/true);
  MBGameManager::isInitScene = false;  // the player was already at this table
  MBArrangeCardController::Instance()->SaveSelectedCard();
  ChatManagerCanvasUI::Instance()->SaveDraftForReconnect();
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
