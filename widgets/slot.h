// A place in a scene for what rooms above bring to it.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Takes a copy of the template of this name, if there is one.
//   <Slot part="LobbySafeButton"/>
class Slot : public Component {
 public:
  std::string part;
  std::string needs;  // a class of that room: programs without it leave the place empty
  void OnCreated() override;
  FIELDS(Slot, Component, part, needs)
};

}  // namespace plazio
