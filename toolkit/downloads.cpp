#include "toolkit/downloads.h"

#include "platform/analytics.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(Downloads)

void Downloads::Get(const std::string& url, Callback callback) {
  if (auto self = Instance()) self->Start(self->DownloadFile(url, std::move(callback)));
}

void Downloads::StopAllRequest() {
  ++*stopCount;
  if (!HasInstance()) return;
  for (WebRequest* request : Instance()->runningRequests_) request->Stop();
}

Routine Downloads::DownloadFile(std::string url, Callback callback) {
  WebResponse reply;
  {
    WebRequest request = Web::Get(url, std::chrono::seconds(static_cast<int>(timeoutSeconds)));
    runningRequests_.push_back(&request);
    request.Begin();
    do co_await NextFrame();
    while (!request.IsOver());
    std::erase(runningRequests_, &request);
    reply = request.Result();
  }
  if (!reply.error.empty()) {
    const std::string text = "WebRequest fail error: " + std::to_string(reply.status) + ":" + reply.error;
    Logger::Info(text);
    if (Velkstrom::current) Velkstrom::current->Send(Velkstrom::Level::Info, text);
  }
  const bool arrived = reply.error.empty() && reply.status < 400 && !reply.body.empty();
  callback(arrived ? std::optional(std::move(reply.body)) : std::nullopt);
}

}  // namespace plazio
