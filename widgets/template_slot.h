// A place in a scene for something that a higher module provides. It gets a copy of the template with this name, if
// there is one:
//   <TemplateSlot part="LobbySafeButton"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

class TemplateSlot : public Component {
 public:
  std::string part;
  std::string requiredClass;  // a class of that module; without it, the place stays empty
  void OnCreated() override;
  FIELDS(TemplateSlot, Component, part, requiredClass)
};

}  // namespace plazio
