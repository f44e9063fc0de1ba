// Fits particles to the screen whose numbers were made for one of another height:
//   <Particles.PartilceScalerForUI activeHeight="960" … />
// What the engine draws is in design pixels and in the order of its panel already.
#pragma once
#include "engine/engine.h"

namespace plazio {

class PartilceScalerForUI : public Component {
 public:
  float activeHeight = Screen::designSize.y;
  void OnCreated() override;
  FIELDS(PartilceScalerForUI, Component, activeHeight)
};

}  // namespace plazio
