#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  laggingFingerPosition_ = finger.start;
  movementBeforeDrag_ = finger.position - finger.start;
  startedAtRealTime_ = RealTime();
  began();
}

void Drag::OnDragFrame(const Finger& finger) {
  constexpr double catchUpSeconds = 0.1;  // the time in which the object reaches the finger
  const auto remainingPart = static_cast<float>(std::max(0., 1 - (RealTime() - startedAtRealTime_) / catchUpSeconds));
  FollowFinger(finger.position - movementBeforeDrag_ * remainingPart);
}

void Drag::FollowFinger(Vec2 newLaggingPosition) {
  if (newLaggingPosition == laggingFingerPosition_) return;
  float unitsPerPixel = Stage::current->WorldUnitsPerDesignPixel();
  object.SetWorldPosition(object.WorldPosition() + (newLaggingPosition - laggingFingerPosition_) * unitsPerPixel);
  laggingFingerPosition_ = newLaggingPosition;
  moved();
}

void Drag::OnDragEnded(const Finger& finger, bool isLifted) {
  if (isLifted) FollowFinger(finger.position);
  Object* touched = isLifted ? Input::current->FindTopmostTouchable(finger.position, /*ignored=*/&object) : nullptr;
  Drag* target = touched ? touched->GetInSelfOrAncestors<Drag>() : nullptr;
  if (target && target->IsTouchable()) TryOrLog(*target, "drop", [&] { target->receivedDrop(*this); });
  ended();
}

}  // namespace engine
