#include "engine/services/web.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <random>
#include <thread>

namespace engine {

namespace {
std::mutex transferMutex;  // guards what is shared with the network thread, except for atomics
std::condition_variable transferEnded;
int runningTransferCount = 0;

struct HeaderListDeleter {
  void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
}  // namespace

struct WebTransfer {
  // Set before the request is sent.
  std::string url, requestBody;
  bool isPost = false;
  Seconds timeout{};
  size_t maxResponseBytes = 16'000'000;
  std::unique_ptr<curl_slist, HeaderListDeleter> headers;
  std::string errorBeforeSending;  // why the request must not be sent; empty if it may be sent

  // Guarded by transferMutex.
  bool wasStarted = false, isOver = false;
  WebResponse response;

  std::atomic<float> progress = 0;
  std::atomic<bool> shouldContinue = true;  // if false, the network thread cancels the transfer
  std::string receivedBody;                 // used only by the network thread

  void Finish(WebResponse newResponse) {  // only the first call counts
    std::lock_guard lock(transferMutex);
    if (isOver) return;
    isOver = true;
    response = std::move(newResponse);
    if (wasStarted) --runningTransferCount;
    transferEnded.notify_all();
  }
  void Stop() {  // code that waits for the response gets an error
    Finish({.transferError = "stopped"});
    shouldContinue = false;
  }
};

// ---- the network thread -------------------------------------------------------------------------
class Web::NetworkThread {
 public:
  NetworkThread() : multi_(curl_multi_init()) {}
  ~NetworkThread() {
    StopAll();
    isStopping_ = true;
    Wake();
    if (thread_.joinable()) thread_.join();
    curl_multi_cleanup(multi_);
  }

  void Send(std::shared_ptr<WebTransfer> transfer) {
    {
      std::lock_guard lock(transferMutex);
      ++runningTransferCount;
      transfer->wasStarted = true;
      newTransfers_.push_back(transfer);
    }
    std::erase_if(sentTransfers_, [](auto& sent) { return sent.expired(); });
    sentTransfers_.push_back(transfer);
    if (!thread_.joinable()) thread_ = std::thread([this] { Run(); });
    Wake();
  }
  void Wake() { curl_multi_wakeup(multi_); }
  void StopAll() {  // makes each request fail
    for (auto& sent : sentTransfers_) {
      if (auto transfer = sent.lock()) transfer->Stop();
    }
    Wake();
  }

 private:
  void Run() {
    while (!isStopping_) {
      for (auto& transfer : TakeNewTransfers()) Begin(transfer);
      for (auto at = activeTransfers_.begin(); at != activeTransfers_.end();) {
        auto next = std::next(at);
        if (!at->second->shouldContinue) CloseAndRemove(at);
        at = next;
      }
      int unused = 0;  // curl also reports how many transfers and messages are left
      curl_multi_perform(multi_, &unused);
      while (CURLMsg* message = curl_multi_info_read(multi_, &unused)) {
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      }
      constexpr int maxPollMilliseconds = 60'000;  // any event wakes the thread earlier
      curl_multi_poll(multi_, nullptr, 0, maxPollMilliseconds, nullptr);
    }
    while (!activeTransfers_.empty()) CloseAndRemove(activeTransfers_.begin());
  }

  std::vector<std::shared_ptr<WebTransfer>> TakeNewTransfers() {
    std::lock_guard lock(transferMutex);
    return std::exchange(newTransfers_, {});
  }

  void Begin(const std::shared_ptr<WebTransfer>& transfer) {
    CURL* curl = curl_easy_init();
    auto set = [curl](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    set(CURLOPT_URL, transfer->url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 5L);
    set(CURLOPT_HTTPHEADER, transfer->headers.get());
    if (transfer->isPost) {
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer->requestBody.size()));
      set(CURLOPT_POSTFIELDS, transfer->requestBody.c_str());
    }
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(transfer->timeout.count() * 1000));
    set(CURLOPT_CONNECTTIMEOUT, 15L);  // seconds
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // bytes per second; a transfer that is slower for 30 s fails
    set(CURLOPT_LOW_SPEED_TIME, 30L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // quitting the app does not wait for DNS
    set(CURLOPT_WRITEFUNCTION, &NetworkThread::StoreReceivedBytes);
    set(CURLOPT_WRITEDATA, transfer.get());
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &NetworkThread::StoreProgress);
    set(CURLOPT_XFERINFODATA, transfer.get());
    activeTransfers_[curl] = transfer;
    curl_multi_add_handle(multi_, curl);
  }

  static size_t StoreReceivedBytes(char* bytes, size_t, size_t size, void* userData) {
    auto& transfer = *static_cast<WebTransfer*>(userData);
    if (transfer.receivedBody.size() + size > transfer.maxResponseBytes) return 0;  // ends the transfer with an error
    transfer.receivedBody.append(bytes, size);
    return size;
  }
  static int StoreProgress(void* userData, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    if (total > 0)
      static_cast<WebTransfer*>(userData)->progress = static_cast<float>(received) / static_cast<float>(total);
    return 0;
  }

  void Finish(CURL* curl, CURLcode result) {
    auto at = activeTransfers_.find(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    std::string error = result == CURLE_OK ? "" : curl_easy_strerror(result);  // without the URL, so callers can log it
    if (result == CURLE_WRITE_ERROR) error = "more than " + std::to_string(at->second->maxResponseBytes) + " bytes";
    at->second->Finish({.status = static_cast<int>(status),
                        .body = std::move(at->second->receivedBody),
                        .transferError = std::move(error)});
    CloseAndRemove(at);
  }

  using ActiveTransfers = std::map<CURL*, std::shared_ptr<WebTransfer>>;
  void CloseAndRemove(ActiveTransfers::iterator at) {
    curl_multi_remove_handle(multi_, at->first);
    curl_easy_cleanup(at->first);
    activeTransfers_.erase(at);
  }

  CURLM* multi_;
  std::thread thread_;  // started by the first request
  std::atomic<bool> isStopping_ = false;
  std::vector<std::weak_ptr<WebTransfer>> sentTransfers_;
  std::vector<std::shared_ptr<WebTransfer>> newTransfers_;  // guarded by transferMutex
  ActiveTransfers activeTransfers_;                         // used only by the network thread
};

// ---- requests -----------------------------------------------------------------------------------
WebRequest::WebRequest(std::unique_ptr<WebTransfer> transfer) : transfer_(std::move(transfer)) {}

WebRequest::~WebRequest() {
  if (transfer_ && !IsOver()) Stop();
}

WebRequest&& WebRequest::Header(const std::string& name, const std::string& value) {
  std::string line = value.empty() ? name + ";" : name + ": " + value;  // curl's way to send an empty header
  auto isControl = [](unsigned char c) { return c < ' ' || c == 0x7f; };
  if (std::ranges::any_of(line, isControl)) {
    transfer_->errorBeforeSending = "the header " + name + " contains control characters";
  } else {
    transfer_->headers.reset(curl_slist_append(transfer_->headers.release(), line.c_str()));
  }
  return std::move(*this);
}

WebRequest&& WebRequest::MaxResponseBytes(size_t bytes) {
  transfer_->maxResponseBytes = bytes;
  return std::move(*this);
}

void WebRequest::Begin() {
  if (transfer_->wasStarted || IsOver()) return;
  if (transfer_->errorBeforeSending.empty()) {
    Web::current->networkThread_->Send(transfer_);
  } else {
    transfer_->Finish({.transferError = transfer_->errorBeforeSending});
  }
}

bool WebRequest::IsOver() {
  std::lock_guard lock(transferMutex);
  return transfer_->isOver;
}

WebResponse WebRequest::Result() {
  std::lock_guard lock(transferMutex);
  return std::move(transfer_->response);
}

float WebRequest::DownloadProgress() const { return transfer_->progress; }

void WebRequest::Stop() {
  transfer_->Stop();
  if (Web::current) Web::current->networkThread_->Wake();
}

// ---- Web ----------------------------------------------------------------------------------------
Web::Web() {
  static const CURLcode result = curl_global_init(CURL_GLOBAL_ALL);
  if (result != CURLE_OK) throw std::runtime_error("libcurl does not start");
  networkThread_ = std::make_unique<NetworkThread>();
  current = this;
}

Web::~Web() {
  if (current == this) current = nullptr;
}

void Web::StopAll() { current->networkThread_->StopAll(); }

void Web::WaitUntilAnyRequestEnds(Seconds timeout) {
  std::unique_lock lock(transferMutex);
  int runningBefore = runningTransferCount;
  if (runningBefore) transferEnded.wait_for(lock, timeout, [&] { return runningTransferCount != runningBefore; });
}

namespace {
std::unique_ptr<WebTransfer> MakeTransfer(const std::string& url, Seconds totalTimeout) {
  auto transfer = std::make_unique<WebTransfer>();
  transfer->url = url;
  transfer->timeout = totalTimeout;
  return transfer;
}

std::string EscapeForUrl(const std::string& text) {
  std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), curl_free);
  return escaped.get();
}
}  // namespace

WebRequest Web::Get(const std::string& url, Seconds totalTimeout) {
  return WebRequest(MakeTransfer(url, totalTimeout));
}

WebRequest Web::PostJson(const std::string& url, std::string text, Seconds totalTimeout) {
  auto transfer = MakeTransfer(url, totalTimeout);
  transfer->isPost = true;
  transfer->requestBody = std::move(text);
  return WebRequest(std::move(transfer)).Header("Content-Type", "application/json");
}

WebRequest Web::PostForm(const std::string& url, const FormFields& fields, Seconds totalTimeout) {
  auto transfer = MakeTransfer(url, totalTimeout);
  transfer->isPost = true;
  for (auto& [name, value] : fields) {
    if (!transfer->requestBody.empty()) transfer->requestBody += '&';
    transfer->requestBody += EscapeForUrl(name) + '=' + EscapeForUrl(value);
  }
  return WebRequest(std::move(transfer));
}

WebRequest Web::PostMultipartForm(const std::string& url, const std::vector<FormPart>& parts, Seconds totalTimeout) {
  auto transfer = MakeTransfer(url, totalTimeout);
  transfer->isPost = true;
  std::random_device random;
  std::string boundary = "----";  // so long and random that no part contains it
  for (int i = 0; i < 4; ++i) boundary += std::to_string(random());
  auto quoted = [](const std::string& text) {
    std::string escaped = "\"";
    for (char c : text) {
      if (c == '"' || c == '\r' || c == '\n') {
        escaped += EscapeForUrl({c});
      } else {
        escaped += c;
      }
    }
    return escaped + '"';
  };
  for (auto& part : parts) {
    transfer->requestBody += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + quoted(part.name);
    if (!part.fileName.empty()) transfer->requestBody += "; filename=" + quoted(part.fileName);
    if (!part.contentType.empty()) transfer->requestBody += "\r\nContent-Type: " + part.contentType;
    transfer->requestBody += "\r\n\r\n" + part.value + "\r\n";
  }
  transfer->requestBody += "--" + boundary + "--";
  return WebRequest(std::move(transfer)).Header("Content-Type", "multipart/form-data; boundary=" + boundary);
}

}  // namespace engine
