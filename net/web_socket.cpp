// The WebSocket transport, with and without TLS. Both are in one file because their headers take long to compile.
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>

#include "net/resolve_host.h"
#include "net/socket.h"

namespace plazio {
namespace {

// LowerLayer is the protocol below the WebSocket: TcpLayer or TlsLayer. Its Handshake runs after the TCP connection is
// established.
template <class LowerLayer>
class NexlowWebSocket : public INexlowSocket, public std::enable_shared_from_this<NexlowWebSocket<LowerLayer>> {
  using Self = std::shared_ptr<NexlowWebSocket>;
  using Error = boost::system::error_code;
  static constexpr auto& use_awaitable = boost::asio::use_awaitable;

 public:
  NexlowWebSocket(boost::asio::io_context& io, SocketEventsPtr events) : io_(io), events_(std::move(events)) {}

  // `ip` is a URL without port and path, such as "ws://example.com".
  void Connect(const std::string& ip, int port) override {
    const std::string host = ip.substr(ip.find("://") + 3);  // an IPv6 address is in brackets, as in a URL: [::1]
    boost::asio::co_spawn(io_, Run(this->shared_from_this(), host, std::to_string(port)), boost::asio::detached);
  }

  void Send(std::string_view frame) override {
    boost::asio::post(io_, [self = this->shared_from_this(), frame = std::string(frame)]() mutable {
      self->unsent_.push_back(std::move(frame));
      if (self->unsent_.size() == 1) self->WriteUnsentFrames();
    });
  }

  void Close() override {
    boost::asio::post(io_, [self = this->shared_from_this()] {
      self->wasCloseCalled_ = true;
      if (self->isOpen_) {
        self->startedStream_->async_close(boost::beast::websocket::close_code::normal, [self](Error) {});
      } else if (self->startedStream_) {
        Error ignored;
        boost::beast::get_lowest_layer(*self->startedStream_).close(ignored);
      }
    });
  }

 private:
  // Connects, then reads until the connection ends.
  static boost::asio::awaitable<void> Run(Self self, std::string host, std::string port) {
    using namespace boost::beast;
    try {
      const bool isInBrackets = host.starts_with('[');
      const std::string hostOrIp = isInBrackets ? host.substr(1, host.find(']') - 1) : host;
      const auto addresses = co_await ResolveHost(hostOrIp, port);
      if (self->wasCloseCalled_) co_return;
      auto& stream = self->startedStream_.emplace(LowerLayer::MakeStream(self->io_));
      co_await boost::asio::async_connect(get_lowest_layer(stream), addresses, use_awaitable);
      get_lowest_layer(stream).set_option(boost::asio::ip::tcp::no_delay(true));
      co_await LowerLayer::Handshake(stream.next_layer(), hostOrIp);
      stream.set_option(websocket::stream_base::timeout::suggested(role_type::client));
      stream.read_message_max(0);  // no limit: one WebSocket message may contain any number of frames
      stream.binary(true);
      co_await stream.async_handshake(host + ":" + port, "/nexlow", use_awaitable);
      self->isOpen_ = true;
      self->events_->ReportConnected();
      std::array<char, 1 << 16> buffer;
      for (;;) {
        const size_t size = co_await stream.async_read_some(boost::asio::buffer(buffer), use_awaitable);
        self->events_->ReportReceived({buffer.data(), size});
      }
    } catch (const boost::system::system_error& error) {
      self->isOpen_ = false;
      const bool hasServerClosed = error.code() == websocket::error::closed || error.code() == boost::asio::error::eof;
      self->events_->ReportEnd(hasServerClosed ? "" : error.code().message());
    }
  }

  // Call this only if `unsent_` has frames and none of them is being written.
  void WriteUnsentFrames() {
    startedStream_->async_write(boost::asio::buffer(unsent_.front()),
                                [self = this->shared_from_this()](Error error, size_t) {
                                  self->unsent_.pop_front();
                                  if (error) {
                                    self->events_->ReportEnd(error.message());
                                  } else if (!self->unsent_.empty()) {
                                    self->WriteUnsentFrames();
                                  }
                                });
  }

  boost::asio::io_context& io_;
  SocketEventsPtr events_;
  // The members below are used by the I/O thread only.

  // Set before the connection is established, and kept after its end.
  std::optional<boost::beast::websocket::stream<typename LowerLayer::Stream>> startedStream_;
  std::deque<std::string> unsent_;  // the first frame is being written
  bool isOpen_ = false;             // true from the WebSocket handshake until the connection ends
  bool wasCloseCalled_ = false;     // Run checks this before it connects
};

struct TcpLayer {
  using Stream = boost::asio::ip::tcp::socket;
  static Stream MakeStream(boost::asio::io_context& io) { return Stream(io); }
  static boost::asio::awaitable<void> Handshake(Stream&, const std::string&) { co_return; }
};

namespace ssl = boost::asio::ssl;

// The context is created only once, because reading the system's hundreds of certificates takes time.
ssl::context& TlsContext() {
  static ssl::context context = [] {
    ssl::context trusted(ssl::context::tls_client);
    trusted.set_default_verify_paths();
    trusted.set_verify_mode(ssl::verify_peer);
    return trusted;
  }();
  return context;
}

struct TlsLayer {
  using Stream = ssl::stream<boost::asio::ip::tcp::socket>;
  static Stream MakeStream(boost::asio::io_context& io) { return Stream(io, TlsContext()); }
  static boost::asio::awaitable<void> Handshake(Stream& stream, const std::string& hostOrIp) {
    boost::system::error_code notAnIp;
    boost::asio::ip::make_address(hostOrIp, notAnIp);
    // Names the host, because several hosts may share an IP address. Servers may refuse an IP address as the name.
    if (notAnIp) SSL_set_tlsext_host_name(stream.native_handle(), hostOrIp.c_str());
    stream.set_verify_callback(ssl::host_name_verification(hostOrIp));
    co_await stream.async_handshake(ssl::stream_base::client, boost::asio::use_awaitable);
  }
};

}  // namespace

std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events) {
  return std::make_shared<NexlowWebSocket<TcpLayer>>(io, std::move(events));
}

std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events) {
  return std::make_shared<NexlowWebSocket<TlsLayer>>(io, std::move(events));
}

}  // namespace plazio
