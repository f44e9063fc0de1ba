// A clipped list that follows the finger and then goes on by itself, as lists on phones do:
//   <Panel.Scroll name="rooms" size="856 410" clip="true"> <Rows name="content" spacing="6"> … </Rows> </Panel.Scroll>
// The content is the widget of that name below; it begins at the panel's upper or left edge.
#pragma once
#include <optional>

#include "engine/screen/touch.h"

namespace engine {

BOOST_DEFINE_ENUM_CLASS(Axis, Vertical, Horizontal)

class Scroll : public TouchArea {
 public:
  Axis axis = Axis::Vertical;
  Ref<Widget> content;
  float momentum = 0;  // design pixels a second, towards the end; a push sets a resting list going

  Event<> moved;      // its position has changed, in whatever way
  Event<> dragEnded;  // the finger has left; the list may still be moving
  Event<> rested;     // it stands still again

  // Positions are design pixels from the start. A finger can pull the list beyond its ends.
  float Position() const { return position_; }
  float MaxPosition();               // the last position; 0 when everything fits
  void SetPosition(float position);  // at once, and ends every movement
  float NormalizedPosition() {
    return MaxPosition() > 0 ? position_ / maxPosition_ : 0;
  }  // 0 at the start, 1 at the end
  void SetNormalizedPosition(float amount) { SetPosition(amount * MaxPosition()); }

  // The content has grown by so much before what is in view, or shrunk: that stays where it is, and goes on as it went.
  void KeepViewAfterGrowth(float growth);

  // Strength 8 takes most of a second, 16 half of it. Another call replaces this one, and `arrived` is dropped.
  void SpringTo(float position, float strength = 8, std::function<void()> arrived = {});
  float Destination();                          // where it comes to rest by itself
  float PositionToCenter(const Object& child);  // the position that has this part of the content in the middle

  float DragDistance(Vec2 way) override;
  bool TakesFingerAtOnce() override;
  bool IsList() const override { return maxPosition_ > 0; }
  void OnDragBegan(const Finger& finger) override;
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;
  bool OnWheel(Vec2 steps) override;
  void OnActive() override;
  void OnFrame() override;
  void OnInactive() override;

 private:
  struct Spring {
    float goal, rate;
    std::function<void()> arrived;
  };
  float AlongAxis(Vec2 movement) const { return axis == Axis::Vertical ? movement.y : -movement.x; }  // towards the end
  Panel& Viewport() const;
  float Room() const;  // length of the panel
  float Overscroll() const { return position_ - std::clamp(position_, 0.f, maxPosition_); }
  void Glide(float time);
  void StepSpring(float from, float goal, float rate, float time);
  void ApplyPosition(float position);
  void PlaceContent();
  void RemeasureContent();

  float position_ = 0, maxPosition_ = 0;
  Vec2 contentSize_;  // of the content, as it was when it was last asked
  std::optional<Spring> spring_;
  bool isDragged_ = false, moving_ = false;
  float dragOffset_ = 0;  // from the finger's place to the position that it pulls at
  FIELDS(Scroll, TouchArea, axis, content)
};

// Beside the content of a Scroll: after a drag, the child that is nearest to the middle goes there.
class CenterOnChild : public Component {
 public:
  float strength = 8;
  Ref<Object> centeredChild;  // the child that is in the middle, or on its way there
  Event<> onCenter;           // it has arrived

  void CenterNearest();  // on the nearest one
  void CenterOn(Object& child);
  void OnActive() override;

 private:
  Scroll& ParentScroll() const;
  FIELDS(CenterOnChild, Component, strength)
};

}  // namespace engine
