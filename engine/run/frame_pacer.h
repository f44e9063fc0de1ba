// When frames come, and how much time they hand to the stage. A phone stays cool: no more of them than anybody sees.
#pragma once
#include "engine/stage/per_run.h"

namespace engine {

class FramePacer {  // all times are real seconds since any moment
 public:
  static constexpr int idleFrameRate = 20, hiddenFrameRate = 5;  // frames a second
  static constexpr double idleAfterSeconds = 0.5;                // seconds without a change on the screen, or a touch
  static constexpr double maxStepSeconds =
      0.035;                                   // seconds; a frame that was late comes in several, or each short wait
  static constexpr int maxStepsPerFrame = 20;  // would last as long as the frame; and not in more than a phone can do
  static constexpr double maxCatchUpSeconds = 5;  // seconds that they make up for; what is more never happened

  // Seconds that further steps of a late frame have yet to make up for. Until then nobody sees or taps anything.
  static inline PerRun<double> secondsBehind;
  static inline PerRun<bool> isCatchUpStep;  // a further step of a late frame: nothing was drawn before it

  bool isHidden = false;
  void Restart(double now);       // the time since the last frame does not count
  void NoteActivity(double now);  // something has changed or was touched: the full rate
  double NextFrameTime() const { return lastFrameAt_ + 1.0 / FrameRate(); }  // when the next frame begins
  void BeginFrame(double now);                                               // it begins
  // The stage's steps in it, `least` or more, each of which begins with `listen`; a new scene ends them.
  void RunSteps(int least = 1, const std::function<void()>& listen = {});

 private:
  int FrameRate() const;
  double lastFrameAt_ = 0, lastActivityAt_ = 0, frameSeconds_ = 0;
};

}  // namespace engine
