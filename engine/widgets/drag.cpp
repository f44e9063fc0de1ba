#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

// It sets out late, twice as fast as the finger, and is below it again after as much more.
static Vec2 Follow(const Finger& finger) {
  const Vec2 way = finger.place - finger.start;
  return finger.start + way * std::clamp(2 - 2 * Drag::slip / way.Length(), 0.f, 1.f);
}

void Drag::OnDragBegan(const Finger& finger) {
  last_ = finger.start;
  began();
}

void Drag::OnDrag(const Finger& finger) {
  const Vec2 place = Follow(finger);
  if (place == last_) return;
  float unit = Stage::current->Scene().scale.x;
  object.SetWorldPosition(object.WorldPosition() + (place - std::exchange(last_, place)) * unit);
  dragged(finger.place * unit);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  Object* below = lifted ? Input::current->Find(finger.place, &object) : nullptr;
  Drag* target = below ? below->GetAbove<Drag>() : nullptr;
  if (target && target->IsUsable()) Guard(*target, "drop", [&] { target->dropped(*this); });
  ended();
}

}  // namespace engine
