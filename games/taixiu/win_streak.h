#pragma once
#include "games/taixiu/lists.h"

namespace plazio {

// Shows in the dice game's popup how many rounds the local player won in a row, and the rewards.
class TaiXiuWinStreakObject : public Component {
 public:
  void OnActive() override;

 private:
  void RcvTaiXiuWinStreak(const Overunder::WinStreakReply& reply);  // the current count, when the popup opens
  void RcvWinStreakInfo(const Overunder::WinStreakToC& streak);     // after a round; may contain a reward
  Routine UpdateWinStreak(int number, Seconds timeDelay);           // shows the count after the delay
  // Shows an alert after the result of the round. If the list of the local player's rounds is open, adds the reward
  // there. `number` is how many rounds were won in a row. If `isMaximum`, this is the highest reward, and the count
  // starts again.
  Routine ShowWinStreakReward(int64_t rewardMoney, int number, bool isMaximum);
  Ref<Label> countWinStreakText_;
  Ref<Object> winStreakBox_;  // frame around the count; hidden while there is no win streak
  OptionalRef<TaiXiuMyBetListUI> myBetListUI_;
  FIELDS(TaiXiuWinStreakObject, Component, countWinStreakText_, winStreakBox_, myBetListUI_)
};

}  // namespace plazio
