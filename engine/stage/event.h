// Events. Handlers can be added, and removed one by one, even while the event is being raised.
// CMake builds the events as a library of their own, because net/ uses them without the rest of the engine.
#pragma once
#include <any>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/stage/ref.h"

namespace engine {

// Identifies a handler. Keys are equal for the same method of the same target. The key of a plain function has the
// event's list of handlers as its target, and a unique number in place of the method.
struct HandlerKey {
  const void* target = nullptr;
  std::array<char, 16> methodPointerBytes{};
  const std::type_info* methodClass = nullptr;  // null for a plain function
  bool operator==(const HandlerKey&) const = default;

  template <class T, class C, class... Args> static HandlerKey Of(const T* target, void (C::*method)(Args...)) {
    static_assert(sizeof method <= sizeof HandlerKey::methodPointerBytes);
    // The cast makes keys equal if one was made with a pointer to a base class.
    HandlerKey key{static_cast<const C*>(target), {}, &typeid(C)};
    std::memcpy(key.methodPointerBytes.data(), &method, sizeof method);
    return key;
  }
};

// Returned when a handler is added to an event. Destroying it does not remove the handler.
struct Subscription {
  std::function<void()> end;  // removes the handler, if the event still exists
};

// Removes the handler when it is destroyed or gets another subscription.
class ScopedSubscription {
 public:
  ScopedSubscription() = default;
  ScopedSubscription(Subscription subscription) : end_(std::move(subscription.end)) {}
  ScopedSubscription(ScopedSubscription&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
  ScopedSubscription& operator=(ScopedSubscription other) noexcept {
    std::swap(end_, other.end_);
    return *this;
  }
  ~ScopedSubscription() {
    if (end_) end_();
  }

 private:
  std::function<void()> end_;
};

// Returns a function that calls this method. If the target is an object or component, the function does nothing after
// the target is destroyed. Any other target must outlive the function.
template <class T, class M> auto Bind(T* target, M method) {
  if constexpr (std::is_base_of_v<Entity, T>) {
    return [target = Ref<T>(target), method](auto&&... args) {
      if (T* alive = target.Get()) (alive->*method)(std::forward<decltype(args)>(args)...);
    };
  } else {
    return [target, method](auto&&... args) { (target->*method)(std::forward<decltype(args)>(args)...); };
  }
}

class HandlerList {  // the part of Event that does not depend on its arguments
 public:
  enum Position { First, Last };
  // Removes one handler, even if several have this key. Returns false if there is none.
  bool Remove(const HandlerKey& key, Position whichOfEqual) {
    return EraseHandler(shared_->handlers, key, whichOfEqual);
  }
  void Clear() { shared_->handlers.reset(); }
  bool IsEmpty() const { return !Count(); }
  size_t Count() const { return shared_->handlers ? shared_->handlers->size() : 0; }
  std::vector<HandlerKey> KeysInCallOrder() const;

 protected:
  HandlerList();
  HandlerList(const HandlerList&) = delete;  // a copy would share the handlers
  HandlerList& operator=(const HandlerList&) = delete;
  ~HandlerList();

  struct Handler {
    HandlerKey key;
    std::any call;  // an Event<...>::Call
  };
  using HandlersPtr = std::shared_ptr<std::vector<Handler>>;  // may be null if there are no handlers
  HandlersPtr HandlersOrNull() const { return shared_->handlers; }
  Subscription Insert(const HandlerKey& key, std::any call, Position position);
  void AppendHandlersOf(const HandlerList& other);
  HandlerKey NewFunctionKey();

 private:
  // Returns the handlers, so that the caller can change them. While the event is being raised, copies them first.
  static std::vector<Handler>& EditableHandlers(HandlersPtr& handlers);
  static bool EraseHandler(HandlersPtr& handlers, const HandlerKey& key, Position whichOfEqual);
  struct SharedWithSubscriptions {  // subscriptions have weak pointers to it, because they can outlive the event
    HandlersPtr handlers;
  };
  std::shared_ptr<SharedWithSubscriptions> shared_;
  uint64_t functionKeyCounter_ = 0;
};

// event(x) calls the handlers in order. A handler that is removed meanwhile is still called, a new one is not.
template <class... Args> class Event : public HandlerList {
 public:
  using Call = std::function<void(Args...)>;

  template <class T, class C> Subscription Add(T* target, void (C::*method)(Args...)) {
    return Add(HandlerKey::Of(target, method), Bind(target, method));
  }
  template <class T, class C> Subscription AddFirst(T* target, void (C::*method)(Args...)) {
    return Insert(HandlerKey::Of(target, method), Call(Bind(target, method)), First);
  }
  Subscription Add(Call call) { return Insert(NewFunctionKey(), std::move(call), Last); }
  Subscription Add(const HandlerKey& key, Call call) { return Insert(key, std::move(call), Last); }
  // Copies the current handlers of the other event. Ending their subscriptions does not remove the copies.
  void AddHandlersOf(const Event& other) { AppendHandlersOf(other); }

  using HandlerList::Remove;
  // If the method was added several times, removes only the last one. Returns false if there is none.
  template <class T, class C> bool Remove(T* target, void (C::*method)(Args...)) {
    return Remove(HandlerKey::Of(target, method), Last);
  }

  void operator()(Args... args) const {
    const HandlersPtr handlers = HandlersOrNull();
    if (!handlers) return;
    for (const Handler& handler : *handlers) {
      const Call& call = *std::any_cast<Call>(&handler.call);
      call(args...);
    }
  }
};

}  // namespace engine
