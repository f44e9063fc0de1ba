// Plays a tick in each of the last five seconds of a timer.
#pragma once
#include "core/sound_manager.h"
#include "table/closes_on_turn.h"

namespace plazio {

class LastSecondsTicker {  // each timer needs a new ticker
 public:
  static constexpr int tickingSeconds = 5;
  // Has to be called in each frame. `secondsLeft` is rounded up. With `isOwnTimer`, the first tick also closes popups
  // that have a ClosesOnTurn.
  void Update(int secondsLeft, bool isOwnTimer) {
    if (secondsLeft >= secondsLeftAtLastTick_) return;
    const bool isFirstTick = secondsLeftAtLastTick_ > tickingSeconds;
    if (isOwnTimer && isFirstTick) ClosesOnTurn::CloseAll();
    secondsLeftAtLastTick_ = secondsLeft;
    SoundManager::PlaySound("e_Timer");
  }

 private:
  int secondsLeftAtLastTick_ = tickingSeconds + 1;
};

}  // namespace plazio
