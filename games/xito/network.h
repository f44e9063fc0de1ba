// The messages of a Xi to table. Each one from the server becomes a procedure.
#pragma once
#include "protocol/XitoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class XitoNetworkManager
    : public GameNetworkManager<Xito::RoomInfoRequest, Xito::StartGameToS, Xito::XitoTimeOutExitToS> {
 public:
  // ---- the player's moves
  // These functions also stop the player's timer. Cards are the numbers that CardData::GetServerData returns.
  // discardCard: only used in rooms with a discard.
  static void SendSelectCard(int selectCard, int discardCard = 0);
  // Marks the card that the player will discard. isCancel: takes the discard back.
  static void SendRegisterDiscardCard(int card, bool isCancel);
  static void SendBetting(int bettingType, bool isTimeOutDie);  // isTimeOutDie: folds because the time is over

  static void SendAutoBettingDone();  // the client has shown the bets that the server made for the players

  void OnActive() override;      // registers a procedure for each message
  void OnFirstFrame() override;  // plays the sound for entering the table

 private:
  FIELDS(XitoNetworkManager, GameNetworkManager)
};

}  // namespace plazio
