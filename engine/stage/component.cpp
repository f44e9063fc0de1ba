#include "engine/stage/component.h"

#include "engine/content/fields.h"
#include "engine/stage/stage.h"

namespace engine {

namespace {
Object& OwnerOrThrow(Object* owner) {
  if (!owner) throw std::logic_error("only Object::Add can create a component");
  return *owner;
}
}  // namespace

Component::Component() : object(OwnerOrThrow(Object::newComponentOwner_)) {}

const ClassInfo& Component::Info() const {
  static const ClassInfo none{"Component"};
  return none;
}

std::string Component::DebugName() const { return object.name + "/" + std::string(Info().name); }

void Component::SetEnabled(bool on) {
  enabled_ = on;
  UpdateActive();
}

void Component::BeginLifeCycle() {
  created_ = true;
  TryOrLog(*this, "OnCreated", [&] { OnCreated(); });
  UpdateActive();
}

void Component::UpdateActive() {
  bool isActive = created_ && enabled_ && !isBeingDestroyed_ && object.active_;
  if (isActive != active_) {
    active_ = isActive;
    if (isActive) {
      if (!isInUpdateList_ && (needsFrames_ || !hadFirstFrame_)) {
        isInUpdateList_ = true;
        Stage::current->componentsToUpdate_.push_back(this);
      }
      auto& panels = Stage::current->componentsWithDebugGui;
      if (hasDebugGui_ && std::ranges::find(panels, this) == panels.end()) panels.push_back(this);
      TryOrLog(*this, "OnActive", [&] { OnActive(); });
    } else {
      TryOrLog(*this, "OnInactive", [&] { OnInactive(); });
    }
  }
  if (!active_) EndSubscriptions();  // also those that OnActive added after it disabled this component
  if (!object.active_ || isBeingDestroyed_) Stage::current->StopRoutinesStartedBy(this);
}

bool Component::EndLifeCycle() {
  if (isBeingDestroyed_) return false;
  isBeingDestroyed_ = true;
  UpdateActive();
  if (created_) TryOrLog(*this, "OnDestroyed", [&] { OnDestroyed(); });
  InvalidateReferences();
  return true;
}

void Component::EndSubscriptions() {
  auto subscriptions = std::move(subscriptions_);
  subscriptions_.clear();
  for (auto& subscription : subscriptions) subscription.end();
}

void Component::DestroyComponentNow() {
  if (!EndLifeCycle()) return;
  Stage::current->StopOrphanedRoutines();
  auto& all = object.components_;
  auto self = std::ranges::find(all, this, &std::unique_ptr<Component>::get);
  Stage::current->destroyedComponents_.push_back(std::move(*self));
  all.erase(self);
}

Tween Component::MoveTo(Vec3 localPosition, Seconds time) {
  return StartTween(object, {&object.position.x, 3},
                    std::initializer_list<float>{localPosition.x, localPosition.y, localPosition.z}, time);
}
Tween Component::RotateTo(Vec3 degrees, Seconds time) {
  return StartTween(object, {&object.rotation.x, 3}, std::initializer_list<float>{degrees.x, degrees.y, degrees.z},
                    time);
}
Tween Component::ScaleTo(Vec3 scale, Seconds time) {
  return StartTween(object, {&object.scale.x, 3}, std::initializer_list<float>{scale.x, scale.y, scale.z}, time);
}
Tween Component::MoveToWorld(Vec2 worldPosition, Seconds time) {
  auto update = [&object = object, worldPosition, from = std::optional<Vec2>()](float progress) mutable {
    if (!from) from = object.WorldPosition();  // the position when the tween begins
    object.SetWorldPosition(*from + (worldPosition - *from) * progress);
  };
  return StartTween(object, &object.position, update, time);
}

Tween Component::JumpTo(Vec3 localPosition, float arcHeight, Seconds time) {
  auto valueAt = [localPosition, arcHeight](Vec3 from, float progress) {
    if (progress == 1) return localPosition;
    const float height = arcHeight * 4 * progress * (1 - progress);  // a parabola; `arcHeight` at half the time
    return from + (localPosition - from) * progress + Vec3(0, height);
  };
  return StartCustomTween(object, object.position, valueAt, time).With(Linear);
}

Tween Component::PunchScale(Vec2 addedScale, Seconds time) {
  // Grows in the first third of the time and shrinks in the rest.
  auto pulse = [](float t) { return t < 1 / 3.f ? OutQuad(3 * t) : InOutQuad((1 - t) * 1.5f); };
  auto valueAt = [addedScale](Vec3 from, float progress) { return from + Vec3(addedScale * progress); };
  return StartCustomTween(object, object.scale, valueAt, time).With(pulse);
}

namespace {
constexpr float shakeSwingsPerSecond = 12;
float FromOneToZero(float t) { return 1 - t; }
// Returns a value between -remainingStrength and remainingStrength. The strength falls from 1 to 0 during `duration`.
float RelativeShakeOffset(float remainingStrength, Seconds duration) {
  const float elapsedSeconds = static_cast<float>(duration.count()) * (1 - remainingStrength);
  return remainingStrength * std::sin(elapsedSeconds * shakeSwingsPerSecond * 360 * radiansPerDegree);
}
}  // namespace

Tween Component::Shake(float maxDistance, Seconds time) {
  auto valueAt = [maxDistance, time](Vec3 from, float remainingStrength) {
    const float x = RelativeShakeOffset(remainingStrength, time);
    // Fewer swings than horizontally. Otherwise, the object would move along a diagonal.
    const float y = RelativeShakeOffset(remainingStrength, time * 0.7);
    return from + Vec3(x, y) * maxDistance;
  };
  return StartCustomTween(object, object.position, valueAt, time).With(FromOneToZero);
}

Tween Component::ShakeRotation(float maxDegrees, Seconds time) {
  auto valueAt = [maxDegrees, time](Vec3 from, float remainingStrength) {
    return from + Vec3(0, 0, RelativeShakeOffset(remainingStrength, time) * maxDegrees);
  };
  return StartCustomTween(object, object.rotation, valueAt, time).With(FromOneToZero);
}

RunningRoutine Component::Start(Routine routine) {
  Stage& stage = *Stage::current;
  RunningRoutine running;
  running.id = ++stage.lastRoutineId_;
  if (!object.active_) {
    Print(LogType::Warning, DebugName() + " is inactive, so its new routine does not run");
    return running;
  }
  stage.routines_.push_back(
      {.id = running.id, .starter = this, .routine = std::move(routine), .lastRunInFrame = stage.frameNumber_});
  stage.RunRoutineToNextWait(stage.routines_.size() - 1);
  return running;
}

void Component::StopRoutines() { Stage::current->StopRoutinesStartedBy(this); }

void Component::AddDelayedCall(HandlerKey key, Seconds time, Seconds secondsBetweenCalls, std::function<void()> call) {
  Stage& stage = *Stage::current;
  stage.delayedCalls_.push_back({.key = key,
                                 .owner = this,
                                 .dueAtGameTime = GameTime() + time.count(),
                                 .secondsBetweenCalls = secondsBetweenCalls.count(),
                                 .call = std::move(call),
                                 .handledInFrame = stage.frameNumber_});
}

void Component::CancelCalls(const HandlerKey& key) {
  for (auto& call : Stage::current->delayedCalls_) {
    if (call.key == key) call.owner = nullptr;
  }
}

}  // namespace engine
