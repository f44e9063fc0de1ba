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
std::mutex mutex;  // of all that both threads touch
std::condition_variable ended;
int running = 0;

struct FreeList {
  void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
}  // namespace

struct WebTransfer {
  // Settled before it is sent.
  std::string url, form;
  bool isPost = false;
  Seconds patience{};
  size_t most = 16'000'000;
  std::unique_ptr<curl_slist, FreeList> headers;
  std::string refused;  // why it will not be sent

  // Guarded by the mutex.
  bool hasBegun = false, isOver = false;
  WebReply reply;

  std::atomic<float> progress = 0;
  std::atomic<bool> isWanted = true;
  std::string received;  // the network's thread writes it

  void End(WebReply how) {  // the first one counts
    std::lock_guard lock(mutex);
    if (std::exchange(isOver, true)) return;
    reply = std::move(how);
    if (hasBegun) --running;
    ended.notify_all();
  }
  void Stop() {
    End({.error = "stopped"});
    isWanted = false;
  }
};

// ---- the network's thread -----------------------------------------------------------------------
class Web::Line {
 public:
  Line() : multi_(curl_multi_init()) {}
  ~Line() {
    StopAll();
    ends_ = true;
    Wake();
    if (thread_.joinable()) thread_.join();
    curl_multi_cleanup(multi_);
  }

  void Send(std::shared_ptr<WebTransfer> transfer) {
    {
      std::lock_guard lock(mutex);
      ++running;
      transfer->hasBegun = true;
      fresh_.push_back(transfer);
    }
    std::erase_if(sent_, [](auto& sent) { return sent.expired(); });
    sent_.push_back(transfer);
    if (!thread_.joinable()) thread_ = std::thread([this] { Run(); });
    Wake();
  }
  void Wake() { curl_multi_wakeup(multi_); }
  void StopAll() {
    for (auto& sent : sent_) {
      if (auto transfer = sent.lock()) transfer->Stop();
    }
    Wake();
  }

 private:
  void Run() {
    while (!ends_) {
      for (auto& transfer : TakeFresh()) Begin(transfer);
      for (auto at = active_.begin(); at != active_.end();) {
        auto next = std::next(at);
        if (!at->second->isWanted) Remove(at);
        at = next;
      }
      int left = 0;
      curl_multi_perform(multi_, &left);
      while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      }
      constexpr int longest = 60'000;  // ms; it wakes for whatever happens
      curl_multi_poll(multi_, nullptr, 0, longest, nullptr);
    }
    while (!active_.empty()) Remove(active_.begin());
  }

  std::vector<std::shared_ptr<WebTransfer>> TakeFresh() {
    std::lock_guard lock(mutex);
    return std::exchange(fresh_, {});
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
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer->form.size()));
      set(CURLOPT_POSTFIELDS, transfer->form.c_str());
    }
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(transfer->patience.count() * 1000));
    set(CURLOPT_CONNECTTIMEOUT, 15L);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, 30L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // the app's end does not wait for a name server
    set(CURLOPT_WRITEFUNCTION, &Line::Receive);
    set(CURLOPT_WRITEDATA, transfer.get());
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &Line::Tell);
    set(CURLOPT_XFERINFODATA, transfer.get());
    active_[curl] = transfer;
    curl_multi_add_handle(multi_, curl);
  }

  static size_t Receive(char* bytes, size_t, size_t size, void* to) {
    auto& transfer = *static_cast<WebTransfer*>(to);
    if (transfer.received.size() + size > transfer.most) return 0;  // ends it
    transfer.received.append(bytes, size);
    return size;
  }
  static int Tell(void* to, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    if (total > 0) static_cast<WebTransfer*>(to)->progress = static_cast<float>(now) / static_cast<float>(total);
    return 0;
  }

  void Finish(CURL* curl, CURLcode result) {
    auto at = active_.find(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    std::string error = result == CURLE_OK ? "" : curl_easy_strerror(result);  // names no address
    if (result == CURLE_WRITE_ERROR) error = "more than " + std::to_string(at->second->most) + " bytes";
    at->second->End({static_cast<int>(status), std::move(at->second->received), std::move(error)});
    Remove(at);
  }

  using Active = std::map<CURL*, std::shared_ptr<WebTransfer>>;
  void Remove(Active::iterator at) {
    curl_multi_remove_handle(multi_, at->first);
    curl_easy_cleanup(at->first);
    active_.erase(at);
  }

  CURLM* multi_;
  std::thread thread_;  // from the first request on
  std::atomic<bool> ends_ = false;
  std::vector<std::weak_ptr<WebTransfer>> sent_;
  std::vector<std::shared_ptr<WebTransfer>> fresh_;  // guarded by the mutex
  Active active_;                                    // the thread's own
};

// ---- requests -----------------------------------------------------------------------------------
WebRequest::WebRequest(std::unique_ptr<WebTransfer> transfer) : transfer_(std::move(transfer)) {}

WebRequest::~WebRequest() {
  if (transfer_ && !IsOver()) Stop();
}

WebRequest&& WebRequest::Header(const std::string& name, const std::string& value) {
  std::string line = value.empty() ? name + ";" : name + ": " + value;  // this is how curl sends an empty one
  auto isControl = [](unsigned char letter) { return letter < ' ' || letter == 0x7f; };
  if (std::ranges::any_of(line, isControl)) {
    transfer_->refused = "the header " + name + " holds control characters";
  } else {
    transfer_->headers.reset(curl_slist_append(transfer_->headers.release(), line.c_str()));
  }
  return std::move(*this);
}

WebRequest&& WebRequest::Most(size_t bytes) {
  transfer_->most = bytes;
  return std::move(*this);
}

void WebRequest::Begin() {
  if (transfer_->hasBegun || IsOver()) return;
  if (transfer_->refused.empty()) {
    Web::current->line_->Send(transfer_);
  } else {
    transfer_->End({.error = transfer_->refused});
  }
}

bool WebRequest::IsOver() {
  std::lock_guard lock(mutex);
  return transfer_->isOver;
}

WebReply WebRequest::Result() {
  std::lock_guard lock(mutex);
  return std::move(transfer_->reply);
}

float WebRequest::Progress() const { return transfer_->progress; }

void WebRequest::Stop() {
  transfer_->Stop();
  if (Web::current) Web::current->line_->Wake();
}

// ---- the web ------------------------------------------------------------------------------------
Web::Web() {
  static const CURLcode isReady = curl_global_init(CURL_GLOBAL_ALL);
  if (isReady != CURLE_OK) throw std::runtime_error("no web: libcurl does not start");
  line_ = std::make_unique<Line>();
  current = this;
}

Web::~Web() {
  if (current == this) current = nullptr;
}

void Web::StopAll() { current->line_->StopAll(); }

void Web::AwaitAnswer(Seconds patience) {
  std::unique_lock lock(mutex);
  int before = running;
  if (before) ended.wait_for(lock, patience, [&] { return running != before; });
}

namespace {
std::unique_ptr<WebTransfer> Prepare(const std::string& url, Seconds patience) {
  auto transfer = std::make_unique<WebTransfer>();
  transfer->url = url;
  transfer->patience = patience;
  return transfer;
}

std::string Escape(const std::string& text) {
  std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), curl_free);
  return escaped.get();
}
}  // namespace

WebRequest Web::Get(const std::string& url, Seconds patience) { return WebRequest(Prepare(url, patience)); }

WebRequest Web::PostForm(const std::string& url, const Fields& fields, Seconds patience) {
  auto transfer = Prepare(url, patience);
  transfer->isPost = true;
  for (auto& [name, value] : fields) {
    if (!transfer->form.empty()) transfer->form += '&';
    transfer->form += Escape(name) + '=' + Escape(value);
  }
  return WebRequest(std::move(transfer));
}

WebRequest Web::PostParts(const std::string& url, const std::vector<WebPart>& parts, Seconds patience) {
  auto transfer = Prepare(url, patience);
  transfer->isPost = true;
  std::random_device random;
  std::string border = "----";  // so long that it stands in no part
  for (int i = 0; i < 4; ++i) border += std::to_string(random());
  auto quoted = [](const std::string& text) {
    std::string safe = "\"";
    for (char letter : text) {
      if (letter == '"' || letter == '\r' || letter == '\n') {
        safe += Escape({letter});
      } else {
        safe += letter;
      }
    }
    return safe + '"';
  };
  for (auto& part : parts) {
    transfer->form += "--" + border + "\r\nContent-Disposition: form-data; name=" + quoted(part.name);
    if (!part.fileName.empty()) transfer->form += "; filename=" + quoted(part.fileName);
    if (!part.type.empty()) transfer->form += "\r\nContent-Type: " + part.type;
    transfer->form += "\r\n\r\n" + part.value + "\r\n";
  }
  transfer->form += "--" + border + "--";
  return WebRequest(std::move(transfer)).Header("Content-Type", "multipart/form-data; boundary=" + border);
}

}  // namespace engine
