// Durations and speeds of movements at the Mau binh table.
#pragma once
#include "engine/stage/object.h"

namespace plazio {

using engine::Seconds;

struct MBConstant {
  // `timeMoveCoin`, `timeScaleActionBar` and `speedMoveCoin` are not used.
  static constexpr Seconds timeMoveCard{0.2}, timeRotateCard{0.5}, timeSwapCard{0.3};
  static constexpr Seconds timeMoveCoin{0.4}, timeScaleActionBar{0.3}, timeFadePanel{0.2};
  static constexpr Seconds timeWaitNextPot{4};  // time to read the totals
  // World units per second. A movement takes one of the times above plus its distance divided by this speed.
  static constexpr float speedMoveCard = 80, speedMoveCoin = 50;
};

}  // namespace plazio
