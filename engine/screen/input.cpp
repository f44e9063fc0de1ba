#include "engine/screen/input.h"

#include <SDL_keycode.h>

#include "engine/run/frame_pacer.h"
#include "engine/screen/tap_resolver.h"

namespace engine {

namespace {

constexpr double speedWindowSeconds = 0.08;     // a finger's speed is measured over this time
constexpr double fingerRestSeconds = 0.05;      // a finger that has not moved for so long has no speed
constexpr double listPressDelaySeconds = 0.08;  // a press in a list waits for this time: the finger may scroll instead
// After a missed tap, taps are ignored until the player has paused for this time, and so has seen that it did nothing.
constexpr double tapPauseSeconds = 0.6;
// Players who never pause are ignored for at most this time after the call of RequirePauseAfterMissedTap.
constexpr double maxIgnoredTapSeconds = 2;

// Calls f for the usable touch areas of an object and its ancestors, until f returns true.
template <class F> void VisitAreasUpwardsUntil(Object* object, F&& f) {
  for (; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      TouchArea* area = component->asTouchArea;
      if (area && area->IsUsable() && f(*area)) return;
    }
  }
}

}  // namespace

Input::Input(Stage& stage, Screen& screen) : screen_(screen), tapResolver_(std::make_unique<TapResolver>(screen)) {
  current = this;
  frameSubscription_ = stage.frameBegan.Add([this] { BeginFrame(); });
}
Input::~Input() {
  frameSubscription_.end();
  current = nullptr;
}

void Input::Down(int64_t finger, Vec2 place, Seconds beforeFrame) {
  queuedEvents_.push_back({&Input::HandleDown, finger, place, {}, beforeFrame.count()});
}
void Input::Move(int64_t finger, Vec2 place, Seconds beforeFrame) {
  queuedEvents_.push_back({&Input::HandleMove, finger, place, {}, beforeFrame.count()});
}
void Input::Up(int64_t finger, Vec2 place, Seconds beforeFrame) {
  queuedEvents_.push_back({&Input::HandleUp, finger, place, {}, beforeFrame.count()});
}
void Input::Hover(Vec2 place) {
  if (!queuedEvents_.empty() && queuedEvents_.back().handle == &Input::HandleHover)
    queuedEvents_.pop_back();  // only the last place matters
  queuedEvents_.push_back({&Input::HandleHover, 0, place, {}, 0});
}
void Input::Wheel(Vec2 place, Vec2 steps) { queuedEvents_.push_back({&Input::HandleWheel, 0, place, steps, 0}); }
void Input::KeyDown(int key) { queuedEvents_.push_back({&Input::HandleKeyDown, key, {}, {}, 0}); }
void Input::KeyUp(int key) { queuedEvents_.push_back({&Input::HandleKeyUp, key, {}, {}, 0}); }
void Input::CancelTouchesAndKeys() { queuedEvents_.push_back({&Input::HandleCancelTouchesAndKeys, 0, {}, {}, 0}); }

double Input::QueuedEvent::Time() const { return RealTime() + *FramePacer::secondsBehind - secondsBeforeFrame; }

void Input::BeginFrame() {
  tapResolver_->RecordLastDrawnFrame();
  std::erase_if(fingersThisFrame_, [](Finger& finger) { return finger.ended; });
  for (Finger& finger : fingersThisFrame_) finger.began = finger.moved = false;
  newlyPressedKeys_.clear();
  newlyReleasedKeys_.clear();
  for (size_t i = 0; i < queuedEvents_.size(); ++i) {
    QueuedEvent event = queuedEvents_[i];
    event.place = screen_.ToDesign(event.place);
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
Finger* Input::FindFinger(int64_t number) {
  auto found = std::ranges::find_if(fingersThisFrame_, [=](Finger& f) { return f.number == number && !f.ended; });
  return found == fingersThisFrame_.end() ? nullptr : &*found;
}

void Input::HandleDown(const QueuedEvent& event) {
  const bool isAnotherDown = std::ranges::any_of(fingersThisFrame_, [](Finger& finger) { return !finger.ended; });
  if (FindFinger(event.number) || (isAnotherDown && !isMultiTouch)) return;
  Finger& finger = fingersThisFrame_.emplace_back();
  finger.number = event.number;
  finger.place = finger.start = event.place;
  finger.began = true;
  finger.downAt = event.Time();
  finger.trail_.push_back({finger.downAt, event.place});
  if (event.number == middleButton || event.number == rightButton) return;

  finger.tapTarget_ = tapResolver_->BeginTouch(event.place, finger.downAt);
  Object* tapTarget = finger.tapTarget_.object.Get();
  // Without a target, the finger presses nothing, but it can drag the object that is there now.
  Object* touched = tapTarget ? tapTarget : FindTouchable(event.place);
  finger.isTapAccepted = tapTarget ? IsPauseAfterMissedTapOver(finger.downAt) : !touched;
  finger.dragCandidate_ = touched;

  TouchArea* areaToPress = nullptr;
  bool isPressDelayed = false;
  VisitAreasUpwardsUntil(touched, [&](TouchArea& area) {
    const bool isOnTouchedObject = &area.object == touched;
    if (isOnTouchedObject) finger.maxPressMovement_ = std::max(finger.maxPressMovement_, area.MaxPressMovement());
    if (IsDragged(area)) {  // by another finger, so this one has no effect
      finger.dragCandidate_ = nullptr;
      areaToPress = nullptr;
      return true;
    }
    if (area.StartsDragOnTouch()) {
      BeginDrag(finger, area);
      areaToPress = nullptr;
      return true;
    }
    if (isOnTouchedObject && !areaToPress && area.CanBePressed() && !IsPressed(area)) areaToPress = &area;
    if (area.DelaysPress()) isPressDelayed = true;
    return false;
  });
  finger.pressedArea_ = finger.isTapAccepted ? areaToPress : nullptr;
  finger.pressDueAt_ = finger.downAt + (isPressDelayed ? listPressDelaySeconds : 0);
}

void Input::HandleMove(const QueuedEvent& event) {
  Finger* finger = FindFinger(event.number);
  if (!finger || finger->place == event.place) return;
  finger->place = event.place;
  finger->moved = true;
  auto& trail = finger->trail_;
  trail.push_back({event.Time(), event.place});
  while (trail.size() > 2 && trail.back().time - trail.front().time > speedWindowSeconds) trail.erase(trail.begin());
}

void Input::HandleUp(const QueuedEvent& event) {
  HandleMove(event);
  Finger* finger = FindFinger(event.number);
  if (!finger) return;
  UpdateFinger(*finger, event.Time());
  const bool isTap = !finger->draggedArea_;
  bool isClick = false;
  if (const TouchArea* pressed = finger->pressedArea_.Get(); pressed && pressed->IsUsable()) {
    const bool hasStayed = (finger->place - finger->start).Length() <= finger->maxPressMovement_;
    const Vec2 tapPlace = hasStayed ? finger->start : finger->place;
    // By now the area may be covered, or do something else that the player has not seen yet.
    isClick = tapResolver_->IsStillHit(finger->tapTarget_, tapPlace) ||
              tapResolver_->FindIntendedTarget(tapPlace, event.Time()).object == pressed->object;
  }
  finger->ended = true;
  const auto endTouch = [&] {
    EndDrag(*finger, true);
    EndPress(*finger, isClick);
  };
  const bool hasPaused = finger->downAt >= missedTapAt_ + tapPauseSeconds;
  if (isClick && hasPaused) missedTapAt_ = longAgo;  // the player has seen that the missed tap did nothing
  const bool hitsNothing = !FindTouchable(finger->place);
  if (isClick || !isTap || hitsNothing) {  // a tap that hits nothing can close a popup, for example
    tapResolver_->ApplyTap(finger->place, finger->downAt, endTouch);
  } else {
    endTouch();
  }
  if (isTap && !isClick) missedTapAt_ = event.Time();
}

void Input::HandleCancelTouchesAndKeys(const QueuedEvent&) {
  for (Finger& finger : fingersThisFrame_) {
    EndDrag(finger, false);
    EndPress(finger, false);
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

// Runs once a frame, and before the finger is lifted.
void Input::UpdateFinger(Finger& finger, double now) {
  const auto &first = finger.trail_.front(), &last = finger.trail_.back();
  const bool isResting = now - last.time > fingerRestSeconds || last.time <= first.time;
  finger.speed = isResting ? Vec2{} : (last.place - first.place) * static_cast<float>(1 / (last.time - first.time));

  if (finger.pressedArea_ && !finger.pressedArea_->IsUsable()) EndPress(finger, false);
  if (finger.draggedArea_ && !finger.draggedArea_->IsUsable()) EndDrag(finger, false);
  const Vec2 movement = finger.place - finger.start;
  if (!finger.draggedArea_ && finger.moved && movement.Length() > TouchArea::defaultTouchSlop) {
    TouchArea* areaToDrag = nullptr;
    float largestDistance = TouchArea::defaultTouchSlop;
    VisitAreasUpwardsUntil(finger.dragCandidate_.Get(), [&](TouchArea& area) {
      const float distance = area.DraggableDistance(movement);
      if (distance > largestDistance && !IsDragged(area)) {
        largestDistance = distance;
        areaToDrag = &area;
      }
      return false;
    });
    if (areaToDrag) {
      BeginDrag(finger, *areaToDrag);
    } else if (finger.pressedArea_ && movement.Length() > finger.maxPressMovement_ &&
               !tapResolver_->IsStillHit(finger.tapTarget_, finger.place)) {
      EndPress(finger, false);
    }
  }
  if (TouchArea* area = finger.draggedArea_.Get()) TryOrLog(*area, "drag", [&] { area->OnDragFrame(finger); });
  if (now + 1e-6 >= finger.pressDueAt_) SendPress(finger);
}

void Input::BeginDrag(Finger& finger, TouchArea& area) {
  EndPress(finger, false);
  finger.draggedArea_ = area;
  TryOrLog(area, "drag", [&] { area.OnDragBegan(finger); });
}

void Input::SendPress(Finger& finger) {
  TouchArea* area = finger.pressedArea_.Get();
  if (!area || finger.isPressSent_) return;
  finger.isPressSent_ = true;
  TryOrLog(*area, "press", [&] { area->OnPress(finger); });
}

void Input::EndPress(Finger& finger, bool click) {
  if (click) SendPress(finger);
  TouchArea* area = finger.pressedArea_.Get();
  finger.pressedArea_ = nullptr;
  if (area && finger.isPressSent_) TryOrLog(*area, "release", [&] { area->OnRelease(finger, click); });
}

void Input::EndDrag(Finger& finger, bool lifted) {
  TouchArea* area = finger.draggedArea_.Get();
  finger.draggedArea_ = nullptr;
  if (!area) return;
  finger.dragCandidate_ = nullptr;  // this finger can drag nothing else
  TryOrLog(*area, "drag", [&] { area->OnDragEnded(finger, lifted); });
}

void Input::CancelTouch(const TouchArea& area) {
  for (Finger& finger : fingersThisFrame_) {
    if (finger.pressedArea_ == &area) EndPress(finger, false);
    if (finger.draggedArea_ == &area) EndDrag(finger, false);
  }
}

// ---- which taps count ---------------------------------------------------------------------------
void Input::RejectStaleTaps(const Object& changed) {
  // If a key was pressed, the player has caused the change and expects it.
  if (newlyPressedKeys_.empty() && newlyReleasedKeys_.empty()) tapResolver_->RejectStaleTaps(changed);
}

void Input::AcceptTapsOnNewTargets() {
  if (std::ranges::any_of(fingersThisFrame_, &Finger::began)) {
    tapResolver_->AcceptTapsOnNewTargets();  // the finger that has just come down causes the change
  } else {
    tapResolver_->AcceptTapsIfReplyWasQuick();
  }
}

void Input::AcceptTapsAtNewPositions(double moreSeconds) { tapResolver_->AcceptTapsAtNewPositions(moreSeconds); }
void Input::RequirePauseAfterMissedTap() { tapsRestoredAt_ = RealTime(); }
Object* Input::FindTouchable(Vec2 place, const Object* ignored) { return tapResolver_->FindTouchable(place, ignored); }

bool Input::IsPauseAfterMissedTapOver(double time) const {
  // If the tap was missed less than 1 s before taps had an effect again, the player could see only since then that it
  // did nothing. The pause counts from that moment.
  const bool wasMissedShortlyBefore = tapsRestoredAt_ - missedTapAt_ < 1;
  const double pauseBeganAt = wasMissedShortlyBefore ? std::max(missedTapAt_, tapsRestoredAt_) : missedTapAt_;
  return time >= std::min(pauseBeganAt + tapPauseSeconds, tapsRestoredAt_ + maxIgnoredTapSeconds);
}

bool Input::WouldAcceptTapAt(Vec2 place) {
  const Object* touchable = FindTouchable(place);
  if (!touchable) return true;
  return IsPauseAfterMissedTapOver(RealTime()) &&
         tapResolver_->FindIntendedTarget(place, RealTime()).object == touchable;
}

// ---- the mouse, with no button pressed ----------------------------------------------------------
void Input::HandleHover(const QueuedEvent& event) {
  TouchArea* area = nullptr;
  VisitAreasUpwardsUntil(FindTouchable(event.place), [&](TouchArea& candidate) {
    if (candidate.CanBePressed()) area = &candidate;
    return area != nullptr;
  });
  if (hovered_ == area) return;
  TouchArea* previous = hovered_.Get();
  hovered_ = area;
  if (previous) TryOrLog(*previous, "hover", [&] { previous->OnHover(false); });
  if (area) TryOrLog(*area, "hover", [&] { area->OnHover(true); });
}

// ---- the wheel and keys -------------------------------------------------------------------------
void Input::HandleWheel(const QueuedEvent& event) {
  Object* touchable = FindTouchable(event.place);
  const auto scroll = [&](Vec2 steps) {  // returns whether an area has used the steps
    bool isUsed = false;
    VisitAreasUpwardsUntil(touchable, [&](TouchArea& area) {
      TryOrLog(area, "wheel", [&] { isUsed = area.OnWheel(steps); });
      return isUsed;
    });
    return isUsed;
  };
  // Most mice have only one wheel. It also scrolls sideways, where nothing can scroll up and down.
  if (!scroll(event.wheelSteps)) scroll({-event.wheelSteps.y, 0});
}

void Input::HandleKeyDown(const QueuedEvent& event) {
  int key = static_cast<int>(event.number);
  if (IsHeld(key)) return;
  heldKeys_.push_back(key);
  newlyPressedKeys_.push_back(key);
}
void Input::HandleKeyUp(const QueuedEvent& event) {
  int key = static_cast<int>(event.number);
  if (std::erase(heldKeys_, key)) newlyReleasedKeys_.push_back(key);
}

bool Input::IsHeld(int key) const { return std::ranges::find(heldKeys_, key) != heldKeys_.end(); }
bool Input::WentDown(int key) const { return std::ranges::find(newlyPressedKeys_, key) != newlyPressedKeys_.end(); }
bool Input::WentUp(int key) const { return std::ranges::find(newlyReleasedKeys_, key) != newlyReleasedKeys_.end(); }

bool Keys::IsBackHeld() { return Input::current->IsHeld(SDLK_ESCAPE) || Input::current->IsHeld(SDLK_AC_BACK); }
bool Keys::WasBackReleased() { return Input::current->WentUp(SDLK_ESCAPE) || Input::current->WentUp(SDLK_AC_BACK); }
bool Keys::WasReturnPressed() {
  return Input::current->WentDown(SDLK_RETURN) || Input::current->WentDown(SDLK_KP_ENTER);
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
