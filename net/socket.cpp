#include "net/socket.h"

namespace plazio {

constexpr size_t maxUnread = 4 * maxBodySize;  // bytes: a caller who sleeps longer than this is better off reconnecting

void SocketEvents::Connected() {
  const std::lock_guard lock(mutex_);
  wasConnected_ = true;
  isConnected_ = true;
  hasNews_ = true;
}

void SocketEvents::Received(std::string_view bytes) {
  std::unique_lock lock(mutex_);
  if (end_) return;
  if (bytes_.size() + bytes.size() > maxUnread) {
    lock.unlock();
    Ended("more was received than is read");
    return;
  }
  bytes_ += bytes;
  hasNews_ = true;
}

void SocketEvents::Ended(std::string error) {
  const std::lock_guard lock(mutex_);
  if (!end_) end_ = std::move(error);
  isConnected_ = false;
  hasNews_ = true;
}

NexlowSocket::NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port) {
  const auto make = ip.find("wss://") != ip.npos  ? MakeSecureWebSocket
                    : ip.find("ws://") != ip.npos ? MakeWebSocket
                                                  : MakeTcpSocket;
  transport_ = make(io, events_);
  transport_->Connect(ip, port);
}

bool NexlowSocket::Look() {
  if (!events_->hasNews_) return false;
  events_->hasNews_ = false;
  bytes_.clear();
  {
    const std::lock_guard lock(events_->mutex_);
    bytes_.swap(events_->bytes_);
    isConnectInit = events_->wasConnected_;
    end = events_->end_;
  }
  received.Receive(bytes_);
  return !bytes_.empty();
}

}  // namespace plazio
