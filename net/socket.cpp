#include "net/socket.h"

namespace plazio {

// Closing the connection also drops all unread bytes. A client that has not read for so long should reconnect instead
// of handling all of these messages.
constexpr size_t maxUnreadBytesBeforeClose = 4 * maxReceivedBodyBytes;

void SocketEvents::ReportConnected() {
  const std::lock_guard lock(mutex_);
  wasEverConnected_ = true;
  isConnected_ = true;
  hasUnreadEvents_ = true;
}

void SocketEvents::ReportReceived(std::string_view bytes) {
  std::unique_lock lock(mutex_);
  if (endReason_) return;  // the transport may read on until the caller closes it
  if (unreadBytes_.size() + bytes.size() > maxUnreadBytesBeforeClose) {
    unreadBytes_.clear();
    lock.unlock();
    ReportEnd("too many unread bytes");
    return;
  }
  unreadBytes_ += bytes;
  hasUnreadEvents_ = true;
}

void SocketEvents::ReportEnd(std::string error) {
  const std::lock_guard lock(mutex_);
  if (!endReason_) endReason_ = std::move(error);
  isConnected_ = false;
  hasUnreadEvents_ = true;
}

NexlowSocket::NexlowSocket(boost::asio::io_context& io, const std::string& ip, int port) {
  auto* makeTransport = &MakeTcpSocket;
  if (ip.find("ws://") != ip.npos) makeTransport = &MakeWebSocket;
  if (ip.find("wss://") != ip.npos) makeTransport = &MakeSecureWebSocket;
  transport_ = makeTransport(io, events_);
  transport_->Connect(ip, port);
}

bool NexlowSocket::Poll() {
  if (!events_->hasUnreadEvents_) return false;
  reusableBuffer_.clear();
  {
    const std::lock_guard lock(events_->mutex_);
    events_->hasUnreadEvents_ = false;
    reusableBuffer_.swap(events_->unreadBytes_);
    wasEverConnected = events_->wasEverConnected_;
    endReason = events_->endReason_;
  }
  parser.Receive(reusableBuffer_);
  return !reusableBuffer_.empty();
}

}  // namespace plazio
