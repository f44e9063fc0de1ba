// An object that the player can drag, and drop on another Drag. Since players tap it far more often, it moves only
// after the finger has moved by 40 design pixels. A shorter movement is a tap, even if it ends on a neighbour.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Drag : public TouchArea {
 public:
  static constexpr float touchSlop = 40;  // design pixels

  Event<> began, ended;                 // a drag also ends if this is disabled, or by CancelPressAndDrag
  Event<Vec2> fingerMovedToWorldPlace;  // raised after the object has followed it
  Event<Drag&> receivedDrop;            // another Drag was dropped on this one; `ended` of the other one follows

  float MaxPressMovement() const override { return touchSlop; }
  float DistanceDraggedBy(Vec2 movement) override { return movement.Length() > touchSlop ? movement.Length() : 0; }
  void OnDragBegan(const Finger& finger) override;               // raises `began`
  void OnDragFrame(const Finger& finger) override;               // moves the object, which catches up with the finger
  void OnDragEnded(const Finger& finger, bool lifted) override;  // if `lifted`, drops the object on another Drag

 private:
  void FollowFinger(const Finger& finger, Vec2 laggingFingerPlace);
  Vec2 lastLaggingFingerPlace_;  // the finger's place, without the remaining lag, at the object's last movement
  Vec2 lagAtStart_;              // how far the object was behind the finger when the drag began
  double startedAtRealTime_ = 0;
  FIELDS(Drag, TouchArea)
};

}  // namespace engine
