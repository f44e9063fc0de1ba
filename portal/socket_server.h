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
struct HttpResponse {
  int status = 200;
  std::string body;
  std::string type = "application/json";
  // What takes long, as to hash a password, is done beside the loop. Then comes the answer; the rest of this one is
  // empty.
  std::function<void()> backgroundWork = {};
  std::function<HttpResponse()> makeResponse = {};
  std::vector<std::pair<std::string, std::string>> headers = {};  // further ones, or others than usual
};

class SocketServer {
 public:
  using ConnectionId = uint64_t;                                      // a client's connection; no number is used twice
  using SendHttpResponse = std::function<void(HttpResponse answer)>;  // once, now or later

  // Port 0 takes a free one. Nothing happens outside of Poll and Wait.
  static constexpr int noPort = -1;
  SocketServer(int gamePort, int httpPort, bool isForNetwork = false);
  ~SocketServer();
  int GamePort() const;
  int HttpPort() const;

  std::function<void(ConnectionId)> opened;
  std::function<void(ConnectionId, std::string_view bytes)> received;
  std::function<void(ConnectionId)> closed;  // however it ended, also by Close
  std::function<void(const HttpRequest&, SendHttpResponse)> httpRequested;

  void Poll();                // handles what is ready, but not so much that other things due would wait
  void Wait(double seconds);  // for something to be ready, at most so long, and handles it

  // Runs the work on a thread of its own, one after the other, and what follows in Poll or Wait.
  void RunInBackground(std::function<void()> work, std::function<void()> then);
  double timeoutSeconds = 15;  // seconds for a web request to come, and for the last that is sent to be taken

  void Send(ConnectionId line, std::string bytes);
  void Close(ConnectionId line);                  // when all that was sent is on its way
  void Pause(ConnectionId line, double seconds);  // what it sends meanwhile waits at its end
  std::string AddressOf(ConnectionId line) const;
  bool acceptsConnections = true;  // off: whoever connects is refused at once

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
