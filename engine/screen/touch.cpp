#include "engine/screen/touch.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"

namespace engine {

COMPONENT(TouchArea)

bool TouchTarget::Covers(Vec2 realPoint) const {
  const bool isClipped = clip.w && (realPoint.x < clip.x || realPoint.x >= clip.x + clip.w || realPoint.y < clip.y ||
                                    realPoint.y >= clip.y + clip.h);
  if (isClipped) return false;
  const float determinant = transform.xAxisX * transform.yAxisY - transform.xAxisY * transform.yAxisX;
  if (std::abs(determinant) < 1e-5f) return false;  // rotated or scaled so that nothing of it is visible
  const Vec2 distance = transform.Inverse() * realPoint - centreInWidget;
  return std::abs(distance.x) < sizeInWidget.x / 2 && std::abs(distance.y) < sizeInWidget.y / 2;
}

void TouchArea::OnPressEnded(const Finger&, bool) {}
void TouchArea::OnDragEnded(const Finger&, bool) {}

void TouchArea::CancelTouch() {
  if (Input::current) Input::current->CancelTouch(*this);
}

Vec2 TouchArea::ToLocal(Vec2 fingerPosition) const {
  return object.ToWorld().Inverse() * (fingerPosition * Stage::current->WorldUnitsPerDesignPixel());
}

}  // namespace engine
