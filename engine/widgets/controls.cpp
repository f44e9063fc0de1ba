#include "engine/widgets/controls.h"

#include "engine/content/fields.h"
#include "engine/widgets/layout.h"

namespace engine {

COMPONENT(Toggle)
COMPONENT(Gauge)
COMPONENT(Slider)

// ---- toggles ------------------------------------------------------------------------------------
void Toggle::OnActive() {
  UpdatePicture();
  CallEachFrameEnd(*this, &Toggle::UpdatePicture);
}

void Toggle::UpdatePicture() {
  Sprite* sprite = object.Get<Sprite>();
  if (!sprite) return;
  if (offPicture.empty()) offPicture = sprite->picture;
  const std::string& picture = on && !onPicture.empty() ? onPicture : offPicture;
  if (sprite->picture != picture) sprite->picture = picture;
}

void Toggle::OnRelease(const Finger& finger, bool isClick) {
  if (isClick) on = !on;
  Button::OnRelease(finger, isClick);
  if (isClick) changedByPlayer(on);
}

// ---- gauges and sliders -------------------------------------------------------------------------
namespace {

struct FillableRange {  // the part of a track that can be filled, in design pixels from the object's position
  float left, length;
};

// Fits the sprite `fill` to the value, and hides it at 0. `fill` may be null. Returns the part that can be filled.
FillableRange UpdateFillSprite(const Object& object, Sprite* fill, float value) {
  Widget& track = *object.Get<Widget>();
  Vec2 extent = track.Extent();
  if (fill && !fill->size.y) fill->size.y = fill->Extent().y;  // the height of its picture
  float margin = fill ? (extent.y - fill->size.y) / 2 : 0;     // the same on all four sides
  FillableRange range{margin - extent.x * track.pivot.x, extent.x - 2 * margin};
  if (!fill) return range;
  fill->pivot = {0, 0.5f};
  fill->object.position = Vec2{range.left, extent.y * (0.5f - track.pivot.y)};
  // At least as wide as high, otherwise the ends would not be round.
  fill->size.x = std::max(range.length * std::min(value, 1.f), fill->size.y);
  fill->SetEnabled(value > 0);
  return range;
}

}  // namespace

void Gauge::OnActive() { CallEachFrameEnd(*this, &Gauge::UpdateFill); }
void Gauge::UpdateFill() { UpdateFillSprite(object, fill_.Get(), value); }
Tween Gauge::FillTo(float newValue, Seconds time) { return StartTween(*this, {&value, 1}, {&newValue, 1}, time); }

void Slider::OnActive() { CallEachFrameEnd(*this, &Slider::UpdateSprites); }

void Slider::UpdateSprites() {
  FillableRange range = UpdateFillSprite(object, fill_.Get(), value);
  if (knob_) knob_->object.position.x = range.left + range.length * std::clamp(value, 0.f, 1.f);
}

float Slider::ValueAt(Vec2 fingerPosition) {
  FillableRange range = UpdateFillSprite(object, fill_.Get(), value);  // only the range is needed here
  return (ToLocal(fingerPosition).x - range.left) / range.length;
}

void Slider::ChangeByPlayer(float newValue) {
  newValue = std::clamp(newValue, 0.f, 1.f);
  if (newValue == value) return;
  value = newValue;
  changedByPlayer(value);
}

void Slider::OnRelease(const Finger& finger, bool isClick) {
  if (isClick) ChangeByPlayer(ValueAt(finger.position));
}

void Slider::OnDragBegan(const Finger& finger) {
  grabValueOffset_ = ValueAt(finger.start) - value;
  // As a part of the track's length, like `grabOffset_`.
  const float knobRadius = knob_ ? knob_->Extent().x / 2 / object.Get<Widget>()->Extent().x : 0;
  const bool isBesideKnob = std::abs(grabValueOffset_) > knobRadius;
  if (isBesideKnob) grabValueOffset_ = 0;  // the knob jumps to the finger
}

void Slider::OnDragFrame(const Finger& finger) { ChangeByPlayer(ValueAt(finger.position) - grabValueOffset_); }

}  // namespace engine
