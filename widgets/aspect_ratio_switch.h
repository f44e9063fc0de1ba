// Shows the first of its two children on wide screens, and the second on nearly square ones, such as tablets:
//   <AspectRatioSwitch> <LobbyEventTiles/> <LobbyEventLines active="false"/> </AspectRatioSwitch>
#pragma once
#include "engine/engine.h"

namespace plazio {

class AspectRatioSwitch : public Component {
 public:
  void OnActive() override;

 private:
  void ShowFittingChild();
  FIELDS(AspectRatioSwitch, Component)
};

}  // namespace plazio
