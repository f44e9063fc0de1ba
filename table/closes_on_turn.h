// On a popup that is read beside the game, as the help is: it closes as soon as the player's own cards need him, and
// again as his last seconds begin.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ClosesOnTurn : public Component {
 public:
  static void CloseAll();
  FIELDS(ClosesOnTurn, Component)
};

}  // namespace plazio
