// Lists of handlers that are known by their object and operation, and may be changed while they are being called.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

namespace plazio {

struct HandlerKey {  // equal for the same operation of the same object
  const void* target = nullptr;
  std::array<char, 16> method{};
  bool operator==(const HandlerKey&) const = default;

  template <class M> static HandlerKey Of(const void* target, M method) {
    static_assert(sizeof method <= sizeof HandlerKey::method);
    HandlerKey key{target};
    std::memcpy(key.method.data(), &method, sizeof method);
    return key;
  }
};

// Takes a handler away; harmless when it or its list is gone.
using Unsubscribe = std::function<void()>;

template <class... Args> class Delegate {
 public:
  using Call = std::function<void(Args...)>;
  enum Which { First, Last };  // of equal handlers

  Delegate() = default;
  Delegate(const Delegate& other) : list_(std::make_shared<List>(*other.list_)), lastNumber_(other.lastNumber_) {}
  Delegate& operator=(const Delegate&) = delete;

  template <class T, class C, class... Params> Unsubscribe Add(T* target, void (C::*method)(Params...)) {
    return Add(HandlerKey::Of(target, method),
               [target, method](Args... args) { (target->*method)(std::forward<Args>(args)...); });
  }
  Unsubscribe Add(Call call) {  // equal to no other
    return Add(HandlerKey::Of(nullptr, ++lastNumber_), std::move(call));
  }
  Unsubscribe Add(HandlerKey key, Call call) {
    Changeable(*list_).push_back({key, std::move(call)});
    return [key, list = std::weak_ptr(list_)] {
      if (auto alive = list.lock()) Remove(*alive, key, Last);
    };
  }
  template <class T, class C, class... Params> void Remove(T* target, void (C::*method)(Params...)) {
    Remove(HandlerKey::Of(target, method), Last);
  }
  void Remove(const HandlerKey& key, Which which) { Remove(*list_, key, which); }
  void Clear() { list_->reset(); }
  bool IsEmpty() const { return !*list_ || (*list_)->empty(); }

  void operator()(Args... args) const {
    const List now = *list_;  // changes made meanwhile count from the next time
    if (!now) return;
    for (const Handler& handler : *now) handler.call(args...);
  }

 private:
  struct Handler {
    HandlerKey key;
    Call call;
  };
  using List = std::shared_ptr<std::vector<Handler>>;

  static std::vector<Handler>& Changeable(List& list) {  // copied only while somebody walks it
    if (!list) {
      list = std::make_shared<std::vector<Handler>>();
    } else if (list.use_count() > 1) {
      list = std::make_shared<std::vector<Handler>>(*list);
    }
    return *list;
  }
  static void Remove(List& list, const HandlerKey& key, Which which) {
    auto& handlers = Changeable(list);
    const auto isIt = [&](const Handler& handler) { return handler.key == key; };
    if (which == First) {
      if (auto found = std::find_if(handlers.begin(), handlers.end(), isIt); found != handlers.end()) {
        handlers.erase(found);
      }
    } else if (auto found = std::find_if(handlers.rbegin(), handlers.rend(), isIt); found != handlers.rend()) {
      handlers.erase(std::next(found).base());
    }
  }

  std::shared_ptr<List> list_ = std::make_shared<List>();
  uint64_t lastNumber_ = 0;
};

}  // namespace plazio
