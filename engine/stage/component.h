// What an object does. A component's steps, routines, delayed calls and subscriptions end with it.
#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>

#include "engine/stage/event.h"
#include "engine/stage/motion.h"
#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

struct ClassInfo;
class Widget;
class TouchArea;

class Running : public Wait {  // a routine that Start has set going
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
  Widget* widget = nullptr;        // itself, if it is drawn
  TouchArea* touchArea = nullptr;  // itself, if a finger can touch it
  virtual const ClassInfo& Info() const;
  std::string Who() const;  // "row3/RoomRow", for the log

  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool IsActive() const { return active_; }
  void Remove();  // this component alone, within the call

  Motion MoveTo(Vec3 place, Seconds time);
  Motion MoveToWorld(Vec2 place, Seconds time);
  Motion TurnTo(Vec3 degrees, Seconds time);  // past 360 too
  Motion ScaleTo(Vec3 scale, Seconds time);
  Motion ScaleTo(float scale, Seconds time) { return ScaleTo({scale, scale, 1}, time); }
  Motion Jump(Vec3 place, float height, Seconds time);  // in an arc
  Motion Punch(Vec2 by, Seconds time);                  // larger by so much, and back
  Motion Shake(float distance, Seconds time);           // about its place, less and less
  Motion ShakeTurn(float degrees, Seconds time);

  void StopMotions() { engine::StopMotions(object); }  // of this object and all its components

  Running Start(Routine routine);  // runs it at once to its first wait; it ends when this object goes inactive
  void StopRoutines();

  // The call, left out once this component is destroyed: for whatever may answer later than that.
  template <class Call> auto WhileAlive(Call call) {
    return [self = Ref(this), call = std::move(call)](auto&&... args) mutable -> void {
      if (self) call(std::forward<decltype(args)>(args)...);
    };
  }

  template <class C, class... Args>
  void CallLater(Seconds time, void (C::*method)(Args...), std::type_identity_t<Args>... args) {
    AddCall(HandlerKey::Of(this, method), time, 0s,
            [this, method, args...] { (static_cast<C*>(this)->*method)(args...); });
  }
  template <class C> void CallEvery(Seconds time, void (C::*method)()) {
    AddCall(HandlerKey::Of(this, method), time, time, [this, method] { (static_cast<C*>(this)->*method)(); });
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
  void AddCall(HandlerKey key, Seconds time, Seconds period, std::function<void()> call);
  void CancelCalls(const HandlerKey& key);
  void Refresh();
  void Wake();
  bool End();  // its last steps; false when they run already
  void EndSubscriptions();

  BOOST_DESCRIBE_CLASS(Component, (), (), (), ())
  std::vector<Subscription> subscriptions_;
  bool enabled_ = true, created_ = false, active_ = false, started_ = false, ending_ = false;
  bool needsFrames_ = true, listed_ = false;  // listed: the stage runs its frames
  bool hasDebugGui_ = false;
};

template <class T>
concept DrawsNoPanel = std::is_same_v<decltype(&T::OnDebugGui), void (Component::*)()>;  // a private one draws

template <class T> T& Object::Add() {
  Object* outer = std::exchange(building_, this);
  std::unique_ptr<T> made;
  try {
    made = std::make_unique<T>();
  } catch (...) {
    building_ = outer;
    throw;
  }
  building_ = outer;
  T& component = *made;
  static_cast<Component&>(component).hasDebugGui_ = !DrawsNoPanel<T>;
  components_.push_back(std::move(made));
  if (active_) static_cast<Component&>(component).Wake();
  return component;
}

template <class T> T* Object::Get() const {
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetBelow(bool inactiveToo) const {
  if (!IsAlive() || (!inactiveToo && !active_)) return nullptr;
  if (T* match = Get<T>()) return match;
  for (auto& child : children_) {
    if (T* match = child->GetBelow<T>(inactiveToo)) return match;
  }
  return nullptr;
}

template <class T> T* Object::GetAbove() const {
  for (const Object* object = this; object; object = object->parent_) {
    if (T* match = object->Get<T>()) return match;
  }
  return nullptr;
}

template <class T> void Object::Collect(std::vector<Ref<T>>& found, bool inactiveToo) const {
  if (!IsAlive() || (!inactiveToo && !active_)) return;
  for (auto& component : components_) {
    if (!component->IsAlive()) continue;
    if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
  }
  for (auto& child : children_) child->Collect(found, inactiveToo);
}

template <class T, class F> void Object::EachBelow(F&& f, bool inactiveToo) const {
  std::vector<Ref<T>> found;
  Collect(found, inactiveToo);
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
