#include "devtools/lan/datagram_socket.h"

#include <array>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>

namespace plazio {

using boost::asio::ip::udp;
using boost::system::error_code;

struct DatagramSocket::Impl {
  boost::asio::io_context syncIo;
  udp::socket socket{syncIo};
};

DatagramSocket::DatagramSocket(int port, bool reachesOtherMachines) : impl_(std::make_unique<Impl>()) {
  using boost::asio::ip::address_v4;
  udp::socket& socket = impl_->socket;
  socket.open(udp::v4());
  socket.set_option(udp::socket::broadcast(true));
  socket.non_blocking(true);
  socket.bind({reachesOtherMachines ? address_v4::any() : address_v4::loopback(), static_cast<uint16_t>(port)});
}
DatagramSocket::~DatagramSocket() = default;

int DatagramSocket::Port() const { return impl_->socket.local_endpoint().port(); }

// Each datagram starts with the message's name, so that data from other programs is not mistaken for a message.
void DatagramSocket::Send(const Message& message, const Address& to) {
  error_code error;
  const auto host = boost::asio::ip::make_address_v4(to.host, error);
  if (error) return;
  const std::string bytes = WireName(message) + '\n' + message.SerializeAsString();
  // An error is ignored, because a datagram can always be lost.
  impl_->socket.send_to(boost::asio::buffer(bytes), {host, static_cast<uint16_t>(to.port)}, /*flags=*/0, error);
}

bool DatagramSocket::Receive(Message& message, Address& from) {
  const std::string prefix = WireName(message) + '\n';
  while (true) {
    std::array<char, 1500> bytes;  // the largest network packet, with its headers
    udp::endpoint sender;
    error_code error;
    const size_t size = impl_->socket.receive_from(boost::asio::buffer(bytes), sender, /*flags=*/0, error);
    if (error == boost::asio::error::would_block) return false;
    if (error) continue;  // reported because an earlier datagram was sent to a closed port
    const std::string_view text(bytes.data(), size);
    if (!text.starts_with(prefix)) continue;
    if (!message.ParseFromArray(text.data() + prefix.size(), static_cast<int>(size - prefix.size()))) continue;
    from = {sender.address().to_string(), sender.port()};
    return true;
  }
}

}  // namespace plazio
