#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  followedPosition_ = finger.start;
  lagAtStart_ = finger.position - finger.start;
  startedAtRealTime_ = RealTime();
  began();
}

void Drag::OnDragFrame(const Finger& finger) {
  constexpr double catchUpSeconds = 0.1;  // the time in which the object reaches the finger
  const auto remainingLag = static_cast<float>(std::max(0., 1 - (RealTime() - startedAtRealTime_) / catchUpSeconds));
  FollowFinger(finger, finger.position - lagAtStart_ * remainingLag);
}

void Drag::FollowFinger(const Finger& finger, Vec2 newFollowedPosition) {
  if (newFollowedPosition == followedPosition_) return;
  float unitsPerPixel = Stage::current->WorldUnitsPerDesignPixel();
  object.SetWorldPosition(object.WorldPosition() + (newFollowedPosition - followedPosition_) * unitsPerPixel);
  followedPosition_ = newFollowedPosition;
  fingerMoved(finger.position * unitsPerPixel);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  if (lifted) FollowFinger(finger, finger.position);
  Object* touched = lifted ? Input::current->FindTopmostTouchable(finger.position, &object) : nullptr;
  Drag* target = touched ? touched->GetInSelfOrAncestors<Drag>() : nullptr;
  if (target && target->IsTouchable()) TryOrLog(*target, "drop", [&] { target->receivedDrop(*this); });
  ended();
}

}  // namespace engine
