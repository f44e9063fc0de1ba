// The portal's two ports: game lines, over TCP or WebSocket, and HTTP. Loopback only, because tokens travel in the
// clear. Others that serve lines may open them to their network, and need no HTTP.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace plazio {

struct HttpRequest {
  std::string method, path, query, body;
  std::vector<std::pair<std::string, std::string>> headers = {};
  std::string address = {};                         // where it comes from
  std::string Header(std::string_view name) const;  // in any case; empty when there is none
};
struct HttpAnswer {
  int status = 200;
  std::string body;
  std::string type = "application/json";
  // What takes long, as to hash a password, is done beside the loop. Then comes the answer; the rest of this one is
  // empty.
  std::function<void()> beside = {};
  std::function<HttpAnswer()> then = {};
  std::vector<std::pair<std::string, std::string>> headers = {};  // further ones, or others than usual
};

class Doors {
 public:
  using Line = uint64_t;                                     // a client's connection; no number is used twice
  using Answering = std::function<void(HttpAnswer answer)>;  // once, now or later

  // Port 0 takes a free one. Nothing happens outside of Poll and Wait.
  static constexpr int none = -1;
  Doors(int gamePort, int httpPort, bool isForNetwork = false);
  ~Doors();
  int GamePort() const;
  int HttpPort() const;

  std::function<void(Line)> opened;
  std::function<void(Line, std::string_view bytes)> received;
  std::function<void(Line)> closed;  // however it ended, also by Close
  std::function<void(const HttpRequest&, Answering)> asked;

  void Poll();                // handles what is ready, but not so much that other things due would wait
  void Wait(double seconds);  // for something to be ready, at most so long, and handles it

  // Runs the work on a thread of its own, one after the other, and what follows in Poll or Wait.
  void Beside(std::function<void()> work, std::function<void()> then);
  double patience = 15;  // seconds for a web request to come, and for the last that is sent to be taken

  void Send(Line line, std::string bytes);
  void Close(Line line);                  // when all that was sent is on its way
  void Pause(Line line, double seconds);  // what it sends meanwhile waits at its end
  std::string AddressOf(Line line) const;
  bool isOpen = true;  // off: whoever connects is refused at once

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

}  // namespace plazio
