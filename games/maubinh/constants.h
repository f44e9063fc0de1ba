// How fast things move at the Mau binh table.
#pragma once
#include "engine/stage/object.h"

namespace plazio {

using engine::Seconds;

struct MBConstant {
  static constexpr Seconds timeMoveCard{0.2}, timeRotateCard{0.5}, timeSwapCard{0.3};
  static constexpr float speedMoveCard = 80;  // world units a second, beside the time above
};

}  // namespace plazio
