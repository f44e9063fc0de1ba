// Countdowns that outlive a scene.
#pragma once
#include <list>

#include "toolkit/singleton.h"

namespace plazio {

struct Countdown {
  float remainTime;                     // seconds
  std::function<void(float)> onUpdate;  // each frame
  std::function<void()> onComplete;     // once
  int id = -1;
};

class CountdownTimer : public MonoSingleton<CountdownTimer> {
 public:
  int AddCountdown(Countdown countdown);  // its number
  void RemoveCountdown(int id);           // whoever adds one takes it away again
  void OnFrame() override;

 private:
  std::list<Countdown> countdownList_;
  int countdownId_ = 0;
  FIELDS(CountdownTimer, Component)
};

}  // namespace plazio
