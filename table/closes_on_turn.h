// Marks a popup that the player reads beside the game, such as the help. It closes when the player's turn begins. If
// the player opens it again, it closes when the last five seconds of the turn begin.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ClosesOnTurn : public Component {
 public:
  static void CloseAll();
  FIELDS(ClosesOnTurn, Component)
};

}  // namespace plazio
