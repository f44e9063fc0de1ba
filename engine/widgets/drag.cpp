#include "engine/widgets/drag.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(Drag)

void Drag::OnDragBegan(const Finger& finger) {
  last_ = finger.start;
  began();
}

void Drag::OnDrag(const Finger& finger) {
  if (finger.place == last_) return;
  float unit = Stage::current->Scene().scale.x;
  object.SetWorldPosition(object.WorldPosition() + (finger.place - std::exchange(last_, finger.place)) * unit);
  dragged(finger.place * unit);
}

void Drag::OnDragEnded(const Finger& finger, bool lifted) {
  Object* below = lifted ? Input::current->Find(finger.place, &object) : nullptr;
  Drag* target = below ? below->GetAbove<Drag>() : nullptr;
  if (target && target->IsUsable()) Guard(*target, "drop", [&] { target->dropped(*this); });
  ended();
}

}  // namespace engine
