#include "devtools/lan/datagram_socket.h"

#include <array>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>

namespace plazio {

using boost::asio::ip::udp;
using boost::system::error_code;

struct DatagramSocket::Impl {
  boost::asio::io_context io;
  udp::socket socket{io};
};

DatagramSocket::DatagramSocket(int port, bool isForNetwork) : impl_(std::make_unique<Impl>()) {
  using boost::asio::ip::address_v4;
  udp::socket& socket = impl_->socket;
  socket.open(udp::v4());
  socket.set_option(udp::socket::broadcast(true));
  socket.non_blocking(true);
  socket.bind({isForNetwork ? address_v4::any() : address_v4::loopback(), static_cast<uint16_t>(port)});
}
DatagramSocket::~DatagramSocket() = default;

int DatagramSocket::Port() const { return impl_->socket.local_endpoint().port(); }

// Each datagram starts with the message's name, so that data from other programs on this port is not taken for a
// message.
void DatagramSocket::Send(const Message& message, const Address& to) {
  error_code lost;
  const auto host = boost::asio::ip::make_address_v4(to.host, lost);
  if (lost) return;
  const std::string bytes = WireName(message) + '\n' + message.SerializeAsString();
  impl_->socket.send_to(boost::asio::buffer(bytes), {host, static_cast<uint16_t>(to.port)}, 0, lost);
}

bool DatagramSocket::Receive(Message& message, Address& from) {
  const std::string begin = WireName(message) + '\n';
  for (;;) {
    std::array<char, 1500> bytes;
    udp::endpoint sender;
    error_code error;
    const size_t size = impl_->socket.receive_from(boost::asio::buffer(bytes), sender, 0, error);
    if (error == boost::asio::error::would_block) return false;
    if (error) continue;  // an earlier datagram went to a port where nobody listens
    const std::string_view text(bytes.data(), size);
    if (!text.starts_with(begin)) continue;
    if (!message.ParseFromArray(text.data() + begin.size(), static_cast<int>(size - begin.size()))) continue;
    from = {sender.address().to_string(), sender.port()};
    return true;
  }
}

}  // namespace plazio
