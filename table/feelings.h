// Emoticons that players throw at each other. The protocol calls them feelings: 1 heart, 2 hammer, 3 clapping, 4 spray,
// 5 beer, 6 bucket.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Lets the emoticon fly from one position to the other, and then plays its animation. The emoticon becomes a child of
// the parent's object, and disappears with it. Positions are relative to that object. Unknown numbers are ignored.
void ThrowFeeling(Component& parent, Vec2 localFrom, Vec2 localTo, int feeling);

}  // namespace plazio
