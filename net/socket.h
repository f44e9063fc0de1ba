// One connection to the game server, over TCP or WebSocket.
//
// The transport runs on the I/O thread and only transfers bytes. NexlowSocket is the interface for the caller's thread.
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

// What a transport reports to the caller's thread. Both threads may use it at the same time.
class SocketEvents {
 public:
  // Called on the I/O thread.
  void ReportConnected();
  void ReportReceived(std::string_view bytes);
  void ReportEnd(std::string error);  // error is empty if the server closed the connection

 private:
  friend class NexlowSocket;
  std::atomic<bool> isConnected_ = false;
  std::atomic<bool> hasUnreadEvents_ = false;
  std::mutex mutex_;  // protects the members below
  bool wasConnected_ = false;
  std::string unreadBytes_;  // received, but not taken over by Poll yet
  std::optional<std::string> endReason_;
};

class INexlowSocket {  // the interface of a transport; called from the caller's thread
 public:
  virtual ~INexlowSocket() = default;
  virtual void Connect(const std::string& ip, int port) = 0;
  virtual void Send(std::string_view frame) = 0;  // only after Connected was reported
  virtual void Close() = 0;                       // must be the last call
};
using SocketEventsPtr = std::shared_ptr<SocketEvents>;
std::shared_ptr<INexlowSocket> MakeTcpSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events);

class NexlowSocket {
 public:
  // Starts to connect: by WebSocket if the address begins with "ws://" or "wss://", otherwise by TCP to an IP address
  // or host name.
  NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port);
  ~NexlowSocket() { transport_->Close(); }
  NexlowSocket(const NexlowSocket&) = delete;

  bool IsConnected() const { return events_->isConnected_; }
  void Send(std::string_view frame) { transport_->Send(frame); }

  // Takes over what the transport has reported since the last call, and updates the three members below. Returns
  // whether any bytes were received.
  bool Poll();
  PacketParser parser;
  bool wasConnected = false;             // the connect has succeeded, so the end is a disconnect and no failed connect
  std::optional<std::string> endReason;  // set when the connection is over; empty if the server closed it

 private:
  SocketEventsPtr events_ = std::make_shared<SocketEvents>();
  std::shared_ptr<INexlowSocket> transport_;
  std::string newBytes_;  // kept between calls so that its memory is used again
};

}  // namespace plazio
