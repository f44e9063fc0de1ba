// The table's messages: each one from the server becomes a procedure.
#pragma once
#include "games/tienlen/result.h"
#include "table/cards.h"
#include "table/room_network_manager.h"

namespace plazio {

class TienlenNetworkManager : public RoomNetworkManager {
 public:
  static void SendSelectTurnCard(int cardIndex);
  static void SendStartGame();
  static void SendThrowCard(const std::vector<CardData>& cards);  // none: he passes
  static void SendTurnTimeOut();
  static void SendResumedGame();
  static void SendGameReady();

  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void ReqRoomInfo() override;
  void SendNoInput(bool isTimeOut) override;
  FIELDS(TienlenNetworkManager, RoomNetworkManager)
};

}  // namespace plazio
