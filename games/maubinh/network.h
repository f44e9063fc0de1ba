// Sends and receives the messages of the Mau binh table.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class MBNetWork : public GameNetworkManager<Common::RoomInfoRequest, Common::StartGameToS, Common::TuvoTimeOutExitToS> {
 public:
  // Returns null if no Mau binh table is open.
  static MBNetWork* Instance() { return dynamic_cast<MBNetWork*>(RoomNetworkManager::Instance()); }

  // Sends the order after an exchange of two cards. Blocks the back key until the server has replied.
  void RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement);
  // Sends the final order. Blocks the back key until the server has replied.
  void RequestSubmitCards(const Common::MBCardArrangement& arrangement);

  void OnActive() override;  // subscribes to the server's messages

 protected:
  IRoom& Room() const override;
  void ReloadRoom() override;  // opens the table's scene again, which then requests the room's state
  double InputCheckTime() const override { return 60; }           // seconds without a touch until the player is AFK
  bool RestartsAfkCheckOnTouch() const override { return true; }  // until the cards are submitted

 private:
  FIELDS(MBNetWork, GameNetworkManager)
};

}  // namespace plazio
