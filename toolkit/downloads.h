// Downloads whole files into memory. A download continues when its scene closes. All downloads can be cancelled
// together, for example when a list shows its next page.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/services/web.h"
#include "toolkit/singleton.h"

namespace plazio {

class Downloads : public MonoSingleton<Downloads> {
 public:
  using Callback = std::function<void(std::optional<std::string> bytes)>;  // nullopt if the download failed or is empty
  static void Get(const std::string& url, Callback callback);              // calls `callback` in a later frame
  static void StopAllRequest();  // cancels all downloads; their callbacks get nullopt in the next frame

  static inline PerRun<float> timeoutSeconds{5};  // only the whole seconds count; 0 for no limit
  // Number of calls of StopAllRequest. If it changes during a download, that download was cancelled.
  static inline PerRun<int> stopCount;

 private:
  Routine DownloadToMemory(std::string url, Callback callback);
  std::vector<WebRequest*> runningRequests_;
  FIELDS(Downloads, Component)
};

}  // namespace plazio
