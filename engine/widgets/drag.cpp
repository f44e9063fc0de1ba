#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  last_ = finger.start;
  behind_ = finger.place - finger.start;
  since_ = RealTime();
  began();
}

void Drag::OnDrag(const Finger& finger) {
  constexpr double catchUp = 0.1;  // seconds, from where it lay
  const auto left = static_cast<float>(std::max(0., 1 - (RealTime() - since_) / catchUp));
  MoveTo(finger, finger.place - behind_ * left);
}

void Drag::MoveTo(const Finger& finger, Vec2 place) {
  if (place == last_) return;
  float unit = Stage::current->Scene().scale.x;
  object.SetWorldPosition(object.WorldPosition() + (place - std::exchange(last_, place)) * unit);
  dragged(finger.place * unit);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  if (lifted) MoveTo(finger, finger.place);
  Object* below = lifted ? Input::current->Find(finger.place, &object) : nullptr;
  Drag* target = below ? below->GetAbove<Drag>() : nullptr;
  if (target && target->IsUsable()) Guard(*target, "drop", [&] { target->dropped(*this); });
  ended();
}

}  // namespace engine
