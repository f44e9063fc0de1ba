// Plays a tick in each of the last five seconds of a timer. When the player's own last seconds begin, it also closes
// the popups with a ClosesOnTurn, even if they were opened during the turn.
#pragma once
#include "core/sound_manager.h"
#include "table/closes_on_turn.h"

namespace plazio {

class LastSecondsTicker {
 public:
  static constexpr int tickingSeconds = 5;
  // Has to be called in each frame. `left`: remaining seconds, rounded up. isOwn: it is the player's own timer.
  void Update(int left, bool isOwn) {
    if (left >= secondsAtLastTick_) return;
    if (isOwn && secondsAtLastTick_ > tickingSeconds) ClosesOnTurn::CloseAll();
    secondsAtLastTick_ = left;
    SoundManager::PlaySound("e_Timer");
  }

 private:
  int secondsAtLastTick_ = tickingSeconds + 1;
};

}  // namespace plazio
