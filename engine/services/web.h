// Requests to web servers. A thread of its own talks to the network, so that no frame waits for it.
//
//   WebReply reply = co_await Web::Get(url, 5s).Header("Authorization", "Bearer " + token);
//   if (reply) Show(reply.body);
//
// To show how far it is, a routine keeps the request and asks it each frame:
//
//   auto request = Web::Get(url);
//   for (request.Begin(); !request.IsOver(); co_await NextFrame()) gauge_->value = request.Progress();
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

struct WebResponse {
  int status = 0;       // 200, 404; 0 when there was no answer
  std::string body{};   // of a bad status too
  std::string error{};  // of the network: why there was no answer, or not all of it
  explicit operator bool() const { return error.empty() && status >= 200 && status < 300; }
};

struct FormPart {  // of a form that carries files
  std::string name, value;
  std::string fileName = {}, type = {};  // "photo.png", "image/png"
};

struct WebTransfer;

class WebRequest : public Wait {  // who destroys it gives it up, and so does the end of a routine that waits for it
 public:
  explicit WebRequest(std::unique_ptr<WebTransfer> transfer);
  WebRequest(WebRequest&&) = default;
  ~WebRequest() override;

  // A value with control characters is refused: the request ends with an error, and nothing is sent.
  WebRequest&& Header(const std::string& name, const std::string& value);
  WebRequest&& MaxBodyBytes(size_t bytes);  // of the body, instead of 16 MB

  void Begin() override;  // co_await does it
  bool IsOver() override;
  WebResponse Result();    // once it is over
  float Progress() const;  // 0 to 1
  void Stop();             // it ends with an error

 private:
  std::shared_ptr<WebTransfer> transfer_;
};

class Web {
 public:
  Web();
  ~Web();
  static inline Web* current = nullptr;

  // Patience is for the whole request. Without any it may last as long as something arrives. Certificates are checked,
  // redirects are followed to web servers only, and nothing of a request is logged.
  static WebRequest Get(const std::string& url, Seconds patience = 0s);
  static WebRequest PostJson(const std::string& url, std::string text, Seconds patience = 0s);
  using Fields = std::vector<std::pair<std::string, std::string>>;
  static WebRequest PostForm(const std::string& url, const Fields& fields, Seconds patience = 0s);
  static WebRequest PostParts(const std::string& url, const std::vector<FormPart>& parts, Seconds patience = 0s);
  static void StopAll();

  // For tests, whose frames take no time: waits until a request is over, if any runs.
  static void WaitForResponse(Seconds timeout);

 private:
  friend class WebRequest;
  class NetworkThread;
  std::unique_ptr<NetworkThread> networkThread_;
};

}  // namespace engine
