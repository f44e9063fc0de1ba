// Emoticons that players throw at each other. The protocol calls them feelings: 1 heart, 2 hammer, 3 clapping, 4 spray,
// 5 beer, 6 bucket.
#pragma once
#include "engine/engine.h"

namespace plazio {

// The emoticon flies from one position to the other, then plays its animation. It becomes a child of the parent's
// object and is destroyed with it. Positions are relative to that object. Unknown numbers are ignored.
void ThrowFeeling(Component& parent, Vec2 localFrom, Vec2 localTo, int feeling);

}  // namespace plazio
