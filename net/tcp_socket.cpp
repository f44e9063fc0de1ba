// The TCP transport.
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/use_awaitable.hpp>

#include "net/resolve_host.h"
#include "net/socket.h"

namespace plazio {
namespace {

namespace asio = boost::asio;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::error_code;

class NexlowTcpSocket : public INexlowSocket, public std::enable_shared_from_this<NexlowTcpSocket> {
 public:
  NexlowTcpSocket(asio::io_context& io, SocketEventsPtr events) : socket_(io), events_(std::move(events)) {}

  void Connect(const std::string& ip, int port) override {
    asio::co_spawn(socket_.get_executor(), Run(shared_from_this(), ip, std::to_string(port)), asio::detached);
  }

  // Writes on the caller's thread, without delay. If the system can't take all bytes now, the I/O thread writes the
  // rest.
  void Send(std::string_view frame) override {
    const std::lock_guard lock(mutex_);
    const bool isWriteRestRunning = !unsent_.empty();
    unsent_ += frame;
    if (isWriteRestRunning) return;
    WriteSomeUnsentBytes();
    if (!unsent_.empty()) asio::co_spawn(socket_.get_executor(), WriteRest(shared_from_this()), asio::detached);
  }

  void Close() override {
    asio::post(socket_.get_executor(), [self = shared_from_this()] {
      error_code ignored;
      self->wasCloseCalled_ = true;
      self->socket_.close(ignored);
    });
  }

 private:
  // Connects, then reads until the connection ends. `self` keeps this object alive, because its owner may be destroyed
  // before the coroutine ends. The same is true for WriteRest.
  static asio::awaitable<void> Run(std::shared_ptr<NexlowTcpSocket> self, std::string host, std::string port) {
    tcp::socket& socket = self->socket_;
    try {
      const auto addresses = co_await ResolveHost(host, port);
      if (self->wasCloseCalled_) co_return;
      co_await asio::async_connect(socket, addresses, use_awaitable);
      socket.set_option(tcp::no_delay(true));
      socket.non_blocking(true);  // otherwise Send could block the caller
      self->events_->ReportConnected();
      std::array<char, 1 << 16> buffer;
      for (;;) {
        const size_t size = co_await socket.async_read_some(asio::buffer(buffer), use_awaitable);
        self->events_->ReportReceived({buffer.data(), size});
      }
    } catch (const boost::system::system_error& error) {
      self->events_->ReportEnd(error.code() == asio::error::eof ? "" : error.code().message());
    }
  }

  static asio::awaitable<void> WriteRest(std::shared_ptr<NexlowTcpSocket> self) {
    for (;;) {
      co_await self->socket_.async_wait(tcp::socket::wait_write, use_awaitable);
      const std::lock_guard lock(self->mutex_);
      self->WriteSomeUnsentBytes();
      if (self->unsent_.empty()) co_return;
    }
  }

  // Writes as much as the system takes now. After an error, drops all unsent bytes.
  void WriteSomeUnsentBytes() {
    error_code error;
    const size_t written = socket_.write_some(asio::buffer(unsent_), error);
    if (error && error != asio::error::would_block) {
      events_->ReportEnd(error.message());
      unsent_.clear();
    }
    unsent_.erase(0, written);
  }

  tcp::socket socket_;
  bool wasCloseCalled_ = false;  // Run checks this before it connects; used by the I/O thread only
  SocketEventsPtr events_;
  std::mutex mutex_;  // protects unsent_ and writing to socket_
  std::string unsent_;
};

}  // namespace

std::shared_ptr<INexlowSocket> MakeTcpSocket(asio::io_context& io, SocketEventsPtr events) {
  return std::make_shared<NexlowTcpSocket>(io, std::move(events));
}

}  // namespace plazio
