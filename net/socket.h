// One connection to the game server, over TCP or WebSocket.
//
// The caller uses NexlowSocket. Its transport transfers the bytes.
#pragma once
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "net/frame.h"

namespace boost::asio {
class io_context;
}

namespace plazio {

// Passes a connection's events to the caller's thread. The transport may report them on any thread.
class SocketEvents {
 public:
  void ReportConnected();
  // If there are too many unread bytes, drops all of them and reports the end instead.
  void ReportReceived(std::string_view bytes);
  void ReportEnd(std::string error);  // error is empty if the server closed the connection

 private:
  friend class NexlowSocket;
  std::atomic<bool> isConnected_ = false;
  std::atomic<bool> hasUnreadEvents_ = false;
  std::mutex mutex_;  // protects the members below
  bool wasEverConnected_ = false;
  std::string unreadBytes_;
  std::optional<std::string> endReason_;
};

// The TCP or WebSocket connection that NexlowSocket uses. The caller's thread calls its methods, which don't block.
class INexlowSocket {
 public:
  virtual ~INexlowSocket() = default;
  virtual void Connect(const std::string& ip, int port) = 0;  // `ip` can also be a host name or a URL
  virtual void Send(std::string_view frame) = 0;              // must only be called after ReportConnected
  virtual void Close() = 0;                                   // must be the last call; may drop unsent bytes
};
using SocketEventsPtr = std::shared_ptr<SocketEvents>;
std::shared_ptr<INexlowSocket> MakeTcpSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events);

// A connection as its caller sees it. The destructor closes it.
class NexlowSocket {
 public:
  // Starts to connect to an IP address or host name by TCP, or by WebSocket if `ip` contains "ws://" or "wss://".
  NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port);
  ~NexlowSocket() { transport_->Close(); }
  NexlowSocket(const NexlowSocket&) = delete;

  bool IsConnected() const { return events_->isConnected_; }      // changes immediately, without Poll
  void Send(std::string_view frame) { transport_->Send(frame); }  // only after IsConnected was true

  // Passes newly received bytes to `parser`, and returns whether there were any. Also updates `wasEverConnected` and
  // `endReason`.
  bool Poll();

  PacketParser parser;            // returns the received frames to the caller
  bool wasEverConnected = false;  // as of the last Poll; stays true after the connection ends
  // Has a value when the connection is lost or could not be established: the error, or "" if the server closed it.
  std::optional<std::string> endReason;

 private:
  SocketEventsPtr events_ = std::make_shared<SocketEvents>();
  std::shared_ptr<INexlowSocket> transport_;
  std::string reusableBuffer_;  // a member so that its memory is reused
};

}  // namespace plazio
