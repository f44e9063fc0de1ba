// The seats of the Xi to table, and the time that players have to act.
#pragma once
#include "games/xito/seat.h"
#include "protocol/XitoRoomProto.pb.h"
#include "table/player_manager.h"

namespace plazio {

class XitoPlayerManager : public GamePlayerManager<XitoPlayerUI> {
 public:
  XitoMode mode;  // of this room

  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  void SetRoomInfo(const Xito::RoomInfoReply& info);  // stores the room's mode and times
  // Players who have folded stay marked, also for those who reconnect.
  void AllHideBettingInfo() {
    ForEachPlayer([](XitoPlayerUI& seat) {
      if (seat.player.state != PlayerState::DIE) seat.HideBettingResult();
    });
  }
  // All players select the card that they show to the others. userCardList: the player's own cards; empty if the player
  // has already selected one. flowTime: seconds that have already passed.
  void StartOpenCard(float flowTime, const std::vector<CardData>& userCardList);
  // Is called when all players have selected a card. Marks the boss, and turns over the player's own cards. jocbo: the
  // combination in them.
  Routine CoOpenCardResult(int bossIndex, Jocbo jocbo);
  // Starts a player's turn to bet. In the player's own turn, this also turns over their last card and shows the offers.
  // isAutoBetting: the server makes the bet, so there is no timer.
  void StartBetting(int playerServerIndex, float flowTime, const OfferedBets& offers, bool isAutoBetting);

 private:
  void OnTurnTimeOut() override;                     // checks if that is offered, otherwise folds
  float maxTimeOpenCard_ = 6, maxTimeBetting_ = 10;  // seconds that players see; the server waits longer
  FIELDS(XitoPlayerManager, GamePlayerManager)
};

}  // namespace plazio
