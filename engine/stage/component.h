// What an object does. A component's steps, routines, delayed calls and subscriptions end with it.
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

class RunningRoutine : public Wait {  // a routine that Start has set going
 public:
  uint32_t id = 0;
  void Stop();
  bool IsOver() override;
};

class Component : public Entity {
 public:
  Component();  // by Object::Add only
  ~Component() override = default;

  Object& object;
  Widget* asWidget = nullptr;        // itself, if it is drawn
  TouchArea* asTouchArea = nullptr;  // itself, if a finger can touch it
  virtual const ClassInfo& Info() const;
  std::string DebugName() const;  // "row3/RoomRow", for the log

  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool IsActive() const { return active_; }
  void Remove();  // this component alone, within the call

  Tween MoveTo(Vec3 place, Seconds time);
  Tween MoveToWorld(Vec2 place, Seconds time);
  Tween RotateTo(Vec3 degrees, Seconds time);  // past 360 too
  Tween ScaleTo(Vec3 scale, Seconds time);
  Tween ScaleTo(float scale, Seconds time) { return ScaleTo({scale, scale, 1}, time); }
  Tween JumpTo(Vec3 place, float height, Seconds time);  // in an arc
  Tween PunchScale(Vec2 by, Seconds time);               // larger by so much, and back
  Tween Shake(float distance, Seconds time);             // about its place, less and less
  Tween ShakeRotation(float degrees, Seconds time);

  void StopTweens() { engine::StopTweens(object); }  // of this object and all its components

  RunningRoutine Start(Routine routine);  // runs it at once to its first wait; it ends when this object goes inactive
  void StopRoutines();

  // The call, left out once this component is destroyed: for whatever may answer later than that.
  template <class Call> auto WhileAlive(Call call) {
    return [self = Ref(this), call = std::move(call)](auto&&... args) mutable -> void {
      if (self) call(std::forward<decltype(args)>(args)...);
    };
  }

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

  template <class C, class... Args>
  void Listen(Event<Args...>& event, void (C::*method)(Args...)) {  // until this component goes inactive
    subscriptions_.push_back(event.Add(static_cast<C*>(this), method));
  }
  void Listen(Subscription subscription) { subscriptions_.push_back(std::move(subscription)); }

  virtual void OnCreated() {}     // once, when the object first becomes active: others may not be ready yet
  virtual void OnActive() {}      // each time it becomes active
  virtual void OnFirstFrame() {}  // once, before its first frame
  virtual void OnFrame() { needsFrames_ = false; }  // every frame while active; an override does not call this one
  virtual void OnInactive() {}                      // each time it stops being active
  virtual void OnDestroyed() {}                     // once, if it was created
  virtual void OnPause(bool) {}                     // the app goes to the background or returns
  virtual void OnQuit() {}
  virtual void OnDebugGui() {}  // every frame: panels for developers, see engine/run/debug_gui.h

 private:
  friend class Object;
  friend class Stage;
  friend Object& CopyTree(const Object& from, Object& parent, std::string name);
  void AddDelayedCall(HandlerKey key, Seconds time, Seconds period, std::function<void()> call);
  void CancelCalls(const HandlerKey& key);
  void Refresh();
  void Activate();
  bool BeginDestruction();  // its last steps; false when they run already
  void EndSubscriptions();

  BOOST_DESCRIBE_CLASS(Component, (), (), (), ())
  std::vector<Subscription> subscriptions_;
  bool enabled_ = true, created_ = false, active_ = false, hadFirstFrame_ = false, isBeingDestroyed_ = false;
  bool needsFrames_ = true, isInUpdateList_ = false;  // listed: the stage runs its frames
  bool hasDebugGui_ = false;
};

template <class T>
concept HasNoDebugGui = std::is_same_v<decltype(&T::OnDebugGui), void (Component::*)()>;  // a private one draws

template <class T> T& Object::Add() {
  Object* outer = std::exchange(newComponentOwner_, this);
  std::unique_ptr<T> made;
  try {
    made = std::make_unique<T>();
  } catch (...) {
    newComponentOwner_ = outer;
    throw;
  }
  newComponentOwner_ = outer;
  T& component = *made;
  static_cast<Component&>(component).hasDebugGui_ = !HasNoDebugGui<T>;
  components_.push_back(std::move(made));
  if (active_) static_cast<Component&>(component).Activate();
  return component;
}

template <class T> T* Object::Get() const {
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetInChildren(bool inactiveToo) const {
  if (!IsAlive() || (!inactiveToo && !active_)) return nullptr;
  if (T* match = Get<T>()) return match;
  for (auto& child : children_) {
    if (T* match = child->GetInChildren<T>(inactiveToo)) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetInParents() const {
  for (const Object* object = this; object; object = object->parent_) {
    if (T* match = object->Get<T>()) return match;
  }
  return nullptr;
}

template <class T> void Object::CollectInChildren(std::vector<Ref<T>>& found, bool inactiveToo) const {
  if (!IsAlive() || (!inactiveToo && !active_)) return;
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
  }
  for (auto& child : children_) child->CollectInChildren(found, inactiveToo);
}

template <class T, class F> void Object::ForEachInChildren(F&& f, bool inactiveToo) const {
  std::vector<Ref<T>> found;
  CollectInChildren(found, inactiveToo);
  for (auto& match : found) {
    if (T* alive = match.Get()) f(*alive);
  }
}

// FIELDS(Type, Base, a_, b_) at the end of a class: what templates can write and copies keep.
// COMPONENT(Type) in its source file makes the class known by its name; see engine/content/fields.h.
#define FIELDS(Type, Base, ...)                                        \
  BOOST_DESCRIBE_CLASS(Type, (Base), (__VA_ARGS__), (), ())            \
 public:                                                               \
  static const ::engine::ClassInfo& Class();                           \
  const ::engine::ClassInfo& Info() const override { return Class(); } \
                                                                       \
 private:

}  // namespace engine
