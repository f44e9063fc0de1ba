// Serves clients on two ports: game connections over TCP or WebSocket, and HTTP. The portal accepts connections from
// this machine only, because tokens are not encrypted. LanServer can also accept other machines.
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
  std::string method, path, query, body;  // path and query are still URL-encoded
  std::vector<std::pair<std::string, std::string>> headers = {};
  std::string clientAddress = {};                   // IP address
  std::string Header(std::string_view name) const;  // ignores upper and lower case; empty if there is no such header
};
struct HttpResponse {
  int status = 200;
  std::string body;
  std::string contentType = "application/json";
  // For slow work that the response depends on, such as hashing a password. If backgroundWork is set, it runs on a
  // second thread before anything is sent.
  std::function<void()> backgroundWork = {};
  // Called on the server's thread after backgroundWork. The response that it returns is sent instead of this one.
  std::function<HttpResponse()> makeResponseAfterWork = {};
  std::vector<std::pair<std::string, std::string>> headers = {};  // replace the usual headers of the same name
};

class SocketServer {
 public:
  using ConnectionId = uint64_t;                                        // identifies a game connection; never reused
  using SendHttpResponse = std::function<void(HttpResponse response)>;  // call it once, now or later

  static constexpr int noHttpPort = -1;
  // Port 0 picks a free port. `httpPort` can be noHttpPort.
  SocketServer(int gamePort, int httpPort, bool acceptsOtherMachines = false);
  ~SocketServer();
  int GamePort() const;
  int HttpPort() const;  // must not be called if the server was created with noHttpPort

  // ---- callbacks, called within Poll and WaitUntilPollIsNeeded
  std::function<void(ConnectionId)> onConnectionOpened;
  std::function<void(ConnectionId, std::string_view bytes)> onBytesReceived;
  // Called when the client or CloseAfterSending has closed the connection, or after an error.
  std::function<void(ConnectionId)> onConnectionClosed;
  std::function<void(const HttpRequest&, SendHttpResponse)> onHttpRequest;

  // ---- the event loop
  void Poll();  // handles waiting events, for a few ms at most
  // Waits for an event for at most `maxWaitSeconds`, and handles it. Call Poll after it, because received data waits
  // for Poll.
  void WaitUntilPollIsNeeded(double maxWaitSeconds);

  // Runs `work`, which must not throw, on a second thread, one task after the other. Then calls `onDone` within Poll or
  // WaitUntilPollIsNeeded.
  void RunInBackground(std::function<void()> work, std::function<void()> onDone);
  // Limits how long it may take to receive an HTTP request, to send its response, and to send the last data before
  // a connection is closed.
  double maxTransferSeconds = 15;

  // Disconnects the client if it reads so slowly that more than 1 MB is still unsent.
  void Send(ConnectionId connectionId, std::string bytes);
  void CloseAfterSending(ConnectionId connectionId);
  bool IsOpen(ConnectionId connectionId) const;  // also false while the last data before the close is sent
  // Call it in onBytesReceived. Nothing more is read from the client for this long.
  void PauseReading(ConnectionId connectionId, double seconds);
  std::string AddressOf(ConnectionId connectionId) const;  // IP address; empty if the connection is closed
  bool acceptsGameConnections = true;                      // if false, new ones are closed immediately

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
