// For what lies open over a table until the player turns to something else.
#pragma once
#include "engine/screen/input.h"

namespace plazio {

inline bool IsTouchedOutside(const Object& object) {  // a finger comes down, and not on anything of it
  return std::ranges::any_of(Fingers(), [&](const Finger& finger) {
    if (!finger.began || !finger.isTapAccepted) return false;
    const Object* touched = Input::current->FindTouchable(finger.place);
    return !touched || !touched->IsInTreeOf(object);
  });
}

}  // namespace plazio
