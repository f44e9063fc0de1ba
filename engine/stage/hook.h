// A function that a lower layer calls and an upper layer supplies.
//   static inline Hook<void(int level)> showLevelUp;  …  showLevelUp(3);
// Without a function, a call does nothing, or throws an exception if it has to return a value. A function that is
// supplied while a stage exists is removed with that stage, so it does not affect the next test. A function that the
// initializer of a static variable supplies stays.
#pragma once
#include <functional>

#include "engine/stage/per_run.h"

namespace engine {

template <class Call> class Hook;
template <class Result, class... Parameters> class Hook<Result(Parameters...)> {
 public:
  using Call = std::function<Result(Parameters...)>;
  Hook& operator=(Call call) {
    call_ = std::move(call);
    return *this;
  }
  explicit operator bool() const { return static_cast<bool>(*call_); }
  template <class... Args> Result operator()(Args&&... args) const {
    const Call& call = *call_;
    if constexpr (std::is_void_v<Result>) {
      if (!call) return;
    }
    return call(std::forward<Args>(args)...);
  }

 private:
  PerRun<Call> call_;
};

}  // namespace engine
