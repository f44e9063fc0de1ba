// A static value that belongs to one run of the app. It outlives scenes; the next run, or the next test, begins with
// the initial value again.
//   static inline PerRun<int> count;  …  ++*count;
// It is read and assigned like the value itself; * returns a reference for other changes. The initial value is the one
// that was given to the constructor, or was assigned while no stage existed.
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
