// Whole files from the network. Downloads survive the scene that asked for them, and can all be given up at once, as
// when a list turns its page.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/services/web.h"
#include "toolkit/singleton.h"

namespace plazio {

class Downloads : public MonoSingleton<Downloads> {
 public:
  using Callback = std::function<void(std::optional<std::string> bytes)>;  // none: it has failed
  static void Get(const std::string& url, Callback callback);              // answers in a later frame
  static void StopAllRequest();                                            // each of them fails in the next frame

  static inline PerRun<float> timeoutSeconds{5};  // its whole seconds hold
  static inline PerRun<int> stopCount;            // how often all were given up

 private:
  Routine Run(std::string url, Callback callback);
  std::vector<WebRequest*> running_;
  FIELDS(Downloads, Component)
};

}  // namespace plazio
