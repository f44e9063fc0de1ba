// Countdowns that continue when another scene opens, but not while the app is in the background.
#pragma once
#include <list>

#include "toolkit/singleton.h"

namespace plazio {

struct Countdown {                      // starts when it is passed to AddCountdown
  float remainTime;                     // seconds; if 0, nothing is called
  std::function<void(float)> onUpdate;  // called in each frame with the remaining seconds
  std::function<void()> onComplete;     // called once, at the end
  int id = -1;                          // set by AddCountdown
};

class CountdownTimer : public MonoSingleton<CountdownTimer> {
 public:
  int AddCountdown(Countdown countdown);  // returns the countdown's id
  void RemoveCountdown(int id);           // the caller of AddCountdown must call this, even after the countdown's end
  void OnFrame() override;

 private:
  std::list<Countdown> countdownList_;  // contains finished countdowns until RemoveCountdown is called
  int countdownId_ = 0;                 // id of the newest countdown
  FIELDS(CountdownTimer, Component)
};

}  // namespace plazio
