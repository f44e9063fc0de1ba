// The last seconds of a clock, whichever table it belongs to: each one ticks. As the player's own begin, what he reads
// beside the game closes, also what he has opened since his turn began.
#pragma once
#include "core/sound_manager.h"
#include "table/closes_on_turn.h"

namespace plazio {

class LastSecondsTicker {
 public:
  static constexpr int count = 5;
  void Tick(int left, bool isOwn) {  // each frame: whole seconds, rounded up
    if (left >= lastTick_) return;
    if (isOwn && lastTick_ > count) ClosesOnTurn::CloseAll();
    lastTick_ = left;
    SoundManager::PlaySound("e_Timer");
  }

 private:
  int lastTick_ = count + 1;
};

}  // namespace plazio
