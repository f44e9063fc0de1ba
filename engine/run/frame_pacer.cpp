#include "engine/run/frame_pacer.h"

#include <algorithm>
#include <cmath>

namespace engine {

void FramePacer::Restart(double now) {
  lastFrameAt_ = lastActivityAt_ = now;
  frameSeconds_ = 0;
}

void FramePacer::NoteActivity(double now) { lastActivityAt_ = now; }

int FramePacer::FrameRate() const {
  int rate = std::max(1, Stage::current->frameRate);
  if (isHidden) return std::min(rate, hiddenFrameRate);
  return lastFrameAt_ - lastActivityAt_ > idleAfterSeconds ? std::min(rate, idleFrameRate) : rate;
}

void FramePacer::BeginFrame(double now) {
  frameSeconds_ = std::min(now - lastFrameAt_, maxCatchUpSeconds);
  lastFrameAt_ = now;
}

void FramePacer::RunSteps(int least, const std::function<void()>& listen) {
  Stage& stage = *Stage::current;
  uint32_t scene = stage.SceneRoot().Id();
  const int steps =
      std::min(std::max(static_cast<int>(std::ceil(frameSeconds_ / maxStepSeconds)), least), maxStepsPerFrame);
  for (int left = steps; left-- > 0 && !stage.hasQuit && stage.SceneRoot().Id() == scene;) {
    secondsBehind = left * frameSeconds_ / steps;
    isCatchUpStep = left + 1 < steps;
    if (listen) listen();
    stage.Step(Seconds(frameSeconds_ / steps));
  }
  secondsBehind = 0;
  isCatchUpStep = false;
}

}  // namespace engine
