// Sends the local player's moves, and starts a procedure for each message of the server.
#pragma once
#include "protocol/TienLenRoomProto.pb.h"
#include "table/cards.h"
#include "table/room_network_manager.h"

namespace plazio {

class TienlenNetworkManager
    : public GameNetworkManager<Tienlen::RoomInfoRequest, Tienlen::StartGameToS, Tienlen::TienLenTimeOutExitToS> {
 public:
  // ---- moves, which also stop the turn timer
  static void SendSelectTurnCard(int cardIndex);                  // picks a face-down card, to decide who plays first
  static void SendThrowCard(const std::vector<CardData>& cards);  // passes if `cards` is empty
  static void SendTurnTimeOut();

  static void SendResumedGame();  // asks to return to the round after a pass

  void OnActive() override;
  void OnFirstFrame() override;  // only plays a sound

 private:
  FIELDS(TienlenNetworkManager, GameNetworkManager)
};

}  // namespace plazio
