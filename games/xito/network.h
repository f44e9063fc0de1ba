// The messages of a Xi to table. Each one from the server becomes a procedure.
#pragma once
#include "protocol/XitoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class XitoNetworkManager
    : public GameNetworkManager<Xito::RoomInfoRequest, Xito::StartGameToS, Xito::XitoTimeOutExitToS> {
 public:
  // ---- the player's moves. These functions also stop the player's timer.
  // Sends the card that the player shows to the others, and in rooms with a discard the card to throw away. Cards are
  // the numbers that CardData::GetServerData returns.
  static void SendSelectCard(int selectCard, int discardCard = 0);
  // Marks the card that the player will discard. isCancel: takes the discard back.
  static void SendRegisterDiscardCard(int card, bool isCancel);
  // bettingType: the number of an XitoBet, not of a BettingType. isTimeOutDie: folds because the time is over.
  static void SendBetting(int bettingType, bool isTimeOutDie);

  // Tells the server that the client has shown the bets that the server made for the players.
  static void SendAutoBettingDone();

  void OnActive() override;      // registers a procedure for each message
  void OnFirstFrame() override;  // plays the sound for entering the table

 private:
  FIELDS(XitoNetworkManager, GameNetworkManager)
};

}  // namespace plazio
