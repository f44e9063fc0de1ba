// Reminds the player to take a break after three hours at the table. A tap on the clock at the top of the table shows
// how much of this time is left.
#pragma once
#include "table/bubbles.h"

namespace plazio {

constexpr int PlayMaxTime = 3 * 60 * 60;  // seconds until the reminder

// Returns a number of seconds as hours and minutes, such as "02:50", rounded up to whole minutes.
std::string GetTimeString(int seconds);

class RemainTimeView : public Component {
 public:
  void OnActive() override;
  void OnFirstFrame() override { Start(RunBreakReminder()); }

 private:
  void OnBtnRemainTime();  // shows the time until the next reminder, or hides it again
  Routine RunBreakReminder();
  bool reminds_ = true;  // whether this table shows the reminder
  double playPeriodStartedAt_ = 0;
  Ref<Button> remainTimeBtn_;
  Ref<Bubble_TalkMessage> remainTime_;  // shows the time until the next reminder
  FIELDS(RemainTimeView, Component, reminds_, remainTimeBtn_, remainTime_)
};

}  // namespace plazio
