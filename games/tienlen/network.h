// The table's messages: each one from the server becomes a procedure.
#pragma once
#include "protocol/TienLenRoomProto.pb.h"
#include "table/cards.h"
#include "table/room_network_manager.h"

namespace plazio {

class TienlenNetworkManager : public RoomNetworkManager {
 public:
  static TienlenNetworkManager* Instance() { return instance_.Get(); }

  void SendSelectTurnCard(int cardIndex);
  void SendStartGame();
  void SendThrowCard(const std::vector<CardData>& cards, bool isTimeOut);  // none: he passes
  void SendResumedGame();
  void SendGameReady();

  void OnCreated() override;
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void ReqRoomInfo() override;
  void SendNoInput(bool isTimeOut) override;
  void GameResult(const Tienlen::GameResultToC& result);
  static inline Ref<TienlenNetworkManager> instance_;
  FIELDS(TienlenNetworkManager, RoomNetworkManager)
};

}  // namespace plazio
