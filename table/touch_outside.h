// For panels that close when the player touches something else.
#pragma once
#include "engine/screen/input.h"

namespace plazio {

// Whether a touch begins in this frame outside this object and its descendants. Touches whose tap is ignored don't
// count.
inline bool HasNewTouchOutside(const Object& object) {
  return std::ranges::any_of(FingersThisFrame(), [&](const Finger& finger) {
    if (!finger.began || !finger.isTouchAccepted) return false;
    const Object* touched = Input::current->FindTopmostTouchable(finger.position);
    return !touched || !touched->IsSameOrDescendantOf(object);
  });
}

}  // namespace plazio
