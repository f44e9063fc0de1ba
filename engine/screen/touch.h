// Touch areas: what a finger can press or drag, such as buttons and lists. Input decides which area reacts.
#pragma once
#include <SDL_rect.h>

#include "engine/screen/widget.h"

namespace engine {

struct TouchTarget {  // an object that can be touched, as it was in one frame
  Ref<Object> object;
  uint32_t actionVersion = 0;         // of its TouchArea
  bool acceptsDoubleTaps = false;     // `repeats` of its TouchArea
  Matrix transform;                   // converts the widget's coordinates to real pixels
  Vec2 centreInWidget, sizeInWidget;  // the touchable area, in the widget's coordinates
  SDL_Rect clip{};                    // real pixels; touches outside it don't count, unless its width is 0
  // Whether both are the same object and a tap on it does the same. The object may have moved.
  bool HasSameObjectAndAction(const TouchTarget& other) const {
    return object == other.object && actionVersion == other.actionVersion;
  }
  bool operator==(const TouchTarget& other) const {
    return HasSameObjectAndAction(other) && transform == other.transform && centreInWidget == other.centreInWidget &&
           sizeInWidget == other.sizeInWidget && SDL_RectEquals(&clip, &other.clip);
  }
  // Whether a touch at this point would hit the target if nothing lay on top of it.
  bool Covers(Vec2 realPoint) const;
};

struct Finger {
  int64_t number = 0;  // given by the system; mouse buttons have negative numbers, see Input
  Vec2 position;       // design pixels from the centre of the screen
  Vec2 start;          // where the finger came down
  Vec2 speed;          // design pixels per second, over the last 80 ms; 0 while the finger rests
  bool began = false, moved = false, ended = false;  // in this frame; a quick tap can set all three
  bool isTouchAccepted = true;  // false if a tap by this finger is ignored; true if the finger touches nothing
  double downAt = 0;            // real time at which the finger came down; can be before this frame

 private:
  friend class Input;
  struct Sample {
    double time;    // real time
    Vec2 position;  // design pixels
  };
  std::vector<Sample> recentSamples_;  // used to measure the finger's speed
  // The object that the finger touched when it came down. The finger can drag this object or one of its ancestors. Null
  // if the finger can't drag anything any more.
  Ref<Object> innermostDragCandidate_;
  TouchTarget intendedTapTarget_;
  Ref<class TouchArea> pressedArea_, draggedArea_;
  float maxIgnoredMovement_ = 0;  // see TouchArea::MaxIgnoredMovement
  double pressDueAt_ = 0;         // real time at which `pressedArea_` gets its OnPress
  bool hasPressBegun_ = false;
};

class TouchArea : public Component {
 public:
  TouchArea() { asTouchArea = this; }
  // Design pixels, about 1.3 mm on a phone. A movement up to this length neither ends a press nor starts a drag.
  static constexpr float defaultMaxIgnoredMovement = 14;
  virtual float MaxIgnoredMovement() const { return defaultMaxIgnoredMovement; }

  // Size of the touchable area in design pixels, around the centre of the main widget. If x or y is 0, the widget's
  // width or height is used.
  Vec2 area;
  bool enabled = true;   // touches on a disabled area go to what is behind it
  bool repeats = false;  // both of two quick taps count, as on digits and chips; otherwise the second one is ignored
  bool IsTouchable() const { return IsActive() && enabled; }  // also true if something covers the area
  uint32_t actionVersion = 0;  // changes when a tap does or costs something else than before; see RejectStaleTaps
  void CancelTouch();          // ends the press or drag; the finger stays down
  Vec2 ToLocal(Vec2 fingerPosition) const;  // to this object's coordinates

  // ---- pressing
  // Whether this kind of area gets OnPress, OnPressEnded and OnMouseHover. Does not depend on `enabled`.
  virtual bool HandlesPresses() const { return false; }
  virtual void OnPress(const Finger&) {}
  // `isClick` is true if the finger was lifted on this area and dragged nothing.
  virtual void OnPressEnded(const Finger& finger, bool isClick);
  virtual void OnMouseHover(bool /*isOver*/) {}  // only while no mouse button is down

  // ---- dragging
  // Returns how far the movement would drag this area. Among the touched object and its ancestors, the finger drags the
  // area with the largest distance, if this distance exceeds defaultMaxIgnoredMovement.
  virtual float DistanceDraggedBy(Vec2 /*movement*/) { return 0; }
  virtual void OnDragBegan(const Finger&) {}
  virtual void OnDragFrame(const Finger&) {}                      // called in each frame, also while the finger rests
  virtual void OnDragEnded(const Finger& finger, bool isLifted);  // if not lifted, the drag was cancelled
  // Whether a touch starts a drag immediately and presses nothing, as on a list that is still moving.
  virtual bool StartsDragOnTouch() { return false; }

  // Whether this area and the buttons in it are pressed only after a short delay, so that a flick does not press them.
  virtual bool DelaysPressInTree() const { return false; }
  virtual bool OnWheel(Vec2 /*steps*/) { return false; }  // if it returns false, the next ancestor gets the steps

  FIELDS(TouchArea, Component, area, enabled, repeats)
};

}  // namespace engine
