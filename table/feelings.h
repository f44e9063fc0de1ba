// What players throw at each other: 1 heart, 2 hammer, 3 clapping, 4 spray, 5 beer, 6 bucket.
#pragma once
#include "engine/engine.h"

namespace plazio {

// It flies and does what it does, between two places on the thrower's object, and ends with the thrower. Others than
// those six are nothing.
void ThrowFeeling(Component& thrower, Vec2 from, Vec2 to, int feeling);

}  // namespace plazio
