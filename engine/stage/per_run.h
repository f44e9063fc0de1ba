// What is remembered from scene to scene, and forgotten with the run: a new start, or the next test, begins without it.
//   static inline PerRun<int> count;  …  ++*count;
// It reads and is set like the value itself; * gives what can be changed. A run begins with what was given here, or set
// while there was none.
#pragma once
#include "engine/stage/stage.h"

namespace engine {

template <class Value> class PerRun {
 public:
  PerRun() = default;
  explicit PerRun(Value first) : initial_(std::move(first)) {}
  PerRun(const PerRun&) = delete;
  PerRun& operator=(Value value) {
    **this = std::move(value);
    return *this;
  }
  operator const Value&() const { return **this; }
  Value& operator*() const {
    if (!Stage::current) return initial_;
    return Stage::current->GetOrCreate<std::map<const PerRun*, Value>>().try_emplace(this, initial_).first->second;
  }
  Value* operator->() const { return &**this; }

 private:
  mutable Value initial_{};
};

}  // namespace engine
