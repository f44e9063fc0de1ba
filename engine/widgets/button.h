// A touch area that can be pressed and clicked.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Button : public TouchArea {
 public:
  Event<> pressBegan;
  Event<> pressEnded;        // follows every `pressBegan`, also if there is no click
  Event<> clicked;           // the finger is lifted on the button
  Event<bool> hoverChanged;  // whether the mouse pointer is over the button now
  // Name of the method that a click calls, after `clicked`. The button searches the components of this object, then
  // those of its ancestors.
  std::string calls;
  std::string clickSound = "click";  // played when a finger comes down; may be empty
  bool sinks = true;                 // whether the button looks pressed while a finger is on it

  bool HandlesPresses() const override { return true; }
  void OnPress(const Finger&) override;
  void OnPressEnded(const Finger&, bool isClick) override;
  void OnMouseHover(bool isOver) override { hoverChanged(isOver); }

 private:
  Ref<Widget> sinkingWidget_;  // the object's main widget, which is drawn pressed; null if `sinks` is false
  FIELDS(Button, TouchArea, calls, clickSound, sinks)
};

}  // namespace engine
