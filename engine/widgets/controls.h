// Switches, sliders and gauges, drawn by the sprites that they stand on.
#pragma once
#include "engine/widgets/button.h"
#include "engine/widgets/sprite.h"

namespace engine {

// <Sprite.Toggle picture="toggle" onPicture="toggle-on" on="true"/>
class Toggle : public Button {
 public:
  bool on = false;         // may be set; `changed` tells only of what the player does
  Event<bool> changed;     // after `clicked`
  std::string onPicture;   // none: it looks the same
  std::string offPicture;  // none: the sprite's first one

  void OnRelease(const Finger& finger, bool click) override;
  void OnActive() override;

 private:
  void Show();
  FIELDS(Toggle, Button, on, onPicture, offPicture)
};

// A part of its sprite's length that is filled by the sprite "fill" below, with the same margin on all sides:
//   <Sprite.Gauge picture="bar-track" value="0.4"> <Sprite name="fill" picture="bar-green"/> </Sprite.Gauge>
class Gauge : public Component {
 public:
  float value = 0;  // 0 to 1
  Tween FillTo(float value, Seconds time);
  void OnActive() override;

 private:
  void Show();
  Ref<Sprite> fill_;
  FIELDS(Gauge, Component, value, fill_)
};

// The same with a "knob" at the end of the filled part, which a finger moves. A bar is thin: give it area="0 72".
class Slider : public TouchArea {
 public:
  Slider() { repeats = true; }
  float value = 0;       // 0 to 1; may be set
  Event<float> changed;  // by the player; while the finger moves, too

  bool CanBePressed() const override { return true; }
  void OnRelease(const Finger& finger, bool click) override;  // a tap brings the knob there
  float DragDistance(Vec2 way) override { return std::abs(way.x); }
  void OnDragBegan(const Finger& finger) override;
  void OnDrag(const Finger& finger) override;
  void OnActive() override;

 private:
  float ValueAt(Vec2 finger);
  void ChangeByPlayer(float to);
  void Show();
  Ref<Sprite> fill_, knob_;
  float dragOffset_ = 0;  // from the knob to the finger that holds it
  FIELDS(Slider, TouchArea, value, fill_, knob_)
};

}  // namespace engine
