// Scales particles that were designed for a screen of another height:
//   <Particles.PartilceScalerForUI activeHeight="960" … />
#pragma once
#include "engine/engine.h"

namespace plazio {

class PartilceScalerForUI : public Component {
 public:
  float activeHeight = Screen::minVisibleSize.y;  // screen height for which the particles were designed
  void OnCreated() override;                      // does not scale the speed
  FIELDS(PartilceScalerForUI, Component, activeHeight)
};

}  // namespace plazio
