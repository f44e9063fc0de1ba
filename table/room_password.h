// A room's password, for whoever wants to tell it to friends.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Spells it out, letter by letter, in the place of the room's name. After three seconds the name is back.
Routine SpellPassword(Ref<Label> label, std::string password, std::string name);

}  // namespace plazio
