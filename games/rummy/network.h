// Receives and sends the messages of rummy. Lives as long as the app, because the room's state arrives while the
// table's scene is still loading. While another game is played, this component handles no messages.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class RummyNetwork
    : public GameNetworkManager<Kimbo::RummyGetRoomStateReq, Kimbo::RummyStartGameReq, Kimbo::KimboTimeOutExitToS> {
 public:
  static void RequestRoomState();
  static void SendReadyToPlay();  // during a hand, the server replies with the current turn

  void OnCreated() override { object.KeepAcrossScenes(); }
  void OnActive() override;  // adds the message handlers if the current game is rummy
  void OnFrame() override;   // after a change of the game or the connection, adds the handlers again

 protected:
  IRoom& Room() const override;  // the game manager
  bool IsTableOpen() const override;
  // At the table, requests the room's state. In any other scene, only resets the state, because the server sends a new
  // one when the player joins a room.
  void ReqRoomInfo() override;
  ExitDestination DestinationWithoutGold() const override { return ExitDestination::Channel; }

 private:
  void AddRummyHandlers();
  // At the table, tells the server that the local player is ready. If the room's state is missing, waits a moment for
  // it and then requests it. In any other scene, resets the state.
  void OnSceneLoaded(const std::string& scene);
  void RequestMissingRoomState();

  UserAgent* user_ = nullptr;  // the connection whose messages are handled; null while another game is played
  FIELDS(RummyNetwork, GameNetworkManager)
};

}  // namespace plazio
