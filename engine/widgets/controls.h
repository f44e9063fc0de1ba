// Toggles, gauges and sliders. Each is drawn by the sprite on the same object.
#pragma once
#include "engine/widgets/button.h"
#include "engine/widgets/sprite.h"

namespace engine {

// <Sprite.Toggle picture="toggle" onPicture="toggle-on" on="true"/>
class Toggle : public Button {
 public:
  bool on = false;              // can be set; the picture follows
  Event<bool> changedByPlayer;  // fires after `clicked`
  std::string onPicture;        // if empty, `offPicture` is used
  std::string offPicture;       // if empty, the sprite's first picture is used

  void OnPressEnded(const Finger& finger, bool isClick) override;
  void OnActive() override;

 private:
  void UpdatePicture();
  FIELDS(Toggle, Button, on, onPicture, offPicture)
};

// A bar that shows a value. The child sprite "fill" covers the filled part, with the same margin on all sides:
//   <Sprite.Gauge picture="bar-track" value="0.4"> <Sprite name="fill" picture="bar-green"/> </Sprite.Gauge>
class Gauge : public Component {
 public:
  float value = 0;                             // 0 to 1; can be set
  Tween FillTo(float newValue, Seconds time);  // changes `value` gradually
  void OnActive() override;

 private:
  void UpdateFill();
  Ref<Sprite> fill_;
  FIELDS(Gauge, Component, value, fill_)
};

// A gauge with a child sprite "knob" at the end of the filled part, which the player can drag. A tap or a drag beside
// the knob moves the knob to the finger. The bar is thin, so give the slider a taller touch area: area="0 72".
class Slider : public TouchArea {
 public:
  Slider() { repeats = true; }   // the second of two quick taps also moves the knob
  float value = 0;               // 0 to 1; can be set
  Event<float> changedByPlayer;  // also while the finger moves

  bool HandlesPresses() const override { return true; }
  void OnPressEnded(const Finger& finger, bool isClick) override;
  float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }  // only sideways
  void OnDragBegan(const Finger& finger) override;
  void OnDragFrame(const Finger& finger) override;
  void OnActive() override;

 private:
  float UnclampedValueAt(Vec2 fingerPosition);  // below 0 or above 1 if the finger is beside the track
  void ChangeByPlayer(float newValue);          // clamps the value; raises `changedByPlayer` if it changes
  void UpdateSprites();
  Ref<Sprite> fill_, knob_;
  float grabValueOffset_ = 0;  // during a drag, the value at the finger's position minus `value`
  FIELDS(Slider, TouchArea, value, fill_, knob_)
};

}  // namespace engine
