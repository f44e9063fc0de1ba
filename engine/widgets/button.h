// A touch area that is pressed and clicked.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Button : public TouchArea {
 public:
  Event<> pressed, released, clicked;  // a finger comes down, leaves or turns to something else; was lifted again here

  bool CanBePressed() const override { return true; }
  void OnPress(const Finger&) override { pressed(); }
  void OnRelease(const Finger&, bool click) override;

  FIELDS(Button, TouchArea)
};

}  // namespace engine
