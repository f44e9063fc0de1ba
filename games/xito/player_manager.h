// The seats of the Xi to table, and how long they have for what.
#pragma once
#include "games/xito/seat.h"
#include "protocol/XitoRoomProto.pb.h"
#include "table/player_manager.h"

namespace plazio {

class XitoPlayerManager : public Seats<XitoPlayerUI> {
 public:
  XitoMode mode;  // of the room

  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  void SetRoomInfo(const Xito::RoomInfoReply& info);
  void AllHideBettingInfo() {  // who has folded stays marked, also for players who come back
    ForEachPlayer([](XitoPlayerUI& seat) {
      if (seat.player.state != PlayerState::DIE) seat.HideBettingResult();
    });
  }
  void StartOpenCard(float flowTime, const std::vector<CardData>& userCardList);
  Routine CoOpenCardResult(int bossIndex, Jocbo jocbo);
  // A bet that the server makes for him has no clock: nobody waits for him.
  void StartBetting(int playerServerIndex, float flowTime, const BettingTable& bettBtnFlag, bool isAutoBetting);

 private:
  void OnTurnTimeOut() override;
  float maxTimeOpenCard_ = 6, maxTimeBetting_ = 10;  // seconds
  FIELDS(XitoPlayerManager, Seats)
};

}  // namespace plazio
