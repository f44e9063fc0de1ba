// Marks a player who has passed, until the round ends.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Needs the widget of the mark on the same object.
class TienlenPassmark : public Component {
 public:
  Seconds Show(bool isAnimation);  // returns how long the animation takes
  void Hide();
  void Hide(bool isAnimation);

 private:
  FIELDS(TienlenPassmark, Component)
};

}  // namespace plazio
