#include "engine/screen/touch.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(TouchArea)

void TouchArea::CancelPressAndDrag() {
  if (Input::current) Input::current->CancelPressAndDrag(*this);
}

Vec2 TouchArea::FingerPlaceToLocal(Vec2 place) const {
  return object.ToWorld().Inverse() * (place * Stage::current->WorldUnitsPerDesignPixel());
}

}  // namespace engine
