// The seats of the Xi to table, and the time that players have to act.
#pragma once
#include "games/xito/seat.h"
#include "protocol/XitoRoomProto.pb.h"
#include "table/player_manager.h"

namespace plazio {

class XitoPlayerManager : public GamePlayerManager<XitoPlayerUI> {
 public:
  XitoMode mode;

  // Returns each seat's position on the screen, beginning with the local player's seat.
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  void SetRoomInfo(const Xito::RoomInfoReply& info);  // stores the room's mode and times
  // Hides the bets beside the seats, except for the marks of players who folded.
  void AllHideBettingInfo() {
    ForEachPlayer([](XitoPlayerUI& seat) {
      if (seat.player.state != PlayerState::DIE) seat.HideBettingResult();
    });
  }
  // Starts the time in which each player selects a card to show. Opens the popup for the local player.
  // `userCardList` has the local player's cards; it is empty if they already selected one. `flowTime` is the time that
  // already passed, in seconds.
  void StartOpenCard(float flowTime, const std::vector<CardData>& userCardList);
  // Ends the selection. Marks the player at the seat index `bossIndex`, who bets first, and shows the local player's
  // cards and combination.
  Routine CoOpenCardResult(int bossIndex, Jocbo jocbo);
  // Starts a player's turn to bet. In the local player's turn, this also turns over their last card and shows the
  // offers. If `isAutoBetting` is true, the server makes the bet, so there is no timer.
  void StartBetting(int playerServerIndex, float flowTime, const BetButtonCosts& offers, bool isAutoBetting);

 private:
  void SendMoveOnTimeOut() override;                 // sends the bet Check if it is offered, otherwise folds
  float maxTimeOpenCard_ = 6, maxTimeBetting_ = 10;  // seconds on the timers
  FIELDS(XitoPlayerManager, GamePlayerManager)
};

}  // namespace plazio
