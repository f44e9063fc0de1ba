// The seats of the Xi to table, and the time that players have to act.
#pragma once
#include "games/xito/seat.h"
#include "protocol/XitoRoomProto.pb.h"
#include "table/player_manager.h"

namespace plazio {

class XitoPlayerManager : public GamePlayerManager<XitoPlayerUI> {
 public:
  XitoMode mode;  // of this room

  // Returns the position on the screen of each seat in a room with this many seats. The player's own seat comes first.
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  void SetRoomInfo(const Xito::RoomInfoReply& info);  // stores the room's mode and times
  // Hides the bets beside the seats. Players who have folded stay marked, as they are after a reconnect.
  void AllHideBettingInfo() {
    ForEachPlayer([](XitoPlayerUI& seat) {
      if (seat.player.state != PlayerState::DIE) seat.HideBettingResult();
    });
  }
  // Starts the time in which each player selects the card to show to the others. Opens the popup for the player's own
  // selection. userCardList: the player's own cards; empty if the player has already selected one. flowTime: seconds
  // that have already passed.
  void StartOpenCard(float flowTime, const std::vector<CardData>& userCardList);
  // Is called when all players have selected a card. Marks the boss, turns over the player's own cards, and shows the
  // name of the combination in them.
  Routine CoOpenCardResult(int bossIndex, Jocbo jocbo);
  // Starts a player's turn to bet. In the player's own turn, this also turns over their last card and shows the offers.
  // isAutoBetting: the server makes the bet, so there is no timer.
  void StartBetting(int playerServerIndex, float flowTime, const BetButtonCosts& offers, bool isAutoBetting);

 private:
  void SendMoveOnTimeOut() override;                 // sends the bet Check if it is offered, otherwise folds
  float maxTimeOpenCard_ = 6, maxTimeBetting_ = 10;  // seconds that players see; the server waits longer
  FIELDS(XitoPlayerManager, GamePlayerManager)
};

}  // namespace plazio
