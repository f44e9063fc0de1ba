// Components give an object its behaviour. Their routines, delayed calls and subscriptions end with them.
#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>

#include "engine/stage/event.h"
#include "engine/stage/object.h"
#include "engine/stage/routine.h"
#include "engine/stage/tween.h"

namespace engine {

struct ClassInfo;
class Widget;
class TouchArea;

class RunningRoutine : public Wait {  // returned by Component::Start
 public:
  uint32_t id = 0;
  void Stop();
  bool IsOver() override;
};

class Component : public Entity {
 public:
  Component();  // called by Object::Add only
  ~Component() override = default;

  Object& object;
  Widget* asWidget = nullptr;        // this component, or null if it is no Widget
  TouchArea* asTouchArea = nullptr;  // this component, or null if it is no TouchArea
  virtual const ClassInfo& Info() const;
  std::string DebugName() const;  // "row3/RoomRow", for the log

  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool IsActive() const { return active_; }  // enabled, and its object is active
  void DestroyComponentNow();                // keeps the object

  // These tweens belong to the object. They continue if only this component is destroyed.
  Tween MoveTo(Vec3 localPosition, Seconds time);
  Tween MoveToWorld(Vec2 worldPosition, Seconds time);
  Tween RotateTo(Vec3 degrees, Seconds time);  // angles beyond 360 make full turns
  Tween ScaleTo(Vec3 scale, Seconds time);
  Tween ScaleTo(float scale, Seconds time) { return ScaleTo({scale, scale, 1}, time); }
  Tween JumpTo(Vec3 localPosition, float arcHeight, Seconds time);
  Tween PunchScale(Vec2 addedScale, Seconds time);  // changes the scale for a moment
  Tween Shake(float maxDistance, Seconds time);     // gets weaker and ends where it began
  Tween ShakeRotation(float maxDegrees, Seconds time);

  void StopObjectTweens() { engine::StopObjectTweens(object); }  // including those of all its components

  // Immediately runs a routine to its first wait. The routine stops when the object becomes inactive, but not when only
  // this component is disabled. If the object is already inactive, the routine does not run and a warning is logged.
  RunningRoutine Start(Routine routine);
  void StopRoutines();

  // Returns a function that calls `call` unless this component is destroyed.
  template <class Call> auto WhileAlive(Call call) {
    return [self = Ref(this), call = std::move(call)](auto&&... args) mutable -> void {
      if (self) call(std::forward<decltype(args)>(args)...);
    };
  }

  // Delayed calls also run while this component is inactive. They end when it is destroyed. Times are game time.
  template <class C, class... Args>
  void CallLater(Seconds time, void (C::*method)(Args...), std::type_identity_t<Args>... args) {
    AddDelayedCall(HandlerKey::Of(this, method), time, 0s,
                   [this, method, args...] { (static_cast<C*>(this)->*method)(args...); });
  }
  template <class C> void CallEvery(Seconds time, void (C::*method)()) {
    AddDelayedCall(HandlerKey::Of(this, method), time, time, [this, method] { (static_cast<C*>(this)->*method)(); });
  }
  template <class C, class... Args> void CancelCalls(void (C::*method)(Args...)) {
    CancelCalls(HandlerKey::Of(this, method));
  }

  // Subscribes to an event until this component becomes inactive. Call it in OnActive.
  template <class C, class... Args> void ListenUntilInactive(Event<Args...>& event, void (C::*method)(Args...)) {
    subscriptions_.push_back(event.Add(static_cast<C*>(this), method));
  }
  void ListenUntilInactive(Subscription subscription) { subscriptions_.push_back(std::move(subscription)); }

  // Once, when the object is first active, even if this component is not. OnCreated of other components may run later.
  virtual void OnCreated() {}
  virtual void OnActive() {}                           // each time this component becomes active
  virtual void OnFirstFrame() {}                       // once, before the first OnFrame
  virtual void OnFrame() { needsFrames_ = false; }     // every frame while active; overrides must not call this one
  virtual void OnInactive() {}                         // each time this component becomes inactive
  virtual void OnDestroyed() {}                        // once, if OnCreated was called
  virtual void OnPause(bool /*isAppInBackground*/) {}  // if active, when the app goes to the background or returns
  virtual void OnQuit() {}                             // if active, when the app ends
  virtual void OnDebugGui() {}  // every frame while active; draws panels for developers, see engine/run/debug_gui.h

 private:
  friend class Object;
  friend class Stage;
  friend Object& CopyTree(const Object& from, Object& parent, std::string name);
  void AddDelayedCall(HandlerKey key, Seconds time, Seconds secondsBetweenCalls, std::function<void()> call);
  void CancelCalls(const HandlerKey& key);
  // Calls OnActive or OnInactive after a change. Also ends the subscriptions and routines that must stop then.
  void UpdateActive();
  // For a component that is added to an active object. In other cases, Object::Activate calls OnCreated and OnActive.
  void BeginLifeCycle();
  bool EndLifeCycle();  // calls OnInactive and OnDestroyed; returns false if it was called before
  void EndSubscriptions();

  BOOST_DESCRIBE_CLASS(Component, (), (), (), ())
  std::vector<Subscription> subscriptions_;
  bool enabled_ = true, created_ = false, active_ = false, hadFirstFrame_ = false, isBeingDestroyed_ = false;
  bool needsFrames_ = true;      // false if the class does not override OnFrame, which is known after the first call
  bool isInUpdateList_ = false;  // the list is Stage::componentsToUpdate_
  bool hasDebugGui_ = false;
};

// False if T overrides OnDebugGui, even privately: a concept that names an inaccessible member is false.
template <class T>
concept HasNoDebugGui = std::is_same_v<decltype(&T::OnDebugGui), void (Component::*)()>;

template <class T> T& Object::Add() {
  Object* previousOwner = std::exchange(newComponentOwner_, this);
  std::unique_ptr<T> made;
  try {
    made = std::make_unique<T>();
  } catch (...) {
    newComponentOwner_ = previousOwner;
    throw;
  }
  newComponentOwner_ = previousOwner;
  T& component = *made;
  static_cast<Component&>(component).hasDebugGui_ = !HasNoDebugGui<T>;
  components_.push_back(std::move(made));
  if (active_) static_cast<Component&>(component).BeginLifeCycle();
  return component;
}

template <class T> T* Object::Get() const {
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetInTree(bool includeInactive) const {
  if (!IsAlive() || (!includeInactive && !active_)) return nullptr;
  if (T* match = Get<T>()) return match;
  for (auto& child : children_) {
    if (T* match = child->GetInTree<T>(includeInactive)) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetInSelfOrAncestors() const {
  for (const Object* object = this; object; object = object->parent_) {
    if (T* match = object->Get<T>()) return match;
  }
  return nullptr;
}

template <class T> void Object::CollectInTree(std::vector<Ref<T>>& found, bool includeInactive) const {
  if (!IsAlive() || (!includeInactive && !active_)) return;
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
  }
  for (auto& child : children_) child->CollectInTree(found, includeInactive);
}

template <class T, class F> void Object::ForEachInTree(F&& f, bool includeInactive) const {
  std::vector<Ref<T>> found;
  CollectInTree(found, includeInactive);
  for (auto& match : found) {
    if (T* alive = match.Get()) f(*alive);
  }
}

// FIELDS(Type, Base, a_, b_) at the end of a class lists the fields that templates can set and copies keep, and methods
// that can be called by name. COMPONENT(Type) in its source file registers the class; see engine/content/fields.h.
#define FIELDS(Type, Base, ...)                                        \
  BOOST_DESCRIBE_CLASS(Type, (Base), (__VA_ARGS__), (), ())            \
 public:                                                               \
  static const ::engine::ClassInfo& Class();                           \
  const ::engine::ClassInfo& Info() const override { return Class(); } \
                                                                       \
 private:

}  // namespace engine
