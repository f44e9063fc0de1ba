// A list of handlers that can be compared, removed one by one, and changed while it is being raised.
// It is a room of its own, since the library for the game server uses it, too.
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

struct HandlerKey {  // equal for the same operation of the same target
  const void* target = nullptr;
  std::array<char, 16> method{};
  const std::type_info* methodClass = nullptr;  // of the method; none for a plain call
  bool operator==(const HandlerKey&) const = default;

  template <class T, class C, class... Args> static HandlerKey Of(const T* target, void (C::*method)(Args...)) {
    static_assert(sizeof method <= sizeof HandlerKey::method);
    HandlerKey key{static_cast<const C*>(target), {}, &typeid(C)};  // the same, whichever base class is known
    std::memcpy(key.method.data(), &method, sizeof method);
    return key;
  }
};

struct Subscription {
  std::function<void()> end;  // takes the handler away; harmless when the event is gone
};

// A call of this operation, left out once its component is destroyed.
template <class T, class M> auto Bind(T* target, M method) {
  if constexpr (std::is_base_of_v<Entity, T>) {
    return [target = Ref<T>(target), method](auto&&... args) {
      if (T* alive = target.Get()) (alive->*method)(std::forward<decltype(args)>(args)...);
    };
  } else {
    return [target, method](auto&&... args) { (target->*method)(std::forward<decltype(args)>(args)...); };
  }
}

class HandlerList {  // what events have in common, whatever their calls take
 public:
  enum Which { First, Last };  // of equal handlers
  bool Remove(const HandlerKey& key, Which which) { return EraseHandler(*list_, key, which); }
  void Clear() { list_->reset(); }
  bool IsEmpty() const { return !Count(); }
  size_t Count() const { return *list_ ? (*list_)->size() : 0; }
  std::vector<HandlerKey> Keys() const;  // in their order

 protected:
  HandlerList();
  HandlerList(const HandlerList&) = delete;  // a copy would share its handlers
  HandlerList& operator=(const HandlerList&) = delete;
  ~HandlerList();

  struct Handler {
    HandlerKey key;
    std::any call;
  };
  using List = std::shared_ptr<std::vector<Handler>>;
  List CurrentHandlers() const { return *list_; }  // changes made while it is raised count from the next time
  Subscription Insert(const HandlerKey& key, std::any call, Which place);
  void InsertAll(const HandlerList& other);
  HandlerKey MakeUniqueKey();  // equal to no other

 private:
  static std::vector<Handler>& WritableHandlers(List& list);
  static bool EraseHandler(List& list, const HandlerKey& key, Which which);
  std::shared_ptr<List> list_;
  uint64_t keyCounter_ = 0;
};

template <class... Args> class Event : public HandlerList {
 public:
  using Call = std::function<void(Args...)>;

  template <class T, class C> Subscription Add(T* target, void (C::*method)(Args...)) {
    return Add(HandlerKey::Of(target, method), Bind(target, method));
  }
  template <class T, class C> Subscription AddFirst(T* target, void (C::*method)(Args...)) {  // goes before all others
    return Insert(HandlerKey::Of(target, method), Call(Bind(target, method)), First);
  }
  Subscription Add(Call call) { return Insert(MakeUniqueKey(), std::move(call), Last); }
  Subscription Add(const HandlerKey& key, Call call) { return Insert(key, std::move(call), Last); }
  void AddAll(const Event& other) { InsertAll(other); }  // that it has now

  using HandlerList::Remove;
  template <class T, class C> bool Remove(T* target, void (C::*method)(Args...)) {
    return Remove(HandlerKey::Of(target, method), Last);
  }

  void operator()(Args... args) const {
    const auto now = CurrentHandlers();
    if (!now) return;
    for (const Handler& handler : *now) (*std::any_cast<Call>(&handler.call))(args...);
  }
};

}  // namespace engine
