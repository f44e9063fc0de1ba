#include <boost/asio/ssl.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "net/web_socket_transport.h"

namespace plazio {
namespace {

namespace ssl = boost::asio::ssl;

ssl::context& Trusted() {  // read once: a system trusts hundreds of certificates
  static ssl::context context = [] {
    ssl::context trusted(ssl::context::tls_client);
    trusted.set_default_verify_paths();
    trusted.set_verify_mode(ssl::verify_peer);
    return trusted;
  }();
  return context;
}

struct Secure {
  using Stream = ssl::stream<boost::asio::ip::tcp::socket>;
  static Stream Make(boost::asio::io_context& io) { return Stream(io, Trusted()); }
  static boost::asio::awaitable<void> Handshake(Stream& stream, const std::string& host) {
    SSL_set_tlsext_host_name(stream.native_handle(), host.c_str());  // many hosts may share the address
    stream.set_verify_callback(ssl::host_name_verification(host));
    co_await stream.async_handshake(ssl::stream_base::client, boost::asio::use_awaitable);
  }
};

}  // namespace

std::shared_ptr<INexlowSocket> MakeSecureWebSocket(boost::asio::io_context& io, SocketEventsPtr events) {
  return std::make_shared<NexlowWebSocket<Secure>>(io, std::move(events));
}

}  // namespace plazio
