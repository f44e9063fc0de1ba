#include "engine/screen/input.h"

#include <SDL_keycode.h>

#include "engine/run/pace.h"
#include "engine/screen/sight.h"

namespace engine {

namespace {

constexpr double speedWindow = 0.08;   // seconds of a finger's way that make its speed
constexpr double restAfter = 0.05;     // seconds without moving
constexpr double listPatience = 0.08;  // seconds in which a finger shows that it means the list
constexpr double pause = 0.6;          // seconds between two taps, in which he sees what the first one has done
constexpr double mostLost = 2;         // seconds, for whoever never pauses

// The usable areas on an object and above it, until f says true.
template <class F> void EachAreaFrom(Object* object, F&& f) {
  for (; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      TouchArea* area = component->touchArea;
      if (area && area->IsUsable() && f(*area)) return;
    }
  }
}

}  // namespace

Input::Input(Stage& stage, Screen& screen) : screen_(screen), sight_(std::make_unique<Sight>(screen)) {
  current = this;
  frames_ = stage.frameBegan.Add([this] { BeginFrame(); });
}
Input::~Input() {
  frames_.end();
  current = nullptr;
}

void Input::Down(int64_t finger, Vec2 place, Seconds ago) {
  events_.push_back({&Input::HandleDown, finger, place, {}, ago.count()});
}
void Input::Move(int64_t finger, Vec2 place, Seconds ago) {
  events_.push_back({&Input::HandleMove, finger, place, {}, ago.count()});
}
void Input::Up(int64_t finger, Vec2 place, Seconds ago) {
  events_.push_back({&Input::HandleUp, finger, place, {}, ago.count()});
}
void Input::Hover(Vec2 place) {
  if (!events_.empty() && events_.back().handle == &Input::HandleHover)
    events_.pop_back();  // only the last place counts
  events_.push_back({&Input::HandleHover, 0, place, {}, 0});
}
void Input::Wheel(Vec2 place, Vec2 steps) { events_.push_back({&Input::HandleWheel, 0, place, steps, 0}); }
void Input::KeyDown(int key) { events_.push_back({&Input::HandleKeyDown, key, {}, {}, 0}); }
void Input::KeyUp(int key) { events_.push_back({&Input::HandleKeyUp, key, {}, {}, 0}); }
void Input::Cancel() { events_.push_back({&Input::HandleCancel, 0, {}, {}, 0}); }

double Input::Happening::Time() const { return RealTime() + *Pace::behind - ago; }

void Input::BeginFrame() {
  sight_->Look();
  std::erase_if(fingers_, [](Finger& finger) { return finger.ended; });
  for (Finger& finger : fingers_) finger.began = finger.moved = false;
  keysDown_.clear();
  keysUp_.clear();
  for (size_t i = 0; i < events_.size(); ++i) {
    Happening event = events_[i];
    event.place = screen_.ToDesign(event.place);
    Guard("input", "event", [&] { (this->*event.handle)(event); });
  }
  events_.clear();
  if (!keysDown_.empty() || !keysUp_.empty()) sight_->Expect();
  for (Finger& finger : fingers_) {
    if (!finger.ended) Guard("input", "finger", [&] { Follow(finger, RealTime()); });
    if (finger.dragged_) sight_->Follow();
  }
}

// ---- fingers ------------------------------------------------------------------------------------
Finger* Input::Held(int64_t number) {
  auto found = std::ranges::find_if(fingers_, [=](Finger& f) { return f.number == number && !f.ended; });
  return found == fingers_.end() ? nullptr : &*found;
}

void Input::HandleDown(const Happening& event) {
  bool another = std::ranges::any_of(fingers_, [](Finger& finger) { return !finger.ended; });
  if (Held(event.number) || (another && !manyFingers)) return;
  Finger& finger = fingers_.emplace_back();
  finger.number = event.number;
  finger.place = finger.start = event.place;
  finger.began = true;
  finger.came = event.Time();
  finger.trail_.push_back({finger.came, event.place});
  if (event.number == middleButton || event.number == rightButton) return;

  finger.aim_ = sight_->Touch(event.place, finger.came);
  Object* hit = finger.aim_.object.Get();
  finger.isMeant = hit && HasPaused(finger.came);
  if (!hit) hit = Find(event.place);  // it may be dragged
  finger.isMeant |= !hit;
  finger.hit_ = hit;
  TouchArea* pressed = nullptr;
  bool isInList = false;
  EachAreaFrom(hit, [&](TouchArea& area) {
    if (&area.object == hit) finger.slip_ = std::max(finger.slip_, area.Slip());
    if (IsDragged(area)) {  // one finger is enough for it
      finger.hit_ = nullptr;
    } else if (area.Catches()) {
      Take(finger, area);
    } else {
      if (!pressed && &area.object == hit && area.CanBePressed() && !IsPressed(area)) pressed = &area;
      isInList |= area.IsList();
      return false;
    }
    pressed = nullptr;
    return true;
  });
  finger.pressed_ = finger.isMeant ? pressed : nullptr;
  finger.due_ = finger.trail_.front().time + (isInList ? listPatience : 0);
}

void Input::HandleMove(const Happening& event) {
  Finger* finger = Held(event.number);
  if (!finger || finger->place == event.place) return;
  finger->place = event.place;
  finger->moved = true;
  auto& trail = finger->trail_;
  trail.push_back({event.Time(), event.place});
  while (trail.size() > 2 && trail.back().time - trail.front().time > speedWindow) trail.erase(trail.begin());
}

void Input::HandleUp(const Happening& event) {
  HandleMove(event);
  Finger* finger = Held(event.number);
  if (!finger) return;
  Follow(*finger, event.Time());
  const bool isTap = !finger->dragged_;
  bool click = false;
  if (TouchArea* pressed = finger->pressed_.Get(); pressed && pressed->IsUsable()) {
    bool steady = (finger->place - finger->start).Length() <= finger->slip_;
    const Vec2 tap = steady ? finger->start : finger->place;
    // It may have been covered by now, or do something else that he has yet to see.
    click = sight_->Reaches(finger->aim_, tap) || sight_->Meant(tap, event.Time()).object == pressed->object;
  }
  finger->ended = true;
  const auto leave = [&] {
    EndDrag(*finger, true);
    Release(*finger, click);
  };
  if (click && finger->came >= lostAt_ + pause) lostAt_ = -10;  // the player has seen what became of the lost one
  const bool isFree = !Find(finger->place);  // what follows may be the doing of a tap on nothing, too
  click || !isTap || isFree ? sight_->Tap(finger->place, finger->came, leave) : leave();
  if (isTap && !click) lostAt_ = event.Time();
}

void Input::HandleCancel(const Happening&) {
  for (Finger& finger : fingers_) {
    EndDrag(finger, false);
    Release(finger, false);
    finger.ended = true;
  }
  keys_.clear();
}

bool Input::IsPressed(const TouchArea& area) const {
  return std::ranges::any_of(fingers_, [&](const Finger& finger) { return finger.pressed_ == &area; });
}
bool Input::IsDragged(const TouchArea& area) const {
  return std::ranges::any_of(fingers_, [&](const Finger& finger) { return finger.dragged_ == &area; });
}

// Once a frame, and before it leaves: tells whoever has the finger, or finds who wants it.
void Input::Follow(Finger& finger, double now) {
  auto &first = finger.trail_.front(), &last = finger.trail_.back();
  bool rests = now - last.time > restAfter || last.time <= first.time;
  finger.speed = rests ? Vec2{} : (last.place - first.place) * static_cast<float>(1 / (last.time - first.time));

  if (finger.pressed_ && !finger.pressed_->IsUsable()) Release(finger, false);
  if (finger.dragged_ && !finger.dragged_->IsUsable()) EndDrag(finger, false);
  Vec2 way = finger.place - finger.start;
  if (!finger.dragged_ && finger.moved && way.Length() > TouchArea::tremble) {
    TouchArea* strongest = nullptr;
    float most = TouchArea::tremble;
    EachAreaFrom(finger.hit_.Get(), [&](TouchArea& area) {
      if (float pull = area.Pull(way); pull > most && !IsDragged(area)) {
        most = pull;
        strongest = &area;
      }
      return false;
    });
    if (strongest) {
      Take(finger, *strongest);
    } else if (finger.pressed_ && way.Length() > finger.slip_ && !sight_->Reaches(finger.aim_, finger.place)) {
      Release(finger, false);
    }
  }
  if (TouchArea* area = finger.dragged_.Get()) Guard(*area, "drag", [&] { area->OnDrag(finger); });
  if (now + 1e-6 >= finger.due_) Press(finger);
}

void Input::Take(Finger& finger, TouchArea& area) {
  Release(finger, false);
  finger.dragged_ = area;
  Guard(area, "drag", [&] { area.OnDragBegan(finger); });
}

void Input::Press(Finger& finger) {
  TouchArea* area = finger.pressed_.Get();
  if (!area || std::exchange(finger.isHeard_, true)) return;
  Guard(*area, "press", [&] { area->OnPress(finger); });
}

void Input::Release(Finger& finger, bool click) {
  if (click) Press(finger);
  TouchArea* area = std::exchange(finger.pressed_, nullptr).Get();
  if (area && finger.isHeard_) Guard(*area, "release", [&] { area->OnRelease(finger, click); });
}

void Input::EndDrag(Finger& finger, bool lifted) {
  TouchArea* area = std::exchange(finger.dragged_, nullptr).Get();
  if (!area) return;
  finger.hit_ = nullptr;  // nobody else gets it
  Guard(*area, "drag", [&] { area->OnDragEnded(finger, lifted); });
}

void Input::LetGo(const TouchArea& area) {
  for (Finger& finger : fingers_) {
    if (finger.pressed_ == &area) Release(finger, false);
    if (finger.dragged_ == &area) EndDrag(finger, false);
  }
}

// ---- taps that he does not mean -----------------------------------------------------------------
void Input::KeepTaps(const Object& where) {
  if (keysDown_.empty() && keysUp_.empty()) sight_->Change(where);  // else he has done it himself, by one of them
}
void Input::Answered() {  // by a finger that has just come down, or by somebody else
  std::ranges::any_of(fingers_, &Finger::began) ? sight_->Expect() : sight_->Answer();
}
void Input::Follow(double seconds) { sight_->Follow(seconds); }
void Input::Resume() { resumedAt_ = RealTime(); }
Object* Input::Find(Vec2 place, const Object* without) { return sight_->Find(place, without); }

bool Input::HasPaused(double when) const {
  const bool wasAway = resumedAt_ - lostAt_ < 1;  // the player sees what became of that tap since the table is back
  return when >= std::min((wasAway ? std::max(lostAt_, resumedAt_) : lostAt_) + pause, resumedAt_ + mostLost);
}

bool Input::IsMeant(Vec2 tap) {
  const Object* hit = Find(tap);
  return !hit || (HasPaused(RealTime()) && sight_->Meant(tap, RealTime()).object == hit);
}

// ---- a mouse that passes by ---------------------------------------------------------------------
void Input::HandleHover(const Happening& event) {
  TouchArea* over = nullptr;
  EachAreaFrom(Find(event.place), [&](TouchArea& area) { return area.CanBePressed() && (over = &area); });
  if (hovered_ == over) return;
  TouchArea* left = std::exchange(hovered_, over).Get();
  if (left) Guard(*left, "hover", [&] { left->OnHover(false); });
  if (over) Guard(*over, "hover", [&] { over->OnHover(true); });
}

// ---- the wheel and keys -------------------------------------------------------------------------
void Input::HandleWheel(const Happening& event) {
  Object* below = Find(event.place);
  bool taken = false;
  auto offer = [&](Vec2 steps) {
    EachAreaFrom(below, [&](TouchArea& area) {
      Guard(area, "wheel", [&] { taken = area.OnWheel(steps); });
      return taken;
    });
  };
  offer(event.steps);
  if (!taken) offer({-event.steps.y, 0});  // most mice have one wheel
}

void Input::HandleKeyDown(const Happening& event) {
  int key = static_cast<int>(event.number);
  if (IsHeld(key)) return;
  keys_.push_back(key);
  keysDown_.push_back(key);
}
void Input::HandleKeyUp(const Happening& event) {
  int key = static_cast<int>(event.number);
  if (std::erase(keys_, key)) keysUp_.push_back(key);
}

bool Input::IsHeld(int key) const { return std::ranges::find(keys_, key) != keys_.end(); }
bool Input::WentDown(int key) const { return std::ranges::find(keysDown_, key) != keysDown_.end(); }
bool Input::WentUp(int key) const { return std::ranges::find(keysUp_, key) != keysUp_.end(); }

bool Keys::Back() { return Input::current->IsHeld(SDLK_ESCAPE) || Input::current->IsHeld(SDLK_AC_BACK); }
bool Keys::BackReleased() { return Input::current->WentUp(SDLK_ESCAPE) || Input::current->WentUp(SDLK_AC_BACK); }
bool Keys::Return() { return Input::current->WentDown(SDLK_RETURN) || Input::current->WentDown(SDLK_KP_ENTER); }
std::string Keys::Numbers() {
  std::string typed;
  for (const int key : Input::current->KeysDown()) {
    if (key == SDLK_BACKSPACE) typed += '\b';
    if (key == SDLK_KP_0) typed += '0';
    if (key >= SDLK_0 && key <= SDLK_9) typed += static_cast<char>('0' + key - SDLK_0);
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9) typed += static_cast<char>('1' + key - SDLK_KP_1);
  }
  return typed;
}

}  // namespace engine
