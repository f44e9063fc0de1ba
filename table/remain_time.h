// Reminds the player to take a break every three hours at the table.
#pragma once
#include "table/bubbles.h"

namespace plazio {

constexpr int PlayMaxTime = 3 * 60 * 60;  // seconds until the reminder

// Returns a number of seconds as hours and minutes, such as "02:50", rounded up to whole minutes.
std::string GetTimeString(int seconds);

// The reminder, and the clock at the top of the table. A tap on the clock shows how much of PlayMaxTime is left.
class RemainTimeView : public Component {
 public:
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void OnBtnRemainTime();  // shows or hides the time that is left
  Routine RunBreakReminder();
  bool reminds_ = true;                  // whether this table shows the reminder
  double playingWithoutBreakSince_ = 0;  // by GameTime()
  Ref<Button> remainTimeBtn_;
  Ref<Bubble_TalkMessage> remainTime_;  // shows the time that is left
  FIELDS(RemainTimeView, Component, reminds_, remainTimeBtn_, remainTime_)
};

}  // namespace plazio
