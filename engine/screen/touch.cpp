#include "engine/screen/touch.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(TouchArea)

void TouchArea::CancelTouch() {
  if (Input::current) Input::current->CancelTouch(*this);
}

Vec2 TouchArea::ToLocal(Vec2 fingerPosition) const {
  return object.ToWorld().Inverse() * (fingerPosition * Stage::current->WorldUnitsPerDesignPixel());
}

}  // namespace engine
