// Sends the local player's moves, and starts a procedure for each message of the server.
#pragma once
#include "protocol/TienLenRoomProto.pb.h"
#include "table/cards.h"
#include "table/room_network_manager.h"

namespace plazio {

class TienlenNetworkManager
    : public GameNetworkManager<Tienlen::RoomInfoRequest, Tienlen::StartGameToS, Tienlen::TienLenTimeOutExitToS> {
 public:
  // Picks a card, to decide who plays first. Also stops the turn timer.
  static void SendSelectTurnCard(int cardIndex);
  // Passes if `cards` is empty. Also stops the turn timer.
  static void SendThrowCard(const std::vector<CardData>& cards);
  static void SendTurnTimeOut();  // also stops the turn timer
  static void SendResumedGame();  // asks to return to the round after a pass

  void OnActive() override;
  void OnFirstFrame() override;  // only plays a sound

 private:
  FIELDS(TienlenNetworkManager, GameNetworkManager)
};

}  // namespace plazio
