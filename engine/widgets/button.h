// A touch area that can be pressed and clicked.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Button : public TouchArea {
 public:
  // pressed: a finger comes down. pressEnded: the finger is lifted, or begins to drag something. clicked: the finger
  // was lifted on the button.
  Event<> pressed, pressEnded, clicked;
  Event<bool> hoverChanged;  // whether the mouse pointer is over the button now
  // Name of a method. After `clicked`, it is called on the nearest component that has it, on this object or an
  // ancestor.
  std::string calls;
  std::string clickSound = "click";  // played when a finger comes down; may be empty
  bool sinks = true;                 // whether the button looks pressed while a finger is on it

  bool HandlesPresses() const override { return true; }
  void OnPress(const Finger&) override;  // plays the sound, shows the button pressed, raises `pressed`
  // Raises `pressEnded`. After a click, also raises `clicked` and calls the method named in `calls`.
  void OnRelease(const Finger&, bool click) override;
  void OnMouseHover(bool isOver) override { hoverChanged(isOver); }

 private:
  Ref<Widget> widgetDrawnPressed_;  // the object's main widget, which is drawn pressed; null if `sinks` is false
  FIELDS(Button, TouchArea, calls, clickSound, sinks)
};

}  // namespace engine
