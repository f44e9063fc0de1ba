#include "toolkit/downloads.h"

#include "platform/analytics.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(Downloads)

void Downloads::Get(const std::string& url, Callback callback) {
  if (auto self = Instance()) self->Start(self->DownloadToMemory(url, std::move(callback)));
}

void Downloads::StopAllRequest() {
  ++*stopCount;
  if (!HasInstance()) return;
  for (WebRequest* request : Instance()->runningRequests_) request->Stop();
}

Routine Downloads::DownloadToMemory(std::string url, Callback callback) {
  WebRequest request = Web::Get(url, std::chrono::seconds(static_cast<int>(timeoutSeconds)));
  runningRequests_.push_back(&request);
  request.Begin();
  do {
    co_await NextFrame();
  } while (!request.IsOver());
  std::erase(runningRequests_, &request);
  WebResponse response = request.Result();
  if (!response.transferError.empty()) {
    const std::string text = "WebRequest fail error: " + std::to_string(response.status) + ":" + response.transferError;
    Logger::Info(text);
    if (Velkstrom::current) Velkstrom::current->Send(Velkstrom::Level::Info, text);
  }
  const bool isSuccess = response.transferError.empty() && response.status < 400 && !response.body.empty();
  callback(isSuccess ? std::optional(std::move(response.body)) : std::nullopt);
}

}  // namespace plazio
