// A touch area that is pressed and clicked.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Button : public TouchArea {
 public:
  Event<> pressed, released, clicked;  // a finger comes down, leaves or turns to something else; was lifted again here
  bool sinks = true;                   // its face shows the finger; see Widget::pressedUntil

  bool CanBePressed() const override { return true; }
  void OnPress(const Finger&) override;
  void OnRelease(const Finger&, bool click) override;

 private:
  Ref<Widget> face_;  // while a finger is on it
  FIELDS(Button, TouchArea, sinks)
};

}  // namespace engine
