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
  CallEachFrameEndUntilInactive(*this, &Toggle::UpdatePicture);
}

void Toggle::UpdatePicture() {
  Sprite* sprite = object.Get<Sprite>();
  if (!sprite) return;
  if (offPicture.empty()) offPicture = sprite->picture;
  const std::string& picture = on && !onPicture.empty() ? onPicture : offPicture;
  if (sprite->picture != picture) sprite->picture = picture;
}

void Toggle::OnPressEnded(const Finger& finger, bool isClick) {
  if (isClick) on = !on;
  Button::OnPressEnded(finger, isClick);
  if (isClick) changedByPlayer(on);
}

// ---- gauges and sliders -------------------------------------------------------------------------
namespace {

struct FillableRange {  // the part of a track that can be filled, in design pixels from the object's position
  float left, length;
};

FillableRange MeasureFillableRange(const Object& object, Sprite* fill) {
  Widget& track = *object.Get<Widget>();
  const Vec2 extent = track.Extent();
  float margin = 0;  // the same on all four sides
  if (fill) {
    const float fillHeight = fill->size.y ? fill->size.y : fill->Extent().y;
    margin = (extent.y - fillHeight) / 2;
  }
  return {margin - extent.x * track.pivot.x, extent.x - 2 * margin};
}

// Fits the sprite `fill` to the value, and hides it at 0.
void UpdateFillSprite(const Object& object, Sprite* fill, float value) {
  if (!fill) return;
  const FillableRange range = MeasureFillableRange(object, fill);
  Widget& track = *object.Get<Widget>();
  fill->pivot = {0, 0.5f};
  fill->object.position = Vec2{range.left, track.Extent().y * (0.5f - track.pivot.y)};
  if (!fill->size.y) fill->size.y = fill->Extent().y;  // the height of its picture
  // At least as wide as high, otherwise the ends would not be round.
  fill->size.x = std::max(range.length * std::min(value, 1.f), fill->size.y);
  fill->SetEnabled(value > 0);
}

}  // namespace

void Gauge::OnActive() { CallEachFrameEndUntilInactive(*this, &Gauge::UpdateFill); }
void Gauge::UpdateFill() { UpdateFillSprite(object, fill_.Get(), value); }
Tween Gauge::FillTo(float newValue, Seconds time) { return StartTween(*this, {&value, 1}, {&newValue, 1}, time); }

void Slider::OnActive() { CallEachFrameEndUntilInactive(*this, &Slider::UpdateSprites); }

void Slider::UpdateSprites() {
  UpdateFillSprite(object, fill_.Get(), value);
  const FillableRange range = MeasureFillableRange(object, fill_.Get());
  if (knob_) knob_->object.position.x = range.left + range.length * std::clamp(value, 0.f, 1.f);
}

float Slider::UnclampedValueAt(Vec2 fingerPosition) {
  const FillableRange range = MeasureFillableRange(object, fill_.Get());
  return (ToLocal(fingerPosition).x - range.left) / range.length;
}

void Slider::ChangeByPlayer(float newValue) {
  newValue = std::clamp(newValue, 0.f, 1.f);
  if (newValue == value) return;
  value = newValue;
  changedByPlayer(value);
}

void Slider::OnPressEnded(const Finger& finger, bool isClick) {
  if (isClick) ChangeByPlayer(UnclampedValueAt(finger.position));
}

void Slider::OnDragBegan(const Finger& finger) {
  grabValueOffset_ = UnclampedValueAt(finger.start) - value;
  // As a part of the track's length, like `value`.
  const float knobRadius = knob_ ? knob_->Extent().x / 2 / object.Get<Widget>()->Extent().x : 0;
  const bool isBesideKnob = std::abs(grabValueOffset_) > knobRadius;
  if (isBesideKnob) grabValueOffset_ = 0;  // the knob jumps to the finger
}

void Slider::OnDragFrame(const Finger& finger) { ChangeByPlayer(UnclampedValueAt(finger.position) - grabValueOffset_); }

}  // namespace engine
