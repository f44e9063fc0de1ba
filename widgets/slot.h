// A place in a scene for something that a higher module provides. It gets a copy of the template with this name, if
// there is one:
//   <Slot part="LobbySafeButton"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

class Slot : public Component {
 public:
  std::string part;
  std::string needs;  // a class of that module; without it, the place stays empty
  void OnCreated() override;
  FIELDS(Slot, Component, part, needs)
};

}  // namespace plazio
