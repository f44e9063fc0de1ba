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
  CallEveryFrameEnd(*this, &Toggle::UpdatePicture);
}

void Toggle::UpdatePicture() {
  Sprite* sprite = object.Get<Sprite>();
  if (!sprite) return;
  if (offPicture.empty()) offPicture = sprite->picture;
  const std::string& picture = on && !onPicture.empty() ? onPicture : offPicture;
  if (sprite->picture != picture) sprite->picture = picture;
}

void Toggle::OnRelease(const Finger& finger, bool click) {
  if (click) on = !on;
  Button::OnRelease(finger, click);
  if (click) changed(on);
}

// ---- gauges and sliders -------------------------------------------------------------------------
namespace {

struct FillArea {  // the part of a track that can be filled
  float left, length;
};

FillArea PlaceFill(const Object& object, Sprite* fill, float value) {
  Widget& track = *object.Get<Widget>();
  Vec2 extent = track.Extent();
  if (fill && !fill->size.y) fill->size.y = fill->Extent().y;
  float margin = fill ? (extent.y - fill->size.y) / 2 : 0;
  FillArea bar{margin - extent.x * track.pivot.x, extent.x - 2 * margin};
  if (!fill) return bar;
  fill->pivot = {0, 0.5f};
  fill->object.position = Vec2{bar.left, extent.y * (0.5f - track.pivot.y)};
  fill->size.x = std::max(bar.length * std::min(value, 1.f), fill->size.y);  // otherwise the ends would not be round
  fill->SetEnabled(value > 0);
  return bar;
}

}  // namespace

void Gauge::OnActive() { CallEveryFrameEnd(*this, &Gauge::UpdateFill); }
void Gauge::UpdateFill() { PlaceFill(object, fill_.Get(), value); }
Tween Gauge::FillTo(float to, Seconds time) { return StartTween(*this, {&value, 1}, {&to, 1}, time); }

void Slider::OnActive() { CallEveryFrameEnd(*this, &Slider::UpdateFillAndKnob); }

void Slider::UpdateFillAndKnob() {
  FillArea bar = PlaceFill(object, fill_.Get(), value);
  if (knob_) knob_->object.position.x = bar.left + bar.length * std::clamp(value, 0.f, 1.f);
}

// Returns the value at the finger's place on the track.
float Slider::ValueAt(Vec2 finger) {
  FillArea bar = PlaceFill(object, fill_.Get(), value);
  return (ToLocal(finger).x - bar.left) / bar.length;
}

void Slider::ChangeByPlayer(float to) {
  to = std::clamp(to, 0.f, 1.f);
  if (to == value) return;
  value = to;
  changed(value);
}

void Slider::OnRelease(const Finger& finger, bool click) {
  if (click) ChangeByPlayer(ValueAt(finger.place));
}

void Slider::OnDragBegan(const Finger& finger) {
  dragOffset_ = ValueAt(finger.start) - value;
  float knobRadius = knob_ ? knob_->Extent().x / 2 / object.Get<Widget>()->Extent().x : 0;
  if (std::abs(dragOffset_) > knobRadius) dragOffset_ = 0;  // the finger is beside the knob, which jumps to it
}

void Slider::OnDrag(const Finger& finger) { ChangeByPlayer(ValueAt(finger.place) - dragOffset_); }

}  // namespace engine
