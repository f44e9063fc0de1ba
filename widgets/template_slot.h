// A part of a scene that a module of a higher layer provides. The slot gets a copy of the template that `part`
// names, or stays empty if there is no such template:
//   <TemplateSlot part="LobbySafeButton"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

class TemplateSlot : public Component {
 public:
  std::string part;           // name of the template
  std::string requiredClass;  // if the program does not have this class, the slot stays empty
  void OnCreated() override;
  FIELDS(TemplateSlot, Component, part, requiredClass)
};

}  // namespace plazio
