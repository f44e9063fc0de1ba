// Decides when the next frame begins, and how much time it gives to the stage. There are fewer frames while nothing
// changes or the window is hidden, so that a phone stays cool.
#pragma once
#include "engine/stage/per_run.h"

namespace engine {

class FramePacer {  // all times are real seconds, counted from any fixed moment
 public:
  static constexpr int idleFrameRate = 20, hiddenFrameRate = 5;  // frames per second
  static constexpr double idleAfterSeconds = 0.5;                // without a change on the screen or a touch
  // A late frame runs several steps of at most this length. In a single long step, a routine that waits for a moment
  // would wait for the whole step.
  static constexpr double usualMaxStepSeconds = 0.035;
  // More steps would delay a slow phone even further. After a long delay, the steps are longer than
  // `usualMaxStepSeconds`.
  static constexpr int maxStepsPerFrame = 20;
  static constexpr double maxCatchUpSeconds = 5;  // longer delays count as this long

  // While a late frame runs several steps, the stage's RealTime() is this many seconds behind the actual time. 0 in the
  // last step, which is the only one whose result the player sees.
  static inline PerRun<double> stageLagSeconds;
  // True in all steps of a frame except the first. Nothing was drawn since the previous step.
  static inline PerRun<bool> isExtraStep;

  bool isWindowHidden = false;
  // Call after loading or a pause. The next frame then does not count the time before this call. Also restores the full
  // frame rate, as NoteActivity does.
  void SkipTimeSinceLastFrame(double now);
  void NoteActivity(double now);  // call after a change or a touch; restores the full frame rate
  double NextFrameTime() const { return lastFrameAt_ + 1.0 / TargetFrameRate(); }
  void BeginFrame(double now);  // the next RunSteps gives the stage the time since the previous BeginFrame
  // Runs the stage's steps of this frame, at least `minSteps` of them but never more than `maxStepsPerFrame`. Calls
  // `beforeStep` before each. Stops when another scene begins.
  void RunSteps(int minSteps = 1, const std::function<void()>& beforeStep = {});

 private:
  int TargetFrameRate() const;
  double lastFrameAt_ = 0, lastActivityAt_ = 0, secondsToRun_ = 0;
};

}  // namespace engine
