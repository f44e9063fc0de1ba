#include "engine/screen/widget.h"

#include "engine/content/fields.h"

namespace engine {

COMPONENT(Widget)
COMPONENT(Panel)

bool Widget::Covers(Vec2 worldPlace) {
  Vec2 place = object.ToWorld().Inverse() * worldPlace, extent = Extent();
  float left = -extent.x * pivot.x, bottom = -extent.y * pivot.y;
  return place.x >= left && place.x <= left + extent.x && place.y >= bottom && place.y <= bottom + extent.y;
}

Motion Widget::FadeTo(float to, Seconds time) { return Slide(*this, {&alpha, 1}, {&to, 1}, time); }

Motion Widget::SizeTo(Vec2 to, Seconds time) { return Slide(*this, {&size.x, 2}, {&to.x, 2}, time); }

Motion Widget::TintTo(Colour to, Seconds time) {
  return SlideAlong(
      *this, colour, [to](Colour from, float part) { return from.Mix(to, part); }, time);
}

}  // namespace engine
