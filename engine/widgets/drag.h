// Something that a finger takes along, and lets go on another one of its kind. It is tapped far more often: a finger
// that slips by less than 40 px still presses it, even from its edge onto its neighbour, and nothing moves until then.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Drag : public TouchArea {
 public:
  static constexpr float touchSlop = 40;

  Event<> began, ended;       // once each; a drag also ends when this is switched off, and by LetGo()
  Event<Vec2> dragged;        // it has followed the finger, which is here, in the units of the scene
  Event<Drag&> receivedDrop;  // another one was let go on this; the other one hears `ended` afterwards

  float TouchSlop() const override { return touchSlop; }
  float DragDistance(Vec2 way) override { return way.Length() > touchSlop ? way.Length() : 0; }
  void OnDragBegan(const Finger& finger) override;
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;

 private:
  void FollowFinger(const Finger& finger, Vec2 place);
  Vec2 lastPosition_;     // where the finger has brought it
  Vec2 startOffset_;      // the finger's way before it has set out,
  double startedAt_ = 0;  // then
  FIELDS(Drag, TouchArea)
};

}  // namespace engine
