#include "games/taixiu/win_streak.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "games/taixiu/popup_parts.h"
#include "session/network.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TaiXiuWinStreakObject)

void TaiXiuWinStreakObject::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuWinStreakObject::RcvWinStreakInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuWinStreakObject::RcvTaiXiuWinStreak));
}

void TaiXiuWinStreakObject::RcvTaiXiuWinStreak(const Overunder::WinStreakReply& reply) {
  if (reply.service_id() != openedTaiXiuVersion) return;
  winStreakBox_->SetActive(reply.win_streak() > 0);
  if (reply.win_streak() > 0) Start(UpdateWinStreak(reply.win_streak(), /*timeDelay=*/0s));
}

void TaiXiuWinStreakObject::RcvWinStreakInfo(const Overunder::WinStreakToC& streak) {
  if (streak.service_id() != openedTaiXiuVersion) return;
  if (streak.reward() > 0) Start(ShowWinStreakReward(streak.reward(), streak.win_streak(), streak.ismaximum()));
  Start(UpdateWinStreak(streak.win_streak(), 6s));  // after the sum of the dice appears
}

Routine TaiXiuWinStreakObject::UpdateWinStreak(int number, Seconds timeDelay) {
  co_await timeDelay;
  countWinStreakText_->text = std::to_string(number);
  winStreakBox_->SetActive(number > 0);
  ShowMoneyAnimation(*countWinStreakText_);
}

Routine TaiXiuWinStreakObject::ShowWinStreakReward(int64_t rewardMoney, int number, bool isMaximum) {
  co_await 7s;  // until the popup shows the gold won in the round
  const std::string text = Format(Translate("@PopupMessage_WinStreakReward"), ToMoneyString(rewardMoney), number);
  Logger::Log("RcvTaiXiuWinStreak--->LOG: " + text);
  PopupUtil::ShowAlert(text);
  if (myBetListUI_ && myBetListUI_->IsActive()) {
    myBetListUI_->AddItemToList(WinStreakRow(number, rewardMoney, UnixTimeInMilliseconds()));
  }
  winStreakBox_->SetActive(!isMaximum);  // after the longest streak, counting starts again
}

}  // namespace plazio
