#include "engine/screen/touch.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(TouchArea)

void TouchArea::CancelTouch() {
  if (Input::current) Input::current->CancelTouch(*this);
}

Vec2 TouchArea::ToLocal(Vec2 place) const {
  return object.ToWorld().Inverse() * (place * Stage::current->UnitsPerPixel());
}

}  // namespace engine
