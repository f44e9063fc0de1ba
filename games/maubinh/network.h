#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

// Sends and receives the messages of the Mau binh table. The protocol calls this game Tuvo.
class MBNetWork : public GameNetworkManager<Common::RoomInfoRequest, Common::StartGameToS, Common::TuvoTimeOutExitToS> {
 public:
  // Returns null if no Mau binh table is open.
  static MBNetWork* Instance() { return dynamic_cast<MBNetWork*>(RoomNetworkManager::Instance()); }

  // Asks the server to exchange two cards. `arrangement` is the order after the exchange. Blocks the back key until the
  // server replies.
  void RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement);
  void RequestSubmitCards(const Common::MBCardArrangement& arrangement);  // also blocks the back key until the reply

  void OnActive() override;

 protected:
  IRoom& Room() const override;
  void ReloadRoom() override;                            // opens the table's scene again
  double InputCheckTime() const override { return 60; }  // seconds without a touch until the player is AFK
  // In other games, each turn begins the check. This game has no turns, so a touch restarts the check.
  bool RestartsAfkCheckOnTouch() const override { return true; }

 private:
  FIELDS(MBNetWork, GameNetworkManager)
};

}  // namespace plazio
