// What is remembered from scene to scene, and forgotten with the run: a new start, or the next test, begins without it.
//   static inline PerRun<int> count;  …  ++*count;
#pragma once
#include "engine/stage/stage.h"

namespace engine {

template <class Value> class PerRun {
 public:
  Value& operator*() const { return Stage::current->The<std::map<const PerRun*, Value>>()[this]; }
  Value* operator->() const { return &**this; }
};

}  // namespace engine
