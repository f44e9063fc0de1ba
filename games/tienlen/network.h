// The messages of a Tien len table.
#pragma once
#include "protocol/TienLenRoomProto.pb.h"
#include "table/cards.h"
#include "table/room_network_manager.h"

namespace plazio {

// Sends the player's moves, and starts a procedure for each message of the server.
class TienlenNetworkManager
    : public GameNetworkManager<Tienlen::RoomInfoRequest, Tienlen::StartGameToS, Tienlen::TienLenTimeOutExitToS> {
 public:
  static void SendSelectTurnCard(int cardIndex);  // picks a card, to decide who plays first; stops the turn timer
  static void SendThrowCard(const std::vector<CardData>& cards);  // stops the turn timer; empty: the player passes
  static void SendTurnTimeOut();                                  // the player hasn't played in time
  static void SendResumedGame();                                  // asks to return to the round after a pass

  void OnActive() override;      // subscribes to the server's messages
  void OnFirstFrame() override;  // plays the sound of a table that opens

 private:
  FIELDS(TienlenNetworkManager, GameNetworkManager)
};

}  // namespace plazio
