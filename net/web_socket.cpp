#include "net/web_socket_transport.h"

namespace plazio {
namespace {

using boost::asio::ip::tcp;

struct Plain {
  using Stream = tcp::socket;
  static Stream Make(boost::asio::io_context& io) { return Stream(io); }
  static boost::asio::awaitable<void> Handshake(Stream&, const std::string&) { co_return; }
};

}  // namespace

std::shared_ptr<INexlowSocket> MakeWebSocket(boost::asio::io_context& io, SocketEventsPtr events) {
  return std::make_shared<NexlowWebSocket<Plain>>(io, std::move(events));
}

}  // namespace plazio
