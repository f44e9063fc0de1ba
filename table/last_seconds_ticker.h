// Plays a tick in each of the last five seconds of a timer. When the player's own last seconds begin, it also closes
// the popups with a ClosesOnTurn, even if they were opened during the turn.
#pragma once
#include "core/sound_manager.h"
#include "table/closes_on_turn.h"

namespace plazio {

class LastSecondsTicker {
 public:
  static constexpr int tickingSeconds = 5;
  // Has to be called in each frame. `secondsLeft` is rounded up. closesPopups: true for the player's own timer.
  void Update(int secondsLeft, bool closesPopups) {
    if (secondsLeft >= secondsLeftAtLastTick_) return;
    if (closesPopups && secondsLeftAtLastTick_ > tickingSeconds) ClosesOnTurn::CloseAll();
    secondsLeftAtLastTick_ = secondsLeft;
    SoundManager::PlaySound("e_Timer");
  }

 private:
  int secondsLeftAtLastTick_ = tickingSeconds + 1;
};

}  // namespace plazio
