// For what lies open over a table until the player turns to something else.
#pragma once
#include "engine/screen/input.h"

namespace plazio {

inline bool IsTouchedBeside(const Object& object) {  // a finger comes down, and not on anything of it
  return std::ranges::any_of(Fingers(), [&](const Finger& finger) {
    if (!finger.began || !finger.isMeant) return false;
    const Object* touched = Input::current->Find(finger.place);
    return !touched || !touched->IsBelow(object);
  });
}

}  // namespace plazio
