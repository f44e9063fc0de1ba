// One connection to the game server, over TCP or WebSocket.
//
// Its transport works on the I/O thread and only moves bytes; NexlowSocket is the caller's side of it.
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

// What a transport reports. All that both threads touch.
class SocketEvents {
 public:
  // Called on the I/O thread.
  void Connected();
  void Received(std::string_view bytes);
  void Ended(std::string error);  // empty: the other side closed

 private:
  friend class NexlowSocket;
  std::atomic<bool> isConnected_ = false;
  std::atomic<bool> hasUnreadEvents_ = false;
  std::mutex mutex_;  // of the rest
  bool wasConnected_ = false;
  std::string unreadBytes_;  // not yet looked at
  std::optional<std::string> endReason_;
};

class INexlowSocket {  // a transport; told what to do by the caller's thread
 public:
  virtual ~INexlowSocket() = default;
  virtual void Connect(const std::string& ip, int port) = 0;
  virtual void Send(std::string_view frame) = 0;  // only once connected
  virtual void Close() = 0;                       // last
};
using SocketEventsPtr = std::shared_ptr<SocketEvents>;
std::shared_ptr<INexlowSocket> MakeTcpSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events);
std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events);

class NexlowSocket {
 public:
  // Starts to connect: by WebSocket to an address with "ws://" or "wss://", else by TCP to an IP address or a host.
  NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port);
  ~NexlowSocket() { transport_->Close(); }
  NexlowSocket(const NexlowSocket&) = delete;

  bool IsConnected() const { return events_->isConnected_; }
  void Send(std::string_view frame) { transport_->Send(frame); }

  // Takes over what was reported since the last look: `received` may have more frames, and these may have changed.
  // Answers whether any byte came.
  bool Poll();
  PacketParser parser;
  bool wasConnected = false;             // the connection was made: its end is a disconnect, not a failed connect
  std::optional<std::string> endReason;  // it is over; the text is empty when the other side closed

 private:
  SocketEventsPtr events_ = std::make_shared<SocketEvents>();
  std::shared_ptr<INexlowSocket> transport_;
  std::string newBytes_;  // between looks: storage to be used again
};

}  // namespace plazio
