// Decides when the next frame begins, and how much time it gives to the stage. There are fewer frames while nothing
// changes or the window is hidden, so that a phone stays cool.
#pragma once
#include "engine/stage/per_run.h"

namespace engine {

class FramePacer {  // all times are real seconds, counted from any fixed moment
 public:
  static constexpr int idleFrameRate = 20, hiddenFrameRate = 5;  // frames a second
  static constexpr double idleAfterSeconds = 0.5;                // without a change on the screen or a touch
  // A late frame runs several steps of at most this length. In a single long step, a routine that waits for a moment
  // would wait for the whole step.
  static constexpr double usualMaxStepSeconds = 0.035;
  // More steps would delay a slow phone even further. After a long delay, the steps are longer than
  // `usualMaxStepSeconds`.
  static constexpr int maxStepsPerFrame = 20;
  static constexpr double maxCatchUpSeconds = 5;  // longer delays count as this long

  // How many seconds the stage's clock is behind real time, in the steps of a late frame. The player sees nothing new
  // before the last of these steps.
  static inline PerRun<double> secondsBehind;
  // False in the first step of a frame, true in its other steps. Nothing is drawn between the steps of a frame.
  static inline PerRun<bool> isAfterFirstStep;

  bool isHidden = false;
  void Restart(double now);       // ignores the time since the last frame
  void NoteActivity(double now);  // something has changed or was touched: uses the full frame rate
  double NextFrameTime() const { return lastFrameAt_ + 1.0 / FrameRate(); }
  void BeginFrame(double now);  // the next RunSteps gives the stage the time since the last BeginFrame
  // Runs the stage's steps of this frame, at least `minSteps` of them but never more than `maxStepsPerFrame`. Calls
  // `beforeStep` before each. Stops when another scene begins.
  void RunSteps(int minSteps = 1, const std::function<void()>& beforeStep = {});

 private:
  int FrameRate() const;
  double lastFrameAt_ = 0, lastActivityAt_ = 0, frameSeconds_ = 0;
};

}  // namespace engine
