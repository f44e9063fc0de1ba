// Sends and receives the messages of the Mau binh table.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class MBNetWork : public GameNetworkManager<Common::RoomInfoRequest, Common::StartGameToS, Common::TuvoTimeOutExitToS> {
 public:
  static MBNetWork* Instance() { return dynamic_cast<MBNetWork*>(RoomNetworkManager::Instance()); }

  // Both block the back key until the server has replied.
  void RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement);
  void RequestSubmitCards(const Common::MBCardArrangement& arrangement);

  void OnActive() override;

 protected:
  IRoom& Room() const override;
  void ReloadRoom() override;  // opens the table's scene again, which then requests the room's state
  double InputCheckTime() const override { return 60; }
  bool RestartsAfkCheckOnTouch() const override { return true; }  // until the cards are submitted

 private:
  FIELDS(MBNetWork, GameNetworkManager)
};

}  // namespace plazio
