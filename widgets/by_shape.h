// Shows the first of its two children on wide screens, and the second on nearly square ones, such as tablets:
//   <ByShape> <LobbyEventTiles/> <LobbyEventLines active="false"/> </ByShape>
#pragma once
#include "engine/engine.h"

namespace plazio {

class ByShape : public Component {
 public:
  void OnActive() override;

 private:
  void ShowFittingChild();
  FIELDS(ByShape, Component)
};

}  // namespace plazio
