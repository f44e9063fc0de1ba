// How fast things move at the Mau binh table.
#pragma once
#include "engine/stage/object.h"

namespace plazio {

using engine::Seconds;

struct MBConstant {
  static constexpr Seconds timeMoveCard{0.2}, timeRotateCard{0.5}, timeSwapCard{0.3};
  static constexpr Seconds timeMoveCoin{0.4}, timeScaleActionBar{0.3}, timeFadePanel{0.2};
  static constexpr Seconds timeWaitNextPot{4};                    // for a look at the totals
  static constexpr float speedMoveCard = 80, speedMoveCoin = 50;  // world units a second, beside the times above
};

}  // namespace plazio
