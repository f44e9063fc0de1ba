#include "engine/widgets/scroll.h"

#include "engine/content/fields.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/layout.h"

namespace engine {

COMPONENT(Scroll)
COMPONENT(CenterOnChild)

namespace {

// Design pixels and seconds.
constexpr float speedDecayRate = 2;  // after t seconds, a flung list has exp(-2 t) of its speed
constexpr float maxSpeed = 8000;     // at this speed, single rows can still be seen
constexpr float stopBelowSpeed = 20;
constexpr float minNoticeableSpeed = 60;   // a slower list seems to rest, so a release stops it, and a tap hits an item
constexpr float overscrollFactor = 0.55f;  // beyond its end, a list follows the finger at most by this factor
constexpr float endSpringRate = 16;        // stiffness of the spring that brings a list back to its end
constexpr float maxSpeedPastEnd = 1200;    // so that a flung list passes its end by at most 4 % of the screen
constexpr float pixelsPerWheelStep = 90, wheelSpringStrength = 16;

// Returns how far a list is shown beyond its end while a finger pulls it by `pull`.
float OverscrollFromPull(float pull, float viewportLength) {
  return pull * overscrollFactor * viewportLength / (viewportLength + overscrollFactor * std::abs(pull));
}

// The inverse of OverscrollFromPull. std::max prevents a division by 0.
float PullNeededForOverscroll(float overscroll, float viewportLength) {
  return overscroll * viewportLength /
         (overscrollFactor * std::max(viewportLength - std::abs(overscroll), viewportLength * 0.01f));
}

}  // namespace

// ---- position -----------------------------------------------------------------------------------
Panel& Scroll::Viewport() const { return *Ref(object.Get<Panel>()); }  // throws if there is none

float Scroll::ViewportLength() const { return axis == Axis::Vertical ? Viewport().size.y : Viewport().size.x; }

float Scroll::MeasureMaxPosition() {
  measuredContentSize_ = content->Extent();
  maxPosition_ =
      std::max(0.f, (axis == Axis::Vertical ? measuredContentSize_.y : measuredContentSize_.x) - ViewportLength());
  return maxPosition_;
}

void Scroll::PlaceContent() {
  const Panel& panel = Viewport();
  float pixelScale = Screen::current->painter.pixelScale;
  float shownPosition = std::round(position_ * pixelScale) / pixelScale;  // whole real pixels keep the text sharp
  Vec3& contentPosition = content->object.position;
  if (axis == Axis::Vertical) {
    contentPosition.y =
        panel.size.y * (1 - panel.pivot.y) - measuredContentSize_.y * (1 - content->pivot.y) + shownPosition;
  } else {
    contentPosition.x = measuredContentSize_.x * content->pivot.x - panel.size.x * panel.pivot.x - shownPosition;
  }
}

void Scroll::MeasureAndPlaceContent() {
  MeasureMaxPosition();
  PlaceContent();
}

void Scroll::ChangePosition(float position) {
  if (position == position_) return;
  position_ = position;
  PlaceContent();
  moved();
}

void Scroll::SetPosition(float position) {
  CancelTouch();
  springToGoal_.reset();
  speedTowardsEnd = 0;
  ChangePosition(std::clamp(position, 0.f, MeasureMaxPosition()));
}

void Scroll::KeepViewAfterGrowthAbove(float growth) {
  MeasureMaxPosition();
  grabOffset_ += growth;
  if (springToGoal_) springToGoal_->goal += growth;
  ChangePosition(position_ + growth);
}

void Scroll::SpringTo(float position, float strength, std::function<void()> onArrived) {
  CancelTouch();
  float goal = std::clamp(position, 0.f, MeasureMaxPosition());
  float rate = 1.4f * strength;  // this factor makes up for the slow start of a spring
  float maxSpeedWithoutOvershoot = rate * std::abs(goal - position_);
  speedTowardsEnd = std::clamp(speedTowardsEnd, -maxSpeedWithoutOvershoot, maxSpeedWithoutOvershoot);
  springToGoal_ = SpringToGoal{goal, rate, std::move(onArrived)};
}

float Scroll::ExpectedStopPosition() {
  return springToGoal_ ? springToGoal_->goal
                       : std::clamp(position_ + speedTowardsEnd / speedDecayRate, 0.f, MeasureMaxPosition());
}

float Scroll::PositionToCenter(const Object& child) {
  const Vec2 extent = content->Extent(), pivot = content->pivot;
  const float fromTop = extent.y * (1 - pivot.y) - child.position.y;
  const float fromLeft = extent.x * pivot.x + child.position.x;
  const float fromStart = axis == Axis::Vertical ? fromTop : fromLeft;
  return fromStart - ViewportLength() / 2;
}

// ---- the finger ---------------------------------------------------------------------------------
float Scroll::DistanceDraggedBy(Vec2 movement) { return maxPosition_ > 0 ? std::abs(MovementTowardsEnd(movement)) : 0; }

bool Scroll::StartsDragOnTouch() {
  if (std::abs(speedTowardsEnd) >= minNoticeableSpeed) return true;
  if (!springToGoal_) speedTowardsEnd = 0;
  return false;
}

void Scroll::OnDragBegan(const Finger& finger) {
  isDragged_ = true;
  springToGoal_.reset();
  speedTowardsEnd = 0;
  // The list ignores the movement that began the drag. Otherwise, it would jump.
  const float movement = MovementTowardsEnd(finger.position - finger.start);
  const float ignoredMovement = std::clamp(movement, -defaultMaxIgnoredMovement, defaultMaxIgnoredMovement);
  // If the list is still beyond its end, the drag continues as if the finger had pulled it there.
  const float overscroll = Overscroll();
  const float pulledPosition = position_ - overscroll + PullNeededForOverscroll(overscroll, ViewportLength());
  grabOffset_ = pulledPosition - MovementTowardsEnd(ToLocal(finger.start)) - ignoredMovement;
}

void Scroll::OnDragFrame(const Finger& finger) {
  const float pulledPosition = grabOffset_ + MovementTowardsEnd(ToLocal(finger.position));
  const float positionInside = std::clamp(pulledPosition, 0.f, maxPosition_);
  speedTowardsEnd = std::clamp(MovementTowardsEnd(finger.speed), -maxSpeed, maxSpeed);
  ChangePosition(positionInside + OverscrollFromPull(pulledPosition - positionInside, ViewportLength()));
}

void Scroll::OnDragEnded(const Finger&, bool isLifted) {
  isDragged_ = false;
  const bool movesFurtherPastEnd = speedTowardsEnd * Overscroll() > 0;
  if (!isLifted || std::abs(speedTowardsEnd) < minNoticeableSpeed || movesFurtherPastEnd) speedTowardsEnd = 0;
  dragEnded();
}

bool Scroll::OnWheel(Vec2 steps) {
  float movement = axis == Axis::Horizontal ? steps.x : -steps.y;
  const float from = springToGoal_ ? springToGoal_->goal : position_;
  const float to = std::clamp(from + movement * pixelsPerWheelStep, 0.f, MeasureMaxPosition());
  if (isDragged_ || to == from) return false;
  SpringTo(to, wheelSpringStrength);
  return true;
}

// ---- movement without a finger ------------------------------------------------------------------
void Scroll::OnActive() {
  if (!content || !object.Get<Panel>()) {
    throw std::logic_error("a Scroll needs a Panel on the same object, and a descendant widget called \"content\"");
  }
  CallEachFrameEndUntilInactive(*this, &Scroll::MeasureAndPlaceContent);
}

void Scroll::OnFrame() {
  if (!isDragged_ && springToGoal_) {
    AcceptTapsAtNewPositions();  // a tap hits the item that is now under the finger
    StepSpring(position_, springToGoal_->goal, springToGoal_->rate, DeltaTime());
    // A handler of `moved` may have ended the spring.
    if (springToGoal_ && position_ == springToGoal_->goal && speedTowardsEnd == 0) {
      const auto onArrived = std::move(springToGoal_->onArrived);
      springToGoal_.reset();
      if (onArrived) onArrived();
    }
  } else if (!isDragged_) {
    StepFlingAndBounce(DeltaTime());
  }
  const bool wasInMotion = isInMotion_;
  isInMotion_ = isDragged_ || springToGoal_ || speedTowardsEnd != 0 || Overscroll() != 0;
  if (wasInMotion && !isInMotion_) rested();
}

void Scroll::OnInactive() {
  if (springToGoal_) position_ = springToGoal_->goal;
  springToGoal_.reset();
  speedTowardsEnd = 0;
}

void Scroll::StepFlingAndBounce(float seconds) {
  float from = position_;
  const float overscroll = Overscroll();
  // Whether the list comes back from beyond its end faster than the spring would move it.
  bool returnsFast =
      speedTowardsEnd * overscroll < 0 && std::abs(speedTowardsEnd) > endSpringRate * std::abs(overscroll);
  if (overscroll == 0 || returnsFast) {
    const float remaining = std::exp(-speedDecayRate * seconds);  // part of the speed after this frame
    const float movement = speedTowardsEnd * (1 - remaining) / speedDecayRate;
    const float end = speedTowardsEnd > 0 ? maxPosition_ : 0;
    if (returnsFast || std::abs(movement) <= std::abs(end - from)) {
      speedTowardsEnd *= remaining;
      if (std::abs(speedTowardsEnd) < stopBelowSpeed) speedTowardsEnd = 0;
      return ChangePosition(from + movement);
    }
    // The list reaches its end within this frame, at the time when `movement` would be `end - from`.
    float timeToEnd = -std::log(1 - speedDecayRate * (end - from) / speedTowardsEnd) / speedDecayRate;
    speedTowardsEnd =
        std::clamp(speedTowardsEnd * std::exp(-speedDecayRate * timeToEnd), -maxSpeedPastEnd, maxSpeedPastEnd);
    seconds -= timeToEnd;
    from = end;
  }
  StepSpring(from, std::clamp(from, 0.f, maxPosition_), endSpringRate, seconds);
}

// A critically damped spring; the result does not depend on the frame rate.
void Scroll::StepSpring(float from, float goal, float rate, float seconds) {
  float distance = from - goal;
  const float push = speedTowardsEnd + rate * distance;
  const float remaining = std::exp(-rate * seconds);
  speedTowardsEnd = (speedTowardsEnd - rate * push * seconds) * remaining;
  distance = (distance + push * seconds) * remaining;
  if (std::abs(distance) < 0.5f && std::abs(speedTowardsEnd) < stopBelowSpeed) {
    distance = 0;
    speedTowardsEnd = 0;
  }
  ChangePosition(goal + distance);
}

// ---- centring -----------------------------------------------------------------------------------
void CenterOnChild::OnActive() { ListenUntilInactive(ParentScroll().dragEnded, &CenterOnChild::CenterNearestChild); }

Scroll& CenterOnChild::ParentScroll() const { return *Ref(object.GetInSelfOrAncestors<Scroll>()); }  // throws if none

void CenterOnChild::CenterNearestChild() {
  Scroll& scroll = ParentScroll();
  const float destination = scroll.ExpectedStopPosition();
  float nearestDistance = 0;
  Object* nearest = nullptr;
  for (auto& child : object.Children()) {
    float distance = std::abs(scroll.PositionToCenter(*child) - destination);
    if (!child->IsActiveSelf() || (nearest && distance >= nearestDistance)) continue;
    nearest = child.get();
    nearestDistance = distance;
  }
  if (nearest) CenterOn(*nearest);
}

void CenterOnChild::CenterOn(Object& child) {
  targetChild = child;
  Scroll& scroll = ParentScroll();
  scroll.SpringTo(scroll.PositionToCenter(child), strength, WhileAlive([this] { childCentered(); }));
}

}  // namespace engine
