// A touch area that is pressed and clicked.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Button : public TouchArea {
 public:
  Event<> pressed, released, clicked;  // a finger comes down, leaves or turns to something else; was lifted again here
  Event<bool> hovered;                 // a mouse lies over it now, or not any more
  std::string calls;                   // an operation of a component here or above, by its name, after `clicked`
  std::string clickSound = "click";    // when a finger comes down; may be empty
  bool sinks = true;                   // its face shows the finger; see Widget::pressedUntil

  bool CanBePressed() const override { return true; }
  void OnPress(const Finger&) override;
  void OnRelease(const Finger&, bool click) override;
  void OnHover(bool isOver) override { hovered(isOver); }

 private:
  Ref<Widget> pressedWidget_;  // while a finger is on it
  FIELDS(Button, TouchArea, calls, clickSound, sinks)
};

}  // namespace engine
