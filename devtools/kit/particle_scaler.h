// Scales particles whose numbers were made for a screen of another height:
//   <Particles.PartilceScalerForUI activeHeight="960" … />
#pragma once
#include "engine/engine.h"

namespace plazio {

class PartilceScalerForUI : public Component {
 public:
  float activeHeight = Screen::minVisibleSize.y;  // height of the screen for which the numbers were made
  void OnCreated() override;                      // does not scale the speed
  FIELDS(PartilceScalerForUI, Component, activeHeight)
};

}  // namespace plazio
