#include "engine/screen/input.h"

#include <SDL_keycode.h>

#include "engine/run/frame_pacer.h"
#include "engine/screen/tap_resolver.h"

namespace engine {

namespace {

constexpr double speedMeasurementSeconds = 0.08;    // a finger's speed is measured over this time
constexpr double zeroSpeedAfterRestSeconds = 0.05;  // a finger that rests for this long has no speed
constexpr double listPressDelaySeconds = 0.08;  // a press in a list waits for this time: the finger may scroll instead
// After RequirePauseIfLastTapMissed, taps are ignored until the player pauses for this time. By then they see that the
// missed tap did nothing.
constexpr double pauseAfterMissedTapSeconds = 0.6;
// If the player never pauses, taps count again this long after the call of RequirePauseIfLastTapMissed.
constexpr double maxSecondsIgnoringTaps = 2;

// Skips disabled areas, and stops when `f` returns true.
template <class F> void VisitTouchAreasUpToRoot(Object* object, F&& f) {
  for (; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      TouchArea* area = component->asTouchArea;
      if (area && area->IsTouchable() && f(*area)) return;
    }
  }
}

}  // namespace

Input::Input(Stage& stage, Screen& screen) : screen_(screen), tapResolver_(std::make_unique<TapResolver>(screen)) {
  current = this;
  frameSubscription_ = stage.frameBegan.Add([this] { BeginFrame(); });
}
Input::~Input() { current = nullptr; }

void Input::Down(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame) {
  queuedEvents_.push_back({.handle = &Input::HandleDown,
                           .fingerOrKey = finger,
                           .realPoint = realPoint,
                           .secondsBeforeFrame = timeBeforeFrame.count()});
}
void Input::Move(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame) {
  queuedEvents_.push_back({.handle = &Input::HandleMove,
                           .fingerOrKey = finger,
                           .realPoint = realPoint,
                           .secondsBeforeFrame = timeBeforeFrame.count()});
}
void Input::Up(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame) {
  queuedEvents_.push_back({.handle = &Input::HandleUp,
                           .fingerOrKey = finger,
                           .realPoint = realPoint,
                           .secondsBeforeFrame = timeBeforeFrame.count()});
}
void Input::Hover(Vec2 realPoint) {
  if (!queuedEvents_.empty() && queuedEvents_.back().handle == &Input::HandleHover)
    queuedEvents_.pop_back();  // only the last position matters
  queuedEvents_.push_back({.handle = &Input::HandleHover, .realPoint = realPoint});
}
void Input::Wheel(Vec2 realPoint, Vec2 steps) {
  queuedEvents_.push_back({.handle = &Input::HandleWheel, .realPoint = realPoint, .wheelSteps = steps});
}
void Input::KeyDown(int key) { queuedEvents_.push_back({.handle = &Input::HandleKeyDown, .fingerOrKey = key}); }
void Input::KeyUp(int key) { queuedEvents_.push_back({.handle = &Input::HandleKeyUp, .fingerOrKey = key}); }
void Input::CancelAll() { queuedEvents_.push_back({.handle = &Input::HandleCancelAll}); }

double Input::QueuedEvent::HappenedAt() const { return RealTime() + FramePacer::stageLagSeconds - secondsBeforeFrame; }

void Input::BeginFrame() {
  tapResolver_->RecordLastDrawnFrame();
  std::erase_if(fingersThisFrame_, [](Finger& finger) { return finger.ended; });
  for (Finger& finger : fingersThisFrame_) finger.began = finger.moved = false;
  newlyPressedKeys_.clear();
  newlyReleasedKeys_.clear();
  for (size_t i = 0; i < queuedEvents_.size(); ++i) {  // the game's handlers may add events
    QueuedEvent event = queuedEvents_[i];
    event.designPoint = screen_.ToDesign(event.realPoint);
    TryOrLog("input", "event", [&] { (this->*event.handle)(event); });
  }
  queuedEvents_.clear();
  if (!newlyPressedKeys_.empty() || !newlyReleasedKeys_.empty()) tapResolver_->AcceptTapsOnNewTargets();
  for (Finger& finger : fingersThisFrame_) {
    if (!finger.ended) TryOrLog("input", "finger", [&] { UpdateFinger(finger, RealTime()); });
    if (finger.draggedArea_) tapResolver_->AcceptTapsAtNewPositions();
  }
}

// ---- fingers ------------------------------------------------------------------------------------
Finger* Input::FindFingerOnScreen(int64_t number) {
  auto found = std::ranges::find_if(fingersThisFrame_, [=](Finger& f) { return f.number == number && !f.ended; });
  return found == fingersThisFrame_.end() ? nullptr : &*found;
}

void Input::HandleDown(const QueuedEvent& event) {
  const bool isAnotherDown = std::ranges::any_of(fingersThisFrame_, [](Finger& finger) { return !finger.ended; });
  if (FindFingerOnScreen(event.fingerOrKey) || (isAnotherDown && !isMultiTouchAllowed)) return;
  Finger& finger = fingersThisFrame_.emplace_back();
  finger.number = event.fingerOrKey;
  finger.position = finger.start = event.designPoint;
  finger.began = true;
  finger.downAt = event.HappenedAt();
  finger.recentSamples_.push_back({finger.downAt, event.designPoint});
  if (event.fingerOrKey == middleButton || event.fingerOrKey == rightButton) return;

  finger.intendedTapTarget_ = tapResolver_->HandleTouchDown(event.designPoint, finger.downAt);
  Object* tapTarget = finger.intendedTapTarget_.object.Get();
  // Without a target, the finger presses nothing, but it can drag the object that is there now.
  Object* touched = tapTarget ? tapTarget : FindTopmostTouchable(event.designPoint);
  const bool hitsNothing = !touched;  // such a tap is accepted, because it can end typing or close a panel
  finger.isTouchAccepted = tapTarget ? IsPauseAfterMissedTapOver(finger.downAt) : hitsNothing;
  finger.innermostDragCandidate_ = touched;

  TouchArea* areaToPress = nullptr;
  bool isPressDelayed = false;
  VisitTouchAreasUpToRoot(touched, [&](TouchArea& area) {
    const bool isOnTouchedObject = &area.object == touched;
    if (isOnTouchedObject) finger.maxIgnoredMovement_ = std::max(finger.maxIgnoredMovement_, area.MaxIgnoredMovement());
    if (IsDragged(area)) {  // another finger drags it, so the new finger has no effect
      finger.innermostDragCandidate_ = nullptr;
      areaToPress = nullptr;
      return true;
    }
    if (area.StartsDragOnTouch()) {
      BeginDrag(finger, area);
      areaToPress = nullptr;
      return true;
    }
    if (isOnTouchedObject && !areaToPress && area.HandlesPresses() && !IsPressed(area)) areaToPress = &area;
    if (area.DelaysPressInTree()) isPressDelayed = true;
    return false;
  });
  finger.pressedArea_ = finger.isTouchAccepted ? areaToPress : nullptr;
  finger.pressDueAt_ = finger.downAt + (isPressDelayed ? listPressDelaySeconds : 0);
}

void Input::HandleMove(const QueuedEvent& event) {
  Finger* finger = FindFingerOnScreen(event.fingerOrKey);
  if (!finger || finger->position == event.designPoint) return;
  finger->position = event.designPoint;
  finger->moved = true;
  auto& samples = finger->recentSamples_;
  samples.push_back({event.HappenedAt(), event.designPoint});
  while (samples.size() > 2 && samples.back().time - samples.front().time > speedMeasurementSeconds)
    samples.erase(samples.begin());
}

void Input::HandleUp(const QueuedEvent& event) {
  HandleMove(event);
  Finger* finger = FindFingerOnScreen(event.fingerOrKey);
  if (!finger) return;
  UpdateFinger(*finger, event.HappenedAt());
  const bool isTap = !finger->draggedArea_;
  bool isClick = false;
  if (const TouchArea* pressed = finger->pressedArea_.Get(); pressed && pressed->IsTouchable()) {
    const bool hasStayed = (finger->position - finger->start).Length() <= finger->maxIgnoredMovement_;
    const Vec2 tapPoint = hasStayed ? finger->start : finger->position;  // a small movement was not intended
    // The tap clicks if its target is still there and unchanged, or if the player has already seen the change.
    isClick = tapResolver_->IsHitEvenIfMoved(finger->intendedTapTarget_, tapPoint) ||
              tapResolver_->FindIntendedTarget(tapPoint, event.HappenedAt()).object == pressed->object;
  }
  finger->ended = true;
  const auto endTouch = [&] {
    EndDrag(*finger, /*isLifted=*/true);
    EndPress(*finger, isClick);
  };
  const bool hasPaused = finger->downAt >= tapWithoutClickAt_ + pauseAfterMissedTapSeconds;
  if (isClick && hasPaused) tapWithoutClickAt_ = longAgo;  // the player saw that the missed tap did nothing
  const bool hitsNothing = !FindTopmostTouchable(finger->position);
  // The player expects what a click or a drag changes. A tap that hits nothing can have an effect, too: it may close a
  // popup.
  if (isClick || !isTap || hitsNothing) {
    tapResolver_->RunTap(finger->position, finger->downAt, endTouch);
  } else {
    endTouch();
  }
  if (isTap && !isClick) tapWithoutClickAt_ = event.HappenedAt();
}

void Input::HandleCancelAll(const QueuedEvent&) {
  for (Finger& finger : fingersThisFrame_) {
    CancelDrag(finger);
    CancelPress(finger);
    finger.ended = true;
  }
  heldKeys_.clear();
}

bool Input::IsPressed(const TouchArea& area) const {
  return std::ranges::any_of(fingersThisFrame_, [&](const Finger& finger) { return finger.pressedArea_ == &area; });
}
bool Input::IsDragged(const TouchArea& area) const {
  return std::ranges::any_of(fingersThisFrame_, [&](const Finger& finger) { return finger.draggedArea_ == &area; });
}

// Runs once per frame, and before the finger is lifted.
void Input::UpdateFinger(Finger& finger, double now) {
  const auto& first = finger.recentSamples_.front();
  const auto& last = finger.recentSamples_.back();
  const bool isResting = now - last.time > zeroSpeedAfterRestSeconds || last.time <= first.time;
  finger.speed =
      isResting ? Vec2{} : (last.position - first.position) * static_cast<float>(1 / (last.time - first.time));

  if (finger.pressedArea_ && !finger.pressedArea_->IsTouchable()) CancelPress(finger);
  if (finger.draggedArea_ && !finger.draggedArea_->IsTouchable()) CancelDrag(finger);
  const Vec2 movement = finger.position - finger.start;
  if (!finger.draggedArea_ && finger.moved && movement.Length() > TouchArea::defaultMaxIgnoredMovement) {
    TouchArea* areaToDrag = nullptr;
    float largestDistance = TouchArea::defaultMaxIgnoredMovement;
    VisitTouchAreasUpToRoot(finger.innermostDragCandidate_.Get(), [&](TouchArea& area) {
      const float distance = area.DistanceDraggedBy(movement);
      if (distance > largestDistance && !IsDragged(area)) {
        largestDistance = distance;
        areaToDrag = &area;
      }
      return false;
    });
    if (areaToDrag) {
      BeginDrag(finger, *areaToDrag);
    } else if (finger.pressedArea_ && movement.Length() > finger.maxIgnoredMovement_ &&
               !tapResolver_->IsHitEvenIfMoved(finger.intendedTapTarget_, finger.position)) {
      CancelPress(finger);
    }
  }
  if (TouchArea* area = finger.draggedArea_.Get()) TryOrLog(*area, "drag", [&] { area->OnDragFrame(finger); });
  if (now + clockTolerance >= finger.pressDueAt_) SendPressOnce(finger);
}

void Input::BeginDrag(Finger& finger, TouchArea& area) {
  CancelPress(finger);
  finger.draggedArea_ = area;
  TryOrLog(area, "drag", [&] { area.OnDragBegan(finger); });
}

void Input::SendPressOnce(Finger& finger) {
  TouchArea* area = finger.pressedArea_.Get();
  if (!area || finger.hasPressBegun_) return;
  finger.hasPressBegun_ = true;
  TryOrLog(*area, "press", [&] { area->OnPress(finger); });
}

void Input::EndPress(Finger& finger, bool isClick) {
  if (isClick) SendPressOnce(finger);
  TouchArea* area = finger.pressedArea_.Get();
  finger.pressedArea_ = nullptr;
  if (area && finger.hasPressBegun_) TryOrLog(*area, "release", [&] { area->OnPressEnded(finger, isClick); });
}

void Input::EndDrag(Finger& finger, bool isLifted) {
  TouchArea* area = finger.draggedArea_.Get();
  finger.draggedArea_ = nullptr;
  if (!area) return;
  finger.innermostDragCandidate_ = nullptr;  // this finger can drag nothing else
  TryOrLog(*area, "drag", [&] { area->OnDragEnded(finger, isLifted); });
}

void Input::CancelTouch(const TouchArea& area) {
  for (Finger& finger : fingersThisFrame_) {
    if (finger.pressedArea_ == &area) CancelPress(finger);
    if (finger.draggedArea_ == &area) CancelDrag(finger);
  }
}

// ---- which taps count ---------------------------------------------------------------------------
void Input::RejectStaleTaps(const Object& changed) {
  // If a key was pressed, the player caused the change and expects it.
  if (newlyPressedKeys_.empty() && newlyReleasedKeys_.empty()) tapResolver_->RejectStaleTaps(changed);
}

void Input::AcceptTapsOnLastTapResult() {
  // A finger that just came down causes the change. Otherwise, the change can be the reply to a recent tap.
  const bool hasNewFinger = std::ranges::any_of(fingersThisFrame_, &Finger::began);
  if (hasNewFinger || tapResolver_->HasRecentTap()) tapResolver_->AcceptTapsOnNewTargets();
}

void Input::AcceptTapsAtNewPositions(double forSeconds) { tapResolver_->AcceptTapsAtNewPositions(forSeconds); }
void Input::RequirePauseIfLastTapMissed() { pauseRequiredAt_ = RealTime(); }
Object* Input::FindTopmostTouchable(Vec2 designPoint, const Object* ignored) {
  return tapResolver_->FindTopmostTouchable(designPoint, ignored);
}

bool Input::IsPauseAfterMissedTapOver(double time) const {
  // If a tap was missed in the last second before RequirePauseIfLastTapMissed, the player notices only after that call
  // that the tap did nothing. So the pause begins with the call.
  const bool wasMissedShortlyBefore =
      tapWithoutClickAt_ < pauseRequiredAt_ && pauseRequiredAt_ - tapWithoutClickAt_ < 1;
  const double pauseBeganAt = wasMissedShortlyBefore ? pauseRequiredAt_ : tapWithoutClickAt_;
  // If RequirePauseIfLastTapMissed was not called recently, `latestEnd` has passed and every tap counts.
  const double latestEnd = pauseRequiredAt_ + maxSecondsIgnoringTaps;
  return time >= std::min(pauseBeganAt + pauseAfterMissedTapSeconds, latestEnd);
}

bool Input::WouldIgnoreTapAt(Vec2 designPoint) {
  const Object* touchable = FindTopmostTouchable(designPoint);
  if (!touchable) return false;
  return !IsPauseAfterMissedTapOver(RealTime()) ||
         tapResolver_->FindIntendedTarget(designPoint, RealTime()).object != touchable;
}

// ---- the mouse, with no button pressed ----------------------------------------------------------
void Input::HandleHover(const QueuedEvent& event) {
  TouchArea* area = nullptr;
  VisitTouchAreasUpToRoot(FindTopmostTouchable(event.designPoint), [&](TouchArea& candidate) {
    if (candidate.HandlesPresses()) area = &candidate;
    return area != nullptr;
  });
  if (hoveredArea_ == area) return;
  TouchArea* previous = hoveredArea_.Get();
  hoveredArea_ = area;
  if (previous) TryOrLog(*previous, "hover", [&] { previous->OnMouseHover(/*isOver=*/false); });
  if (area) TryOrLog(*area, "hover", [&] { area->OnMouseHover(/*isOver=*/true); });
}

// ---- the wheel and keys -------------------------------------------------------------------------
void Input::HandleWheel(const QueuedEvent& event) {
  Object* touchable = FindTopmostTouchable(event.designPoint);
  const auto scroll = [&](Vec2 steps) {  // returns whether an area used the steps
    bool isUsed = false;
    VisitTouchAreasUpToRoot(touchable, [&](TouchArea& area) {
      TryOrLog(area, "wheel", [&] { isUsed = area.OnWheel(steps); });
      return isUsed;
    });
    return isUsed;
  };
  // Most mice have only one wheel. It also scrolls sideways, where nothing can scroll up and down.
  if (!scroll(event.wheelSteps)) scroll({-event.wheelSteps.y, 0});
}

void Input::HandleKeyDown(const QueuedEvent& event) {
  int key = static_cast<int>(event.fingerOrKey);
  if (IsHeld(key)) return;
  heldKeys_.push_back(key);
  newlyPressedKeys_.push_back(key);
}
void Input::HandleKeyUp(const QueuedEvent& event) {
  int key = static_cast<int>(event.fingerOrKey);
  if (std::erase(heldKeys_, key)) newlyReleasedKeys_.push_back(key);
}

bool Input::IsHeld(int key) const { return std::ranges::find(heldKeys_, key) != heldKeys_.end(); }
bool Input::IsNewlyPressed(int key) const {
  return std::ranges::find(newlyPressedKeys_, key) != newlyPressedKeys_.end();
}
bool Input::IsNewlyReleased(int key) const {
  return std::ranges::find(newlyReleasedKeys_, key) != newlyReleasedKeys_.end();
}

bool Keys::IsBackHeld() { return Input::current->IsHeld(SDLK_ESCAPE) || Input::current->IsHeld(SDLK_AC_BACK); }
bool Keys::WasBackReleased() {
  return Input::current->IsNewlyReleased(SDLK_ESCAPE) || Input::current->IsNewlyReleased(SDLK_AC_BACK);
}
bool Keys::WasReturnPressed() {
  return Input::current->IsNewlyPressed(SDLK_RETURN) || Input::current->IsNewlyPressed(SDLK_KP_ENTER);
}
std::string Keys::TypedDigitsAndBackspace() {
  std::string typed;
  for (const int key : Input::current->NewlyPressedKeys()) {
    if (key == SDLK_BACKSPACE) typed += '\b';
    if (key == SDLK_KP_0) typed += '0';
    if (key >= SDLK_0 && key <= SDLK_9) typed += static_cast<char>('0' + key - SDLK_0);
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9) typed += static_cast<char>('1' + key - SDLK_KP_1);
  }
  return typed;
}

}  // namespace engine
