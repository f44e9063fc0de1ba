// A touch area: that of the widget beside it, or one of its own.
#pragma once
#include "engine/screen/widget.h"

namespace engine {

class Button : public Component {
 public:
  Event<> pressed, released, clicked;  // a finger comes down, leaves, and has left where it came down
  Vec2 area;                           // 0: the widget's
  bool enabled = true;
  FIELDS(Button, Component, area, enabled)
};

}  // namespace engine
