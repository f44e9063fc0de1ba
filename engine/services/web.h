// Requests to web servers. They run on their own thread, so no frame waits for the network.
//
//   WebResponse response = co_await Web::Get(url, 5s).Header("Authorization", "Bearer " + token);
//   if (response) Show(response.body);
//
// A routine can show the progress:
//
//   auto request = Web::Get(url);
//   request.Begin();
//   while (!request.IsOver()) {
//     gauge_->value = request.DownloadProgress();
//     co_await NextFrame();
//   }
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

struct WebResponse {
  int status = 0;               // HTTP status; 0 if there was no response
  std::string body{};           // also set if the status is an error
  std::string transferError{};  // why the response is missing or incomplete; empty if only the status is an error
  explicit operator bool() const { return transferError.empty() && status >= 200 && status < 300; }
};

struct FormPart {  // a field or a file of a multipart form
  std::string name;
  std::string value;             // the field's text, or the file's bytes
  std::string fileName = {};     // empty for a field
  std::string contentType = {};  // such as "image/png"
};

struct WebTransfer;

class WebRequest : public Wait {  // destroying it cancels the request; so does ending a routine that waits for it
 public:
  explicit WebRequest(std::unique_ptr<WebTransfer> transfer);
  WebRequest(WebRequest&&) = default;
  ~WebRequest() override;

  // If the header contains control characters, the request fails and is not sent.
  WebRequest&& Header(const std::string& name, const std::string& value);
  WebRequest&& MaxResponseBytes(size_t bytes);  // the default is 16 MB

  void Begin() override;  // called by co_await
  bool IsOver() override;
  WebResponse Result();            // call it once, when the request is over
  float DownloadProgress() const;  // 0 to 1; stays 0 if the server does not report the size
  void Stop();                     // cancels the request, which then fails

 private:
  std::shared_ptr<WebTransfer> transfer_;
};

// Creates requests. A request is sent when a routine waits for it, or by its Begin. With a `totalTimeout` of 0, a
// request may last as long as data arrives. Certificates are checked. Redirects are followed only to http and https.
// Requests are never logged.
class Web {
 public:
  Web();
  ~Web();
  static inline Web* current = nullptr;

  static WebRequest Get(const std::string& url, Seconds totalTimeout = 0s);
  static WebRequest PostJson(const std::string& url, std::string text, Seconds totalTimeout = 0s);
  using FormFields = std::vector<std::pair<std::string, std::string>>;
  static WebRequest PostForm(const std::string& url, const FormFields& fields, Seconds totalTimeout = 0s);
  static WebRequest PostMultipartForm(const std::string& url, const std::vector<FormPart>& parts,
                                      Seconds totalTimeout = 0s);
  static void StopAll();  // cancels the running requests, which then fail

  // For tests, whose frames take no real time. Returns immediately if no request is running.
  static void WaitUntilAnyRequestEnds(Seconds timeout);

 private:
  friend class WebRequest;
  class NetworkThread;
  std::unique_ptr<NetworkThread> networkThread_;
};

}  // namespace engine
