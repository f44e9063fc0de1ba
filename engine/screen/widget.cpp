#include "engine/screen/widget.h"

#include "engine/content/fields.h"
#include "engine/stage/stage.h"

namespace engine {

COMPONENT(Widget)
COMPONENT(Panel)

Tween Widget::FadeTo(float to, Seconds time) { return StartTween(*this, {&alpha, 1}, {&to, 1}, time); }

Tween Widget::SizeTo(Vec2 to, Seconds time) {
  return StartTween(*this, AnimatableNumbers(size), AnimatableNumbers(to), time);
}

Tween Widget::TintTo(Colour goal, Seconds time) {
  auto valueAt = [this, goal](Colour start, float progress) {
    // Mix drops `multipliesStyleColour`, so the tween's first and last colours are used unmixed.
    if (progress == 0) return start;
    if (progress == 1) return goal;
    return DrawnColour(start).Mix(DrawnColour(goal), progress);
  };
  return StartCustomTween(*this, colour, valueAt, time);
}

// Called for each widget in each frame. The first comparison is quick and is enough for most widgets.
bool Widget::LooksPressedNow() const { return looksPressedUntil > 0 && looksPressedUntil > RealTime(); }

bool Panel::Overlaps(Widget& other) const {
  const Matrix toPanel = object.ToWorld().Inverse() * other.object.ToWorld();
  const Vec2 extent = other.Extent();
  const Vec2 lowerLeft{-extent.x * other.pivot.x, -extent.y * other.pivot.y};
  const Vec2 corner = toPanel * lowerLeft, oppositeCorner = toPanel * (lowerLeft + extent);
  const Vec2 panelLowerLeft{-size.x * pivot.x, -size.y * pivot.y}, panelUpperRight = panelLowerLeft + size;
  return std::max(corner.x, oppositeCorner.x) > panelLowerLeft.x &&
         std::min(corner.x, oppositeCorner.x) < panelUpperRight.x &&
         std::max(corner.y, oppositeCorner.y) > panelLowerLeft.y &&
         std::min(corner.y, oppositeCorner.y) < panelUpperRight.y;
}

Widget* MainWidgetInTree(const Object& object) {
  for (auto& component : object.Components()) {
    Widget* widget = component->asWidget;
    if (!widget) continue;
    const bool isOnlyAGroup = widget->isPanel && widget->size == Vec2{};
    if (widget->IsAlive() && widget->IsEnabled() && !isOnlyAGroup) return widget;
  }
  for (auto& child : object.Children()) {
    if (!child->IsActiveSelf()) continue;
    if (Widget* widget = MainWidgetInTree(*child)) return widget;
  }
  return nullptr;
}

}  // namespace engine
