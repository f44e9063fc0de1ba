#include "engine/run/frame_pacer.h"

#include <algorithm>
#include <cmath>

namespace engine {

void FramePacer::SkipTimeSinceLastFrame(double now) {
  lastFrameAt_ = lastActivityAt_ = now;
  secondsToRun_ = 0;
}

void FramePacer::NoteActivity(double now) { lastActivityAt_ = now; }

int FramePacer::TargetFrameRate() const {
  int rate = std::max(1, Stage::current->maxFrameRate);
  if (isWindowHidden) return std::min(rate, hiddenFrameRate);
  return lastFrameAt_ - lastActivityAt_ > idleAfterSeconds ? std::min(rate, idleFrameRate) : rate;
}

void FramePacer::BeginFrame(double now) {
  secondsToRun_ = std::min(now - lastFrameAt_, maxCatchUpSeconds);
  lastFrameAt_ = now;
}

void FramePacer::RunSteps(int minSteps, const std::function<void()>& beforeStep) {
  Stage& stage = *Stage::current;
  uint32_t sceneId = stage.SceneRoot().Id();
  const int stepsForTime = static_cast<int>(std::ceil(secondsToRun_ / usualMaxStepSeconds));
  const int steps = std::min(std::max(stepsForTime, minSteps), maxStepsPerFrame);
  for (int step = 0; step < steps; ++step) {
    if (stage.hasQuit || stage.SceneRoot().Id() != sceneId) break;
    stageLagSeconds = (steps - 1 - step) * secondsToRun_ / steps;
    isExtraStep = step > 0;
    if (beforeStep) beforeStep();
    stage.Step(Seconds(secondsToRun_ / steps));
  }
  stageLagSeconds = 0;
  isExtraStep = false;
}

}  // namespace engine
