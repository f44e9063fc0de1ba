// Sends the messages of a Xi to table and starts a procedure for each message from the server.
#pragma once
#include "protocol/XitoRoomProto.pb.h"
#include "table/room_network_manager.h"

namespace plazio {

class XitoNetworkManager
    : public GameNetworkManager<Xito::RoomInfoRequest, Xito::StartGameToS, Xito::XitoTimeOutExitToS> {
 public:
  // ---- moves of the local player, which also stop the player's timer

  // Sends the card that all players will see. `discardCard` is ignored in rooms without a discard. Cards are numbers
  // from CardData::GetServerData.
  static void SendSelectCard(int selectCard, int discardCard = 0);
  // Marks the card as the discard, or removes the mark if `isCancel` is true.
  static void SendRegisterDiscardCard(int cardNumber, bool isCancel);
  // `bettingType` is the number of an XitoBet, not of a BettingType. `isTimeOutDie` says that the player folds because
  // the turn timed out.
  static void SendBetting(int bettingType, bool isTimeOutDie);

  // ---- other messages

  // Reports that the client showed all bets of an AutoBettingToC.
  static void SendAutoBettingDone();

  void OnActive() override;
  void OnFirstFrame() override;  // only plays a sound

 private:
  FIELDS(XitoNetworkManager, GameNetworkManager)
};

}  // namespace plazio
