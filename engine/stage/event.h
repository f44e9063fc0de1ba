// Events. Their handlers can be compared, removed one by one, and changed while the event is being raised.
// CMake builds the events as a library of their own, because net/ uses them without the rest of the engine.
#pragma once
#include <any>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <typeinfo>
#include <vector>

#include "engine/stage/ref.h"

namespace engine {

struct HandlerKey {  // equal for the same method of the same target
  const void* target = nullptr;
  std::array<char, 16> method{};
  const std::type_info* methodClass = nullptr;  // null for a plain function
  bool operator==(const HandlerKey&) const = default;

  template <class T, class C, class... Args> static HandlerKey Of(const T* target, void (C::*method)(Args...)) {
    static_assert(sizeof method <= sizeof HandlerKey::method);
    // The cast makes keys equal if one was made with a pointer to a base class.
    HandlerKey key{static_cast<const C*>(target), {}, &typeid(C)};
    std::memcpy(key.method.data(), &method, sizeof method);
    return key;
  }
};

// Returned when a handler is added to an event. Destroying it does not remove the handler.
struct Subscription {
  std::function<void()> end;  // removes the handler, if the event still exists
};

// Returns a function that calls this method. Once a target component is destroyed, the function does nothing.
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
  // For Remove: which of several equal handlers. For Insert: before or after all others.
  enum Position { First, Last };
  bool Remove(const HandlerKey& key, Position position) { return EraseHandler(*list_, key, position); }
  void Clear() { list_->reset(); }
  bool IsEmpty() const { return !Count(); }
  size_t Count() const { return *list_ ? (*list_)->size() : 0; }
  std::vector<HandlerKey> Keys() const;  // in the order of the calls

 protected:
  HandlerList();
  HandlerList(const HandlerList&) = delete;  // a copy would share the handlers
  HandlerList& operator=(const HandlerList&) = delete;
  ~HandlerList();

  struct Handler {
    HandlerKey key;
    std::any call;
  };
  using List = std::shared_ptr<std::vector<Handler>>;  // may be null if there are no handlers
  List CurrentHandlers() const { return *list_; }      // later changes do not affect the result
  Subscription Insert(const HandlerKey& key, std::any call, Position position);
  void InsertAll(const HandlerList& other);
  HandlerKey MakeUniqueKey();  // for a handler that is not a method

 private:
  static std::vector<Handler>& WritableHandlers(List& list);  // first copies them if the event is being raised
  static bool EraseHandler(List& list, const HandlerKey& key, Position position);
  std::shared_ptr<List> list_;  // subscriptions have weak pointers to it, because they can outlive the event
  uint64_t keyCounter_ = 0;
};

template <class... Args> class Event : public HandlerList {
 public:
  using Call = std::function<void(Args...)>;

  template <class T, class C> Subscription Add(T* target, void (C::*method)(Args...)) {
    return Add(HandlerKey::Of(target, method), Bind(target, method));
  }
  template <class T, class C> Subscription AddFirst(T* target, void (C::*method)(Args...)) {
    return Insert(HandlerKey::Of(target, method), Call(Bind(target, method)), First);
  }
  Subscription Add(Call call) { return Insert(MakeUniqueKey(), std::move(call), Last); }
  Subscription Add(const HandlerKey& key, Call call) { return Insert(key, std::move(call), Last); }
  void AddAll(const Event& other) { InsertAll(other); }  // the handlers that `other` has now

  using HandlerList::Remove;
  template <class T, class C> bool Remove(T* target, void (C::*method)(Args...)) {
    return Remove(HandlerKey::Of(target, method), Last);
  }

  void operator()(Args... args) const {
    const List handlers = CurrentHandlers();
    if (!handlers) return;
    for (const Handler& handler : *handlers) {
      const Call& call = *std::any_cast<Call>(&handler.call);
      call(args...);
    }
  }
};

}  // namespace engine
