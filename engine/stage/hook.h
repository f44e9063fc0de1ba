// A call that a lower floor makes and an upper one fills in.
//   static inline Hook<void(int level)> showLevelUp;  …  if (showLevelUp) showLevelUp(3);
// Filled while a stage runs, it holds for that run, so the next test begins as before. What a static object fills in
// holds for every run.
#pragma once
#include "engine/stage/stage.h"

namespace engine {

template <class Call> class Hook {
 public:
  Hook& operator=(std::function<Call> call) {
    (Stage::current ? Stage::current->The<OfRun>()[this] : usual_) = std::move(call);
    return *this;
  }
  explicit operator bool() const { return static_cast<bool>(Get()); }
  template <class... Args> auto operator()(Args&&... args) const { return Get()(std::forward<Args>(args)...); }

 private:
  using OfRun = std::map<const Hook*, std::function<Call>>;
  const std::function<Call>& Get() const {
    if (!Stage::current) return usual_;
    auto& filled = Stage::current->The<OfRun>();
    const auto found = filled.find(this);
    return found == filled.end() ? usual_ : found->second;
  }
  std::function<Call> usual_;
};

}  // namespace engine
