#include "engine/stage/component.h"

#include "engine/content/fields.h"
#include "engine/stage/stage.h"

namespace engine {

namespace {
Object& Owner(Object* building) {
  if (!building) throw std::logic_error("a component is made by Object::Add only");
  return *building;
}
}  // namespace

Component::Component() : object(Owner(Object::building_)) {}

const ClassInfo& Component::Info() const {
  static const ClassInfo none{"Component"};
  return none;
}

std::string Component::Who() const { return object.name + "/" + std::string(Info().name); }

void Component::SetEnabled(bool on) {
  enabled_ = on;
  Refresh();
}

void Component::Wake() {
  created_ = true;
  Guard(*this, "OnCreated", [&] { OnCreated(); });
  Refresh();
}

void Component::Refresh() {
  bool now = created_ && enabled_ && !ending_ && object.active_;
  if (now != active_) {
    active_ = now;
    if (now) {
      if (!listed_ && (needsFrames_ || !started_)) {
        listed_ = true;
        Stage::current->frames_.push_back(this);
      }
      auto& panels = Stage::current->debugPanels;
      if (hasDebugGui_ && std::ranges::find(panels, this) == panels.end()) panels.push_back(this);
      Guard(*this, "OnActive", [&] { OnActive(); });
    } else {
      Guard(*this, "OnInactive", [&] { OnInactive(); });
    }
  }
  if (!active_) EndSubscriptions();  // also what OnActive added after it had switched itself off
  if (!object.active_ || ending_) Stage::current->StopRoutinesOf(this);
}

bool Component::End() {
  if (std::exchange(ending_, true)) return false;
  Refresh();
  if (created_) Guard(*this, "OnDestroyed", [&] { OnDestroyed(); });
  Die();
  return true;
}

void Component::EndSubscriptions() {
  auto ending = std::move(subscriptions_);
  subscriptions_.clear();
  for (auto& subscription : ending) subscription.end();
}

void Component::Remove() {
  if (!End()) return;
  Stage::current->StopBrokenRoutines();
  auto& all = object.components_;
  auto self = std::ranges::find(all, this, &std::unique_ptr<Component>::get);
  Stage::current->buriedComponents_.push_back(std::move(*self));
  all.erase(self);
}

Motion Component::MoveTo(Vec3 place, Seconds time) {
  return Slide(object, {&object.position.x, 3}, std::initializer_list<float>{place.x, place.y, place.z}, time);
}
Motion Component::TurnTo(Vec3 degrees, Seconds time) {
  return Slide(object, {&object.turn.x, 3}, std::initializer_list<float>{degrees.x, degrees.y, degrees.z}, time);
}
Motion Component::ScaleTo(Vec3 scale, Seconds time) {
  return Slide(object, {&object.scale.x, 3}, std::initializer_list<float>{scale.x, scale.y, scale.z}, time);
}
Motion Component::MoveToWorld(Vec2 place, Seconds time) {
  auto step = [&object = object, place, from = std::optional<Vec2>()](float part) mutable {
    if (!from) from = object.WorldPosition();
    object.SetWorldPosition(*from + (place - *from) * part);
  };
  return Slide(object, &object.position, step, time);
}

Motion Component::Jump(Vec3 place, float height, Seconds time) {
  auto way = [place, height](Vec3 from, float part) {
    if (part == 1) return place;
    return from + (place - from) * part + Vec3(0, height * 4 * part * (1 - part));
  };
  return SlideAlong(object, object.position, way, time).With(Linear);
}

Motion Component::Punch(Vec2 by, Seconds time) {
  auto beat = [](float t) { return t < 1 / 3.f ? OutQuad(3 * t) : InOutQuad((1 - t) * 1.5f); };
  return SlideAlong(
             object, object.scale, [by](Vec3 from, float part) { return from + Vec3(by * part); }, time)
      .With(beat);
}

namespace {
constexpr float swings = 12;  // a second
float Fading(float t) { return 1 - t; }
float Swing(float left, Seconds time) {  // -left to left
  return left * std::sin(static_cast<float>(time.count()) * (1 - left) * swings * 360 * Radians);
}
}  // namespace

Motion Component::Shake(float distance, Seconds time) {
  auto way = [distance, time](Vec3 from, float left) {
    return from + Vec3(Swing(left, time), Swing(left, time * 0.7)) * distance;
  };
  return SlideAlong(object, object.position, way, time).With(Fading);
}

Motion Component::ShakeTurn(float degrees, Seconds time) {
  auto way = [degrees, time](Vec3 from, float left) { return from + Vec3(0, 0, Swing(left, time) * degrees); };
  return SlideAlong(object, object.turn, way, time).With(Fading);
}

Running Component::Start(Routine routine) {
  Stage& stage = *Stage::current;
  Running running;
  running.id = ++stage.lastJob_;
  if (!object.active_) {
    Print(LogType::Warning, Who() + ": a routine was started while it is inactive, and does not run");
    return running;
  }
  stage.jobs_.push_back({running.id, this, std::move(routine), stage.frame_});
  stage.StepRoutine(stage.jobs_.size() - 1);
  return running;
}

void Component::StopRoutines() { Stage::current->StopRoutinesOf(this); }

void Component::AddCall(HandlerKey key, Seconds time, Seconds period, std::function<void()> call) {
  Stage& stage = *Stage::current;
  stage.calls_.push_back({key, this, Now() + time.count(), period.count(), std::move(call), stage.frame_});
}

void Component::CancelCalls(const HandlerKey& key) {
  for (auto& call : Stage::current->calls_) {
    if (call.key == key) call.owner = nullptr;
  }
}

}  // namespace engine
