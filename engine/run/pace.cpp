#include "engine/run/pace.h"

#include <algorithm>
#include <cmath>

namespace engine {

void Pace::Restart(double now) {
  last_ = stirred_ = now;
  passed_ = 0;
}

void Pace::Stir(double now) { stirred_ = now; }

int Pace::Rate() const {
  int rate = std::max(1, Stage::current->frameRate);
  if (isHidden) return std::min(rate, hiddenRate);
  return last_ - stirred_ > idleAfter ? std::min(rate, idleRate) : rate;
}

void Pace::Begin(double now) {
  passed_ = std::min(now - last_, longestStall);
  last_ = now;
}

void Pace::Step(int least, const std::function<void()>& listen) {
  Stage& stage = *Stage::current;
  uint32_t scene = stage.Scene().Id();
  const int steps = std::min(std::max(static_cast<int>(std::ceil(passed_ / longestStep)), least), mostSteps);
  for (int left = steps; left-- > 0 && !stage.hasQuit && stage.Scene().Id() == scene;) {
    behind = left * passed_ / steps;
    isUnseen = left + 1 < steps;
    if (listen) listen();
    stage.Step(Seconds(passed_ / steps));
  }
  behind = 0;
  isUnseen = false;
}

}  // namespace engine
