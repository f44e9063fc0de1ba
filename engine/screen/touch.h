// What a finger can touch, and what it hears of the finger. Buttons, lists and the like are touch areas; which of them
// gets a finger is settled in input.cpp.
#pragma once
#include <SDL_rect.h>

#include "engine/screen/widget.h"

namespace engine {

struct TouchTarget {  // where something can be touched, and for what
  Ref<Object> object;
  uint32_t actionVersion = 0;  // as its area had it
  bool repeats = false;
  Matrix transform;  // of its face, in real pixels
  Vec2 middle, size;
  SDL_Rect clip{};
  bool Is(const TouchTarget& other) const { return object == other.object && actionVersion == other.actionVersion; }
  bool operator==(const TouchTarget& other) const {
    return Is(other) && transform == other.transform && middle == other.middle && size == other.size &&
           SDL_RectEquals(&clip, &other.clip);
  }
  bool Covers(Vec2 real) const;
};

struct Finger {
  int64_t number = 0;  // as the system counts them; mouse buttons are below zero, see Input
  Vec2 place, start;   // design pixels from the middle of the screen; `start` is where it came down
  Vec2 speed;          // design pixels a second, of the last 80 ms; a finger that rests has none
  bool began = false, moved = false, ended = false;  // in this frame; a quick tap is all of it in one
  bool isTapAccepted = true;                         // its tap; see TapResolver
  double came = 0;                                   // real time; a late frame hears of it later

 private:
  friend class Input;
  struct Sample {
    double time;
    Vec2 place;
  };
  std::vector<Sample> trail_;
  Ref<Object> hitObject_;  // what lay under it when it came down
  TouchTarget target_;     // the same, where he saw it
  Ref<class TouchArea> pressedArea_, draggedArea_;
  float touchSlop_ = 0;    // how far it may go and still press
  double pressDueAt_ = 0;  // when `pressed_` hears of it
  bool isPressSent_ = false;
};

class TouchArea : public Component {
 public:
  TouchArea() { asTouchArea = this; }
  // A finger that has moved less is still pressing: 1.3 mm on a phone, in design pixels.
  static constexpr float defaultTouchSlop = 14;
  virtual float TouchSlop() const { return defaultTouchSlop; }  // the same, where a tap may slip farther

  Vec2 area;             // around the middle of the widget here, or of the first one below; 0: as wide or high as that
  bool enabled = true;   // off: as if it were not there, and what lies below gets the touch
  bool repeats = false;  // made to be tapped again and again; else the second of two quick taps is none
  bool IsUsable() const { return IsActive() && enabled; }
  uint32_t actionVersion = 0;  // another one: it looks the same, and a tap does or costs something else; see KeepTaps
  void CancelTouch();          // its finger goes on without it
  Vec2 ToLocal(Vec2 place) const;  // a finger's place, as this object sees it

  // Pressing. `click`: the finger has left where it came down, and dragged nothing.
  virtual bool CanBePressed() const { return false; }
  virtual void OnPress(const Finger&) {}
  virtual void OnRelease(const Finger&, bool /*click*/) {}
  virtual void OnHover(bool /*isOver*/) {}  // by a mouse that presses nothing; fingers never do

  // Dragging. A finger that moves goes to whoever pulls most, here or above, and stays with it to its end.
  virtual float DragDistance(Vec2 /*way*/) { return 0; }  // how much of the finger's way is meant for it
  virtual void OnDragBegan(const Finger&) {}
  virtual void OnDrag(const Finger&) {}                        // once a frame, also while the finger rests
  virtual void OnDragEnded(const Finger&, bool /*lifted*/) {}  // not lifted: the finger was taken away

  // Lists. What lies in one is pressed by a finger that rests there, not by every flick.
  virtual bool IsList() const { return false; }
  virtual bool TakesFingerAtOnce() {
    return false;
  }  // it was moving: it takes the finger at once, and nothing is pressed
  virtual bool OnWheel(Vec2 /*steps*/) { return false; }  // false: the next one above may have it

  FIELDS(TouchArea, Component, area, enabled, repeats)
};

}  // namespace engine
