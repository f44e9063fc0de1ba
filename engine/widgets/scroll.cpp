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
constexpr float friction = 2;         // a flung list keeps 0.998 of its speed each millisecond
constexpr float fastest = 8000;       // rows still pass one by one
constexpr float slowest = 20;         // what is slower stands still
constexpr float seen = 60;            // a list that is slower looks at rest, and a tap is meant for what lies below
constexpr float stretch = 0.55f;      // of the finger's way beyond an end, less and less
constexpr float endRate = 16;         // of the spring at the ends
constexpr float hardestKnock = 1200;  // with which a flung list meets its end: it passes it by 4 % of the screen
constexpr float wheelStep = 90, wheelStrength = 16;

// How far a list is seen beyond its end when a finger has pulled it by `pull`, and back.
float Stretched(float pull, float room) { return pull * stretch * room / (room + stretch * std::abs(pull)); }
float Pulled(float seen, float room) { return seen * room / (stretch * std::max(room - std::abs(seen), room * 0.01f)); }

}  // namespace

// ---- where it stands ----------------------------------------------------------------------------
Panel& Scroll::Frame() const { return *Ref<Panel>(object.Get<Panel>()); }

float Scroll::Room() const { return axis == Axis::Vertical ? Frame().size.y : Frame().size.x; }

float Scroll::End() {
  extent_ = content->Extent();
  end_ = std::max(0.f, (axis == Axis::Vertical ? extent_.y : extent_.x) - Room());
  return end_;
}

void Scroll::Place() {
  const Panel& panel = Frame();
  float pixels = Screen::current->painter.pixels;
  float shown = std::round(position_ * pixels) / pixels;  // letters stay sharp
  Vec3& place = content->object.position;
  if (axis == Axis::Vertical) {
    place.y = panel.size.y * (1 - panel.pivot.y) - extent_.y * (1 - content->pivot.y) + shown;
  } else {
    place.x = extent_.x * content->pivot.x - panel.size.x * panel.pivot.x - shown;
  }
}

void Scroll::Settle() {  // the content may have grown
  End();
  Place();
}

void Scroll::MoveTo(float position) {
  if (position == position_) return;
  position_ = position;
  Place();
  moved();
}

void Scroll::SetPosition(float position) {
  LetGo();
  spring_.reset();
  momentum = 0;
  MoveTo(std::clamp(position, 0.f, End()));
}

void Scroll::Shift(float way) {
  End();
  grip_ += way;
  if (spring_) spring_->goal += way;
  MoveTo(position_ + way);
}

void Scroll::SpringTo(float position, float strength, std::function<void()> arrived) {
  LetGo();
  float goal = std::clamp(position, 0.f, End());
  float rate = 1.4f * strength;  // it begins gently, and is still as quick as a plain approach of this strength
  float most = rate * std::abs(goal - position_);
  momentum = std::clamp(momentum, -most, most);  // or it would shoot past its goal
  spring_ = Spring{goal, rate, std::move(arrived)};
}

float Scroll::Destination() {
  return spring_ ? spring_->goal : std::clamp(position_ + momentum / friction, 0.f, End());
}

float Scroll::CenterOf(const Object& child) {
  Vec2 extent = content->Extent(), pivot = content->pivot;
  float down = extent.y * (1 - pivot.y) - child.position.y, right = extent.x * pivot.x + child.position.x;
  return (axis == Axis::Vertical ? down : right) - Room() / 2;
}

// ---- the finger ---------------------------------------------------------------------------------
float Scroll::Pull(Vec2 way) { return end_ > 0 ? std::abs(Along(way)) : 0; }

bool Scroll::Catches() {
  if (std::abs(momentum) >= seen) return true;
  if (!spring_) momentum = 0;
  return false;
}

void Scroll::OnDragBegan(const Finger& finger) {
  held_ = true;
  spring_.reset();
  momentum = 0;
  // What the finger needed to show that it drags is not the list's way, or the list would begin with a jump.
  float way = Along(finger.place - finger.start), lost = std::clamp(way, -tremble, tremble);
  float over = Over();
  grip_ = position_ - over + Pulled(over, Room()) - Along(ToOwn(finger.start)) - lost;
}

void Scroll::OnDrag(const Finger& finger) {
  float wanted = grip_ + Along(ToOwn(finger.place)), inside = std::clamp(wanted, 0.f, end_);
  momentum = std::clamp(Along(finger.speed), -fastest, fastest);
  MoveTo(inside + Stretched(wanted - inside, Room()));
}

void Scroll::OnDragEnded(const Finger&, bool lifted) {
  held_ = false;
  if (!lifted || std::abs(momentum) < seen || momentum * Over() > 0) momentum = 0;
  dragEnded();
}

bool Scroll::OnWheel(Vec2 steps) {
  float way = axis == Axis::Horizontal ? steps.x : -steps.y;
  float from = spring_ ? spring_->goal : position_, to = std::clamp(from + way * wheelStep, 0.f, End());
  if (held_ || to == from) return false;
  SpringTo(to, wheelStrength);
  return true;
}

// ---- on its own ---------------------------------------------------------------------------------
void Scroll::OnActive() {
  if (!content || !object.Get<Panel>()) {
    throw std::logic_error("a Scroll stands beside a Panel and moves a widget called \"content\" below it");
  }
  AtFrameEnd(*this, &Scroll::Settle);
}

void Scroll::OnFrame() {
  if (!held_ && spring_) {
    FollowTaps();
    Approach(position_, spring_->goal, spring_->rate, FrameTime());
    if (spring_ && position_ == spring_->goal && momentum == 0) {
      auto arrived = std::exchange(spring_, {})->arrived;
      if (arrived) arrived();
    }
  } else if (!held_) {
    Glide(FrameTime());
  }
  bool moves = held_ || spring_ || momentum != 0 || Over() != 0;
  if (std::exchange(moving_, moves) && !moves) rested();
}

void Scroll::OnInactive() {
  if (spring_) position_ = spring_->goal;
  spring_.reset();
  momentum = 0;
}

void Scroll::Glide(float time) {
  float from = position_, over = Over();
  bool returns = momentum * over < 0 && std::abs(momentum) > endRate * std::abs(over);
  if (over == 0 || returns) {
    float left = std::exp(-friction * time), way = momentum * (1 - left) / friction;
    float end = momentum > 0 ? end_ : 0;
    if (returns || std::abs(way) <= std::abs(end - from)) {
      momentum *= left;
      if (std::abs(momentum) < slowest) momentum = 0;
      return MoveTo(from + way);
    }
    float until = -std::log(1 - friction * (end - from) / momentum) / friction;  // it meets the end in this frame
    momentum = std::clamp(momentum * std::exp(-friction * until), -hardestKnock, hardestKnock);
    time -= until;
    from = end;
  }
  Approach(from, std::clamp(from, 0.f, end_), endRate, time);
}

// A spring that is damped just enough not to swing; exact for any frame rate.
void Scroll::Approach(float from, float goal, float rate, float time) {
  float away = from - goal, push = momentum + rate * away, left = std::exp(-rate * time);
  momentum = (momentum - rate * push * time) * left;
  away = (away + push * time) * left;
  if (std::abs(away) < 0.5f && std::abs(momentum) < slowest) away = momentum = 0;
  MoveTo(goal + away);
}

// ---- centring -----------------------------------------------------------------------------------
void CenterOnChild::OnActive() { Listen(Above().dragEnded, &CenterOnChild::Recenter); }

Scroll& CenterOnChild::Above() const { return *Ref<Scroll>(object.GetAbove<Scroll>()); }

void CenterOnChild::Recenter() {
  Scroll& scroll = Above();
  float goal = scroll.Destination(), least = 0;
  Object* nearest = nullptr;
  for (auto& child : object.Children()) {
    float away = std::abs(scroll.CenterOf(*child) - goal);
    if (!child->IsActiveSelf() || (nearest && away >= least)) continue;
    nearest = child.get();
    least = away;
  }
  if (nearest) CenterOn(*nearest);
}

void CenterOnChild::CenterOn(Object& child) {
  centered = child;
  Scroll& scroll = Above();
  scroll.SpringTo(scroll.CenterOf(child), strength, WhileAlive([this] { onCenter(); }));
}

}  // namespace engine
