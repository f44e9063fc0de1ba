// When frames come, and how much time they hand to the stage. A phone stays cool: no more of them than anybody sees.
#pragma once
#include "engine/stage/per_run.h"

namespace engine {

class Pace {  // all times are real seconds since any moment
 public:
  static constexpr int idleRate = 20, hiddenRate = 5;  // frames a second
  static constexpr double idleAfter = 0.5;             // seconds without a change on the screen, or a touch
  static constexpr double longestStep = 0.035;  // seconds; a frame that was late comes in several, or each short wait
  static constexpr int mostSteps = 20;          // would last as long as the frame; and not in more than a phone can do
  static constexpr double longestStall = 5;     // seconds that they make up for; what is more never happened

  // Seconds that further steps of a late frame have yet to make up for. Until then nobody sees or taps anything.
  static inline PerRun<double> behind;
  static inline PerRun<bool> isUnseen;  // a further step of a late frame: nothing was drawn before it

  bool isHidden = false;
  void Restart(double now);                            // the time since the last frame does not count
  void Stir(double now);                               // something has changed or was touched: the full rate
  double Due() const { return last_ + 1.0 / Rate(); }  // when the next frame begins
  void Begin(double now);                              // it begins
  // The stage's steps in it, `least` or more, each of which begins with `listen`; a new scene ends them.
  void Step(int least = 1, const std::function<void()>& listen = {});

 private:
  int Rate() const;
  double last_ = 0, stirred_ = 0, passed_ = 0;
};

}  // namespace engine
