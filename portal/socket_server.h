// Serves clients on two ports: game connections over TCP or WebSocket, and HTTP. The portal accepts connections from
// this machine only, because tokens are not encrypted.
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
  std::string clientAddress = {};                   // the client's IP address
  std::string Header(std::string_view name) const;  // ignores case; empty if there is none
};
struct HttpResponse {
  int status = 200;
  std::string body;
  std::string contentType = "application/json";
  // For slow work, such as hashing a password. If set, it runs in the background; then the response of makeResponse is
  // sent instead of this one.
  std::function<void()> backgroundWork = {};
  std::function<HttpResponse()> makeResponse = {};
  std::vector<std::pair<std::string, std::string>> headers = {};  // added to the usual ones, or replacing them
};

class SocketServer {
 public:
  using ConnectionId = uint64_t;                                      // of a game connection; never reused
  using SendHttpResponse = std::function<void(HttpResponse answer)>;  // call it once, now or later

  // Port 0 picks a free port; httpPort may be noPort. `isForNetwork` also accepts connections from other machines.
  // All callbacks are called within Poll and Wait.
  static constexpr int noPort = -1;
  SocketServer(int gamePort, int httpPort, bool isForNetwork = false);
  ~SocketServer();
  int GamePort() const;
  int HttpPort() const;

  std::function<void(ConnectionId)> onConnectionOpened;
  std::function<void(ConnectionId, std::string_view bytes)> onBytesReceived;
  std::function<void(ConnectionId)> onConnectionClosed;  // for whatever reason, also by Close
  std::function<void(const HttpRequest&, SendHttpResponse)> onHttpRequest;

  void Poll();                // handles waiting events, for a few ms at most
  void Wait(double seconds);  // waits for the next event, at most this long, and handles it

  // Runs `work` on a second thread, one task after the other, then calls `then` within Poll or Wait.
  void RunInBackground(std::function<void()> work, std::function<void()> then);
  // The limit for receiving an HTTP request, for sending its response, and for sending the last data after Close.
  double timeoutSeconds = 15;

  void Send(ConnectionId line, std::string bytes);
  void Close(ConnectionId line);                         // after everything passed to Send has been sent
  void PauseReading(ConnectionId line, double seconds);  // reads nothing from the client for this long
  std::string AddressOf(ConnectionId line) const;
  bool acceptsConnections = true;  // false: new game connections are closed at once

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
