// Toggles, gauges and sliders. Each is drawn by the sprite on the same object.
#pragma once
#include "engine/widgets/button.h"
#include "engine/widgets/sprite.h"

namespace engine {

// <Sprite.Toggle picture="toggle" onPicture="toggle-on" on="true"/>
class Toggle : public Button {
 public:
  bool on = false;              // can be set; the picture follows
  Event<bool> changedByPlayer;  // after `clicked`
  std::string onPicture;        // empty: the same as `offPicture`
  std::string offPicture;       // empty: the picture that the sprite has at first

  void OnRelease(const Finger& finger, bool click) override;  // a click changes `on`
  void OnActive() override;                                   // starts to update the picture every frame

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
  void OnActive() override;                    // starts to update the filled part every frame

 private:
  void UpdateFill();
  Ref<Sprite> fill_;
  FIELDS(Gauge, Component, value, fill_)
};

// A gauge with a child sprite "knob" at the end of the filled part, which the player can drag. Since the bar is thin,
// give it a taller touch area: area="0 72".
class Slider : public TouchArea {
 public:
  Slider() { repeats = true; }
  float value = 0;               // 0 to 1; can be set
  Event<float> changedByPlayer;  // also while the finger moves

  bool HandlesPresses() const override { return true; }
  void OnRelease(const Finger& finger, bool click) override;                        // a tap moves the knob there
  float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }  // only sideways
  void OnDragBegan(const Finger& finger) override;  // decides whether the knob jumps to the finger
  void OnDragFrame(const Finger& finger) override;  // moves the knob with the finger
  void OnActive() override;                         // starts to update fill and knob every frame

 private:
  // Returns the value whose knob would be at this place of a Finger. Beside the track, it is below 0 or above 1.
  float UnclampedValueAt(Vec2 fingerPlace);
  void ChangeByPlayer(float newValue);  // clamps the value; raises `changedByPlayer` if it has changed
  void UpdateFillAndKnob();
  Ref<Sprite> fill_, knob_;
  float fingerValueOffset_ = 0;  // during a drag: the value at the finger's place, minus `value`
  FIELDS(Slider, TouchArea, value, fill_, knob_)
};

}  // namespace engine
