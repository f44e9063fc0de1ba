// A call that a lower floor makes and an upper one fills in.
//   static inline Hook<void(int level)> showLevelUp;  …  showLevelUp(3);
// Left empty, one without an answer does nothing. Filled while a stage runs, it holds for that run; what a static
// object fills in holds for every run.
#pragma once
#include <functional>

#include "engine/stage/per_run.h"

namespace engine {

template <class Call> class Hook;
template <class Result, class... Taken> class Hook<Result(Taken...)> {
 public:
  using Call = std::function<Result(Taken...)>;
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
