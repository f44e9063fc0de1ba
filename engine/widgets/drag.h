// An object that the player can drag, and drop on another Drag. Since players tap it far more often than they drag it,
// it moves only after the finger moved 40 design pixels. A shorter movement is a tap, even if it ends on a neighbour.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Drag : public TouchArea {
 public:
  static constexpr float maxIgnoredMovement = 40;  // design pixels

  Event<> began;
  Event<> ended;              // also raised if this component is disabled, or by CancelTouch
  Event<> moved;              // the object has followed the finger
  Event<Drag&> receivedDrop;  // another Drag was dropped on this one; `ended` of the other one follows

  float MaxIgnoredMovement() const override { return maxIgnoredMovement; }
  float DistanceDraggedBy(Vec2 movement) override {
    return movement.Length() > maxIgnoredMovement ? movement.Length() : 0;
  }
  void OnDragBegan(const Finger& finger) override;
  void OnDragFrame(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool isLifted) override;

 private:
  void FollowFinger(Vec2 newLaggingPosition);
  Vec2 laggingFingerPosition_;  // design pixels; behind the finger until the object has caught up
  Vec2 movementBeforeDrag_;     // design pixels
  double startedAtRealTime_ = 0;
  FIELDS(Drag, TouchArea)
};

}  // namespace engine
