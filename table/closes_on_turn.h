// Marks a popup, such as the help, that closes when the local player's turn begins. If the player opens it during the
// turn, it closes when the last five seconds begin.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ClosesOnTurn : public Component {
 public:
  static void CloseAll();
  FIELDS(ClosesOnTurn, Component)
};

}  // namespace plazio
