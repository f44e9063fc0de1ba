// Countdowns that continue when another scene opens.
#pragma once
#include <list>

#include "toolkit/singleton.h"

namespace plazio {

struct Countdown {
  float remainTime;                     // seconds
  std::function<void(float)> onUpdate;  // called in each frame
  std::function<void()> onComplete;     // called once
  int id = -1;
};

class CountdownTimer : public MonoSingleton<CountdownTimer> {
 public:
  int AddCountdown(Countdown countdown);  // returns its id
  void RemoveCountdown(int id);           // must be called for each countdown, even after its end
  void OnFrame() override;

 private:
  std::list<Countdown> countdownList_;
  int countdownId_ = 0;
  FIELDS(CountdownTimer, Component)
};

}  // namespace plazio
