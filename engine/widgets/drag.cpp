#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  lastLaggingFingerPlace_ = finger.start;
  lagAtStart_ = finger.place - finger.start;
  startedAtRealTime_ = RealTime();
  began();
}

void Drag::OnDragFrame(const Finger& finger) {
  constexpr double catchUpSeconds = 0.1;  // the time in which the object reaches the finger
  const auto remainingLag = static_cast<float>(std::max(0., 1 - (RealTime() - startedAtRealTime_) / catchUpSeconds));
  FollowFinger(finger, finger.place - lagAtStart_ * remainingLag);
}

// Moves the object as if the finger were at `laggingFingerPlace`, which is still behind the finger when a drag begins.
void Drag::FollowFinger(const Finger& finger, Vec2 laggingFingerPlace) {
  if (laggingFingerPlace == lastLaggingFingerPlace_) return;
  float unitsPerPixel = Stage::current->WorldUnitsPerDesignPixel();
  object.SetWorldPosition(object.WorldPosition() + (laggingFingerPlace - lastLaggingFingerPlace_) * unitsPerPixel);
  lastLaggingFingerPlace_ = laggingFingerPlace;
  fingerMovedToWorldPlace(finger.place * unitsPerPixel);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  if (lifted) FollowFinger(finger, finger.place);
  Object* touched = lifted ? Input::current->FindTopmostTouchable(finger.place, &object) : nullptr;
  Drag* target = touched ? touched->GetInSelfOrAncestors<Drag>() : nullptr;
  if (target && target->IsActiveAndEnabled()) TryOrLog(*target, "drop", [&] { target->receivedDrop(*this); });
  ended();
}

}  // namespace engine
