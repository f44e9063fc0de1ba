// Different layouts for wide and for nearly square screens.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Shows the first of its two children on wide screens, and the second on nearly square ones, such as tablets:
//   <AspectRatioSwitch> <LobbyEventTiles/> <LobbyEventLines active="false"/> </AspectRatioSwitch>
class AspectRatioSwitch : public Component {
 public:
  void OnActive() override;  // checks the screen's shape now and at the end of each frame

 private:
  void ShowFittingChild();
  FIELDS(AspectRatioSwitch, Component)
};

}  // namespace plazio
