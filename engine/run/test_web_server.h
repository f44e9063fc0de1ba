// A small web server on this machine, for tests: it says what it is told, however wrong.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct TestRequest {
  std::string method, path;
  std::string head;  // all lines of it
  std::string body;
};

class TestWebServer {
 public:
  // The answer to a request, byte for byte. Where it ends with `hold`, the line stays open and nothing more comes.
  // It is asked on threads of the server, one request at a time.
  using Handler = std::function<std::string(const TestRequest&)>;
  static constexpr std::string_view keepOpen = "\xff\xff";
  enum Kind { Plain, Secure };  // with a certificate that nobody trusts
  explicit TestWebServer(Handler answer, Kind kind = Plain);
  ~TestWebServer();

  std::string url;  // "http://127.0.0.1:43210", to be followed by a path
  static std::string MakeResponse(const std::string& body, const std::string& status = "200 OK",
                                  const std::string& head = "");

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
