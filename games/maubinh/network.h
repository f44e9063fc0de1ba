// The Mau binh table's door to the server: who hears which of its own messages, and what the table says.
#pragma once
#include "protocol/TuvoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class MBNetWork : public GameNetworkManager<Common::RoomInfoRequest, Common::StartGameToS, Common::TuvoTimeOutExitToS> {
 public:
  static MBNetWork* Instance() { return dynamic_cast<MBNetWork*>(RoomNetworkManager::Instance()); }

  // Both block the back key until the answer is there.
  void RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement);
  void RequestSubmitCards(const Common::MBCardArrangement& arrangement);

  void OnActive() override;

 protected:
  IRoom& Room() const override;
  void ReloadRoom() override;
  double InputCheckTime() const override { return 60; }
  bool NeedsRepeatedInput() const override { return true; }  // until he has submitted

 private:
  FIELDS(MBNetWork, GameNetworkManager)
};

}  // namespace plazio
