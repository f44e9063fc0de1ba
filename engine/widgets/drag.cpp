#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  lastFollowedPlace_ = finger.start;
  lagAtStart_ = finger.place - finger.start;
  startedAt_ = RealTime();
  began();
}

void Drag::OnDragFrame(const Finger& finger) {
  constexpr double catchUpSeconds = 0.1;  // the time in which the object reaches the finger
  const auto remainingLag = static_cast<float>(std::max(0., 1 - (RealTime() - startedAt_) / catchUpSeconds));
  FollowFinger(finger, finger.place - lagAtStart_ * remainingLag);
}

// Moves the object as if the finger were at `followedPlace`, which is still behind the finger when a drag begins.
void Drag::FollowFinger(const Finger& finger, Vec2 followedPlace) {
  if (followedPlace == lastFollowedPlace_) return;
  float unitsPerPixel = Stage::current->UnitsPerPixel();
  object.SetWorldPosition(object.WorldPosition() + (followedPlace - lastFollowedPlace_) * unitsPerPixel);
  lastFollowedPlace_ = followedPlace;
  followedFingerTo(finger.place * unitsPerPixel);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  if (lifted) FollowFinger(finger, finger.place);
  Object* touched = lifted ? Input::current->FindTouchable(finger.place, &object) : nullptr;
  Drag* target = touched ? touched->GetInSelfOrAncestors<Drag>() : nullptr;
  if (target && target->IsUsable()) TryOrLog(*target, "drop", [&] { target->receivedDrop(*this); });
  ended();
}

}  // namespace engine
