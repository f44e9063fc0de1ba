// A list that follows the finger and keeps moving for a while after a flick:
//   <Panel.Scroll name="rooms" size="856 410" clip="true"> <Rows name="content" spacing="6"> … </Rows> </Panel.Scroll>
// The rows or columns are in the descendant "content". It begins at the panel's upper or left edge.
#pragma once
#include <optional>

#include "engine/screen/touch.h"

namespace engine {

BOOST_DEFINE_ENUM_CLASS(Axis, Vertical, Horizontal)

class Scroll : public TouchArea {
 public:
  Axis axis = Axis::Vertical;
  Ref<Widget> content;        // the descendant "content", which is moved
  float speedTowardsEnd = 0;  // design pixels per second; can be set to push the list

  Event<> moved;      // the player or code changed the position
  Event<> dragEnded;  // the list may still be moving
  Event<> rested;     // the list came to a stop

  // Positions are design pixels from the start of the list. A finger can pull the list beyond its ends, but
  // SetPosition and SpringTo stop at them.
  float Position() const { return position_; }
  float MeasureMaxPosition();        // 0 if everything fits
  void SetPosition(float position);  // jumps there and ends every other movement
  // 0 at the start of the list, 1 at its end.
  float NormalizedPosition() { return MeasureMaxPosition() > 0 ? position_ / maxPosition_ : 0; }
  void SetNormalizedPosition(float amount) { SetPosition(amount * MeasureMaxPosition()); }

  // Call this after rows were added or removed before the visible part. `growth` is their length in design pixels,
  // negative for removed rows. The visible part stays where it is, and a moving list keeps moving.
  void KeepViewAfterGrowthAbove(float growth);

  // Moves the list gradually and ends the player's drag. With strength 8 the movement takes almost a second, with 16
  // half of that. `onArrived` is not called if another movement replaces this one or the list becomes inactive.
  void SpringTo(float position, float strength = 8, std::function<void()> onArrived = {});
  float ExpectedStopPosition();                 // where the current movement ends if nothing disturbs it
  float PositionToCenter(const Object& child);  // where this child of the content is centred; can be beyond the ends

  float DistanceDraggedBy(Vec2 movement) override;
  bool StartsDragOnTouch() override;  // also stops a list that moves too slowly to notice
  bool DelaysPressInTree() const override { return maxPosition_ > 0; }
  void OnDragBegan(const Finger& finger) override;
  void OnDragFrame(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool isLifted) override;
  bool OnWheel(Vec2 steps) override;
  void OnActive() override;
  void OnFrame() override;     // moves the list while no finger drags it
  void OnInactive() override;  // completes a movement that SpringTo began

 private:
  struct SpringToGoal {
    float goal;  // position
    float rate;  // stiffness, per second
    std::function<void()> onArrived;
  };
  // Positive towards the end of the list.
  float MovementTowardsEnd(Vec2 movement) const { return axis == Axis::Vertical ? movement.y : -movement.x; }
  Panel& Viewport() const;
  float ViewportLength() const;  // the panel's height or width
  // Negative beyond the start of the list.
  float Overscroll() const { return position_ - std::clamp(position_, 0.f, maxPosition_); }
  void StepFlingAndBounce(float seconds);  // after a flick; also brings the list back from beyond its end
  void StepSpring(float from, float goal, float rate, float seconds);
  void ChangePosition(float position);  // raises `moved` if the position is new
  void PlaceContent();
  void MeasureAndPlaceContent();

  float position_ = 0, maxPosition_ = 0;
  Vec2 measuredContentSize_;
  std::optional<SpringToGoal> springToGoal_;
  bool isDragged_ = false;
  bool isInMotion_ = false;  // also during a drag
  float grabOffset_ = 0;     // during a drag, the list's position minus the finger's; ignores resistance at the ends
  FIELDS(Scroll, TouchArea, axis, content)
};

// A component for the content of a Scroll. After each drag, the list stops with a child in its centre.
class CenterOnChild : public Component {
 public:
  float strength = 8;       // as in Scroll::SpringTo
  Ref<Object> targetChild;  // the last child that was centred, or is on its way there; null at first
  Event<> childCentered;    // `targetChild` reached the centre

  void CenterNearestChild();     // the child that will be nearest when the list stops
  void CenterOn(Object& child);  // moves the list gradually
  void OnActive() override;

 private:
  Scroll& ParentScroll() const;
  FIELDS(CenterOnChild, Component, strength)
};

}  // namespace engine
