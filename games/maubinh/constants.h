// Durations and speeds of movements at the Mau binh table.
#pragma once
#include "engine/stage/object.h"

namespace plazio {

using engine::Seconds;

struct MBConstant {
  // A dealt card moves for `timeMoveCard` plus its distance divided by `speedMoveCard`, in world units per second.
  static constexpr Seconds timeMoveCard{0.2};
  static constexpr float speedMoveCard = 80;
  static constexpr Seconds timeRotateCard{0.5};  // a card turns over
  static constexpr Seconds timeSwapCard{0.3};    // two cards change places
  static constexpr Seconds timeFadePanel{0.2};   // the panel for arranging appears
  static constexpr Seconds timeWaitNextPot{4};   // from the first chip until the table is cleared

  // ---- not used by the app
  static constexpr Seconds timeMoveCoin{0.4}, timeScaleActionBar{0.3};
  static constexpr float speedMoveCoin = 50;
};

}  // namespace plazio
