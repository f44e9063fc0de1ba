// A small web server on this machine, for tests. It sends exactly what the test tells it to, even an invalid response.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct TestRequest {
  std::string method, path;  // the path includes the query
  std::string head;          // the request line and the headers
  std::string body;
};

class TestWebServer {
 public:
  // Returns the response to a request, byte for byte. If it ends with `keepOpenSuffix`, the connection stays open, but
  // nothing more is sent. Called on the server's threads, for one request at a time.
  using Handler = std::function<std::string(const TestRequest&)>;
  static constexpr std::string_view keepOpenSuffix = "\xff\xff";
  enum Protocol { Http, UntrustedHttps };  // UntrustedHttps: no client trusts the certificate
  explicit TestWebServer(Handler handler, Protocol protocol = Http);
  ~TestWebServer();

  std::string url;  // "http://127.0.0.1:43210", to be followed by a path
  // Each of the additional header lines ends with "\r\n".
  static std::string MakeResponse(const std::string& body, const std::string& status = "200 OK",
                                  const std::string& headerLines = "");

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
