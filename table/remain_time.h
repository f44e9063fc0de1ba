// How long one may still play, of three hours. A tap on the clock at the top of a table tells it.
#pragma once
#include "table/bubbles.h"

namespace plazio {

constexpr int PlayMaxTime = 3 * 60 * 60;  // seconds

std::string GetTimeString(int value);  // of so many seconds that are left: "02:50", rounded up to whole minutes

class RemainTimeView : public Component {
 public:
  void OnActive() override;
  void OnFirstFrame() override { Start(RunBreakReminder()); }

 private:
  void OnBtnRemainTime();
  Routine RunBreakReminder();
  bool reminds_ = true;  // when they are over, that a break would do him good; then they begin anew
  double playPeriodStartedAt_ = 0;
  Ref<Button> remainTimeBtn_;
  Ref<Bubble_TalkMessage> remainTime_;
  FIELDS(RemainTimeView, Component, reminds_, remainTimeBtn_, remainTime_)
};

}  // namespace plazio
