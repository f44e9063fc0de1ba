// The win streak in the dice game's popup.
#pragma once
#include "games/taixiu/lists.h"

namespace plazio {

// Shows how many rounds the player has won in a row, and the rewards for it.
class TaiXiuWinStreakObject : public Component {
 public:
  void OnActive() override;  // subscribes to the server's messages

 private:
  void RcvTaiXiuWinStreak(const Overunder::WinStreakReply& reply);  // the count when the popup opens
  void RcvWinStreakInfo(const Overunder::WinStreakToC& streak);     // the count after a round, and perhaps a reward
  Routine UpdateWinStreak(int number, Seconds timeDelay);           // shows the count `number` after `timeDelay`
  // Shows an alert after the result of the round, and adds the reward to the player's rounds if their list is open.
  // `number`: rounds won in a row. `isMaximum`: this is the highest reward, and the count starts again.
  Routine ShowWinStreakReward(int64_t rewardMoney, int number, bool isMaximum);
  Ref<Label> countWinStreakText_;               // number of rounds won in a row
  Ref<Object> winStreakBox_;                    // frame around the count; hidden while the player has no win streak
  OptionalRef<TaiXiuMyBetListUI> myBetListUI_;  // the player's rounds; a reward is added there
  FIELDS(TaiXiuWinStreakObject, Component, countWinStreakText_, winStreakBox_, myBetListUI_)
};

}  // namespace plazio
