// Receives and sends the messages of rummy. It lives as long as the app, because the room's state arrives while the
// table's scene is still loading. While another game is played it handles no messages.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class RummyNetwork
    : public GameNetworkManager<Kimbo::RummyGetRoomStateReq, Kimbo::RummyStartGameReq, Kimbo::KimboTimeOutExitToS> {
 public:
  static void RequestRoomState();
  static void SendReadyToPlay();

  void OnCreated() override { object.KeepAcrossScenes(); }
  void OnActive() override;
  void OnFrame() override;

 protected:
  IRoom& Room() const override;
  bool IsTableOpen() const override;
  void ReqRoomInfo() override;  // requests the room's state if the table is open
  ExitDestination DestinationWithoutGold() const override { return ExitDestination::Channel; }

 private:
  void AddGameHandlers();
  // At the table, tells the server that the player is ready, or waits for the room's state. In any other scene, resets
  // the state.
  void OnSceneLoaded(const std::string& scene);
  void RequestRoomStateIfMissing();

  UserAgent* user_ = nullptr;  // the connection whose messages are handled; null: another game is played
  FIELDS(RummyNetwork, GameNetworkManager)
};

}  // namespace plazio
