#include "engine/screen/touch.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(TouchArea)

void TouchArea::LetGo() {
  if (Input::current) Input::current->LetGo(*this);
}

Vec2 TouchArea::ToOwn(Vec2 place) const {
  return object.ToWorld().Inverse() * (place * Stage::current->Scene().scale.x);
}

}  // namespace engine
