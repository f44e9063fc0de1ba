// One connection to the game server, over TCP or WebSocket.
//
// The caller uses NexlowSocket. Its transport transfers the bytes, mostly on the I/O thread.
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

// Passes a connection's events from the I/O thread to the caller's thread: that it is established, that bytes have
// arrived, and that it has ended. Both threads may use this object at the same time.
class SocketEvents {
 public:
  // Called on the I/O thread.
  void ReportConnected();
  void ReportReceived(std::string_view bytes);  // reports the end instead if there are too many unread bytes
  void ReportEnd(std::string error);            // error is empty if the server closed the connection

 private:
  friend class NexlowSocket;
  std::atomic<bool> isConnected_ = false;
  std::atomic<bool> hasUnreadEvents_ = false;
  std::mutex mutex_;                      // protects the members below
  bool wasEverConnected_ = false;         // the connection was established; it may have ended by now
  std::string unreadBytes_;               // received since the last Poll
  std::optional<std::string> endReason_;  // as in NexlowSocket::endReason
};

// A transport: the TCP or WebSocket connection that NexlowSocket uses. Its methods are called on the caller's thread.
class INexlowSocket {
 public:
  virtual ~INexlowSocket() = default;
  virtual void Connect(const std::string& ip, int port) = 0;  // `ip` can also be a host name or a URL
  virtual void Send(std::string_view frame) = 0;              // must only be called after ReportConnected
  virtual void Close() = 0;                                   // must be the last call
};
using SocketEventsPtr = std::shared_ptr<SocketEvents>;
std::shared_ptr<INexlowSocket> MakeTcpSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events);

// A connection, as its caller sees it. The constructor starts to connect, and the destructor closes the connection.
class NexlowSocket {
 public:
  // Starts to connect to an IP address or host name by TCP, or by WebSocket if `ip` begins with "ws://" or "wss://".
  NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port);
  ~NexlowSocket() { transport_->Close(); }
  NexlowSocket(const NexlowSocket&) = delete;

  bool IsConnected() const { return events_->isConnected_; }      // can change at any time, also between two Polls
  void Send(std::string_view frame) { transport_->Send(frame); }  // must only be called while connected

  // Updates `wasEverConnected` and `endReason`, and passes all newly received bytes to `parser`. Returns whether there
  // were any.
  bool Poll();

  PacketParser parser;            // the caller takes the received frames from it
  bool wasEverConnected = false;  // the connection was established; it may be lost by now
  // Has a value when the connection is lost or could not be established: the error, or "" if the server closed it.
  std::optional<std::string> endReason;

 private:
  SocketEventsPtr events_ = std::make_shared<SocketEvents>();
  std::shared_ptr<INexlowSocket> transport_;
  std::string receiveBuffer_;  // kept between calls so that its memory is used again
};

}  // namespace plazio
