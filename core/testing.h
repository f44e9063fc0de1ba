// For tests of game code: scenes with the whole app under them, and its texts.
#pragma once
#include "core/localizing.h"
#include "engine/run/testing.h"

namespace plazio {

inline bool HasRoom(Label& label) {  // for its text at full size, with nothing cut
  const Vec2 room = label.size;
  const bool isWrapped = label.fit == TextFit::Wrap;
  label.size = {isWrapped ? room.x : 0, 0};
  const Vec2 needed = label.Measure();
  label.size = room;
  return isWrapped ? !room.y || needed.y <= room.y : !room.x || needed.x <= room.x;
}

}  // namespace plazio
