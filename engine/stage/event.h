// A list of handlers that can be compared, removed one by one, and changed while it is being raised.
//
// The library for the game server uses this, too, so it needs nothing of the engine but its header beside it.
#pragma once
#include <algorithm>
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

template <class... Args> class Event {
 public:
  using Call = std::function<void(Args...)>;
  enum Which { First, Last };  // of equal handlers

  Event() = default;
  Event(const Event&) = delete;  // a copy would share its handlers
  Event& operator=(const Event&) = delete;

  template <class T, class C> Subscription Add(T* target, void (C::*method)(Args...)) {
    return Add(HandlerKey::Of(target, method), Bind(target, method));
  }
  template <class T, class C> Subscription AddFirst(T* target, void (C::*method)(Args...)) {  // goes before all others
    return Insert(HandlerKey::Of(target, method), Bind(target, method), true);
  }
  Subscription Add(Call call) { return Add({list_.get(), NextNumber()}, std::move(call)); }  // equal to no other
  Subscription Add(HandlerKey key, Call call) { return Insert(key, std::move(call), false); }
  void AddAll(const Event& other) {  // that it has now
    if (*other.list_) Changeable(*list_).insert((*list_)->end(), (*other.list_)->begin(), (*other.list_)->end());
  }
  template <class T, class C> bool Remove(T* target, void (C::*method)(Args...)) {
    return Remove(HandlerKey::Of(target, method), Last);
  }
  bool Remove(const HandlerKey& key, Which which) { return Remove(*list_, key, which); }
  void Clear() { list_->reset(); }

  void operator()(Args... args) const {
    auto now = *list_;  // changes made meanwhile count from the next raise
    if (!now) return;
    for (auto& handler : *now) handler.call(args...);
  }
  bool IsEmpty() const { return !Count(); }
  size_t Count() const { return *list_ ? (*list_)->size() : 0; }

 private:
  struct Handler {
    HandlerKey key;
    Call call;
  };
  using List = std::shared_ptr<std::vector<Handler>>;

  Subscription Insert(HandlerKey key, Call call, bool first) {
    auto& handlers = Changeable(*list_);
    handlers.insert(first ? handlers.begin() : handlers.end(), {key, std::move(call)});
    return {[key, list = std::weak_ptr(list_)] {
      if (auto alive = list.lock()) Remove(*alive, key, Last);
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
  static bool Remove(List& list, const HandlerKey& key, Which which) {
    if (!list) return false;
    const auto isIt = [&](const Handler& handler) { return handler.key == key; };
    size_t place = std::find_if(list->begin(), list->end(), isIt) - list->begin();
    if (which == Last) place = std::find_if(list->rbegin(), list->rend(), isIt).base() - list->begin() - 1;
    if (place >= list->size()) return false;
    auto& handlers = Changeable(list);
    handlers.erase(handlers.begin() + place);
    return true;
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
