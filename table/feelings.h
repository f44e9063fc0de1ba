// Emoticons that players throw at each other: 1 heart, 2 hammer, 3 clapping, 4 spray, 5 beer, 6 bucket.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Lets the emoticon fly from one position to the other, and then plays its animation. Positions are relative to the
// thrower's object. The animation stops if the thrower is destroyed. Unknown numbers are ignored.
void ThrowFeeling(Component& thrower, Vec2 from, Vec2 to, int feeling);

}  // namespace plazio
