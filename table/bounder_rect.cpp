#include "table/bounder_rect.h"

namespace plazio {

COMPONENT(BounderRect)

// Returns the widget's rectangle, relative to `origin`.
static BounderRect::Box BoxOf(Widget& widget, Vec2 origin) {
  const Vec2 extent = widget.Extent();
  const Matrix toParent = Matrix::Of(widget.object.position, {}, widget.object.scale);
  return {toParent * Vec2{-extent.x * widget.pivot.x, -extent.y * widget.pivot.y} - origin,
          toParent * Vec2{extent.x * (1 - widget.pivot.x), extent.y * (1 - widget.pivot.y)} - origin};
}

// Shortens the range from `low` to `high` at one end, so that it doesn't overlap the range from `otherLow` to
// `otherHigh`. `originalCentre` is the centre of the first range before any call shortened it.
static void CutOffOverlap(float originalCentre, float& low, float& high, float otherLow, float otherHigh) {
  if (originalCentre > (otherLow + otherHigh) / 2) {
    low = std::min(high, std::max(low, otherHigh));
  } else {
    high = std::max(low, std::min(high, otherLow));
  }
}

void BounderRect::FitFrameTo(const Box& box) {
  const Vec2 centre = box.Middle() + object.position.Flat();
  bounder_->object.position = {centre.x + (bounder_->pivot.x - 0.5f) * box.Size().x,
                               centre.y + (bounder_->pivot.y - 0.5f) * box.Size().y};
  bounder_->size = box.Size();
}

BounderRect::Box BounderRect::SetPadding() {
  const Vec2 ownPosition = object.position.Flat();
  Box box = BoxOf(*childs.at(0), ownPosition);
  for (auto& child : childs) {
    const Box added = BoxOf(*child, ownPosition);
    box = {{std::min(box.low.x, added.low.x), std::min(box.low.y, added.low.y)},
           {std::max(box.high.x, added.high.x), std::max(box.high.y, added.high.y)}};
  }
  const Vec2 centre = box.Middle();
  for (auto& outside : outSidesObject) {
    const Box other = BoxOf(*outside, ownPosition);
    if (isHorizontal) CutOffOverlap(centre.x, box.low.x, box.high.x, other.low.x, other.high.x);
    if (isVertical) CutOffOverlap(centre.y, box.low.y, box.high.y, other.low.y, other.high.y);
  }
  FitFrameTo(box);
  return box;
}

}  // namespace plazio
