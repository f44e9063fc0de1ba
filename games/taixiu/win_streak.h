// Shows how many rounds the player has won in a row, and the rewards for it.
#pragma once
#include "games/taixiu/lists.h"

namespace plazio {

class TaiXiuWinStreakObject : public Component {
 public:
  void OnActive() override;

 private:
  void RcvTaiXiuWinStreak(const Overunder::WinStreakReply& reply);
  void RcvWinStreakInfo(const Overunder::WinStreakToC& streak);
  Routine UpdateWinStreak(int number, Seconds timeDelay);
  Routine ShowWinStreakReward(int64_t rewardMoney, int number, bool isMaximum);
  Ref<Label> countWinStreakText_;
  Ref<Object> winStreakBox_;
  OptionalRef<TaiXiuMyBetListUI> myBetListUI_;
  FIELDS(TaiXiuWinStreakObject, Component, countWinStreakText_, winStreakBox_, myBetListUI_)
};

}  // namespace plazio
