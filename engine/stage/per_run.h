// A static value that outlives scenes, but not a run of the app. Each run and each test begins with the initial value.
//   static inline PerRun<int> count;  …  ++*count;
// A PerRun is read and assigned like the value itself; * returns a reference for other changes. The initial value comes
// from the constructor, or from an assignment while no stage exists.
#pragma once
#include "engine/stage/stage.h"

namespace engine {

template <class Value> class PerRun {
 public:
  PerRun() = default;
  explicit PerRun(Value initial) : initial_(std::move(initial)) {}
  PerRun(const PerRun&) = delete;
  PerRun& operator=(Value value) {
    **this = std::move(value);
    return *this;
  }
  operator const Value&() const { return **this; }
  Value& operator*() const {
    if (!Stage::current) return initial_;
    return Stage::current->GetOrCreateSingleton<std::map<const PerRun*, Value>>()
        .try_emplace(this, initial_)
        .first->second;
  }
  Value* operator->() const { return &**this; }

 private:
  mutable Value initial_{};
};

}  // namespace engine
