// A list of handlers that can be compared, removed one by one, and changed while it is being raised.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/stage/ref.h"

namespace engine {

struct HandlerKey {  // equal for the same operation of the same target
  const void* target = nullptr;
  std::array<char, 16> method{};
  bool operator==(const HandlerKey&) const = default;

  template <class T, class C, class... Args> static HandlerKey Of(const T* target, void (C::*method)(Args...)) {
    static_assert(sizeof method <= sizeof HandlerKey::method);
    HandlerKey key{static_cast<const C*>(target)};  // the same, whichever base class the caller knows it by
    std::memcpy(key.method.data(), &method, sizeof method);
    return key;
  }
};

struct Subscription {
  std::function<void()> end;  // takes the handler away; harmless when the event is gone
};

template <class... Args> class Event {
 public:
  Event() = default;
  Event(const Event&) = delete;  // a copy would share its handlers
  Event& operator=(const Event&) = delete;

  // A handler of a component is left out once the component is destroyed.
  template <class T, class C> Subscription Add(T* target, void (C::*method)(Args...)) {
    return Insert(HandlerKey::Of(target, method), Call(target, method), false);
  }
  template <class T, class C> Subscription AddFirst(T* target, void (C::*method)(Args...)) {  // goes before all others
    return Insert(HandlerKey::Of(target, method), Call(target, method), true);
  }
  Subscription Add(std::function<void(Args...)> call) {  // ends by its subscription only
    return Insert({list_.get(), NextNumber()}, std::move(call), false);
  }
  template <class T, class C>
  bool Remove(T* target, void (C::*method)(Args...)) {  // the last one added, if there are several
    return Remove(*list_, HandlerKey::Of(target, method));
  }

  void operator()(Args... args) const {
    auto now = *list_;  // changes made meanwhile count from the next raise
    if (!now) return;
    for (auto& handler : *now) handler.call(args...);
  }
  size_t Count() const { return *list_ ? (*list_)->size() : 0; }

 private:
  struct Handler {
    HandlerKey key;
    std::function<void(Args...)> call;
  };
  using List = std::shared_ptr<std::vector<Handler>>;

  template <class T, class C> static std::function<void(Args...)> Call(T* target, void (C::*method)(Args...)) {
    if constexpr (std::is_base_of_v<Entity, T>) {
      return [target = Ref<T>(target), method](Args... args) {
        if (T* alive = target.Get()) (alive->*method)(args...);
      };
    } else {
      return [target, method](Args... args) { (target->*method)(args...); };
    }
  }
  Subscription Insert(HandlerKey key, std::function<void(Args...)> call, bool first) {
    auto& handlers = Changeable(*list_);
    handlers.insert(first ? handlers.begin() : handlers.end(), {key, std::move(call)});
    return {[key, list = std::weak_ptr(list_)] {
      if (auto alive = list.lock()) Remove(*alive, key);
    }};
  }
  static std::vector<Handler>& Changeable(List& list) {  // copied only while somebody walks it
    if (!list) {
      list = std::make_shared<std::vector<Handler>>();
    } else if (list.use_count() > 1) {
      list = std::make_shared<std::vector<Handler>>(*list);
    }
    return *list;
  }
  static bool Remove(List& list, const HandlerKey& key) {
    if (!list) return false;
    for (size_t i = list->size(); i-- > 0;) {
      if ((*list)[i].key != key) continue;
      auto& handlers = Changeable(list);
      handlers.erase(handlers.begin() + i);
      return true;
    }
    return false;
  }
  std::array<char, 16> NextNumber() {
    std::array<char, 16> number{};
    ++last_;
    std::memcpy(number.data(), &last_, sizeof last_);
    return number;
  }

  std::shared_ptr<List> list_ = std::make_shared<List>();
  uint64_t last_ = 0;
};

}  // namespace engine
