#include "portal/server_loop.h"

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>

namespace plazio {

namespace asio = boost::asio;
using asio::use_awaitable;
using boost::system::error_code;

constexpr size_t maxConnectionsPerAddress = 300;  // many players may share one address

void ServerLoop::Poll() {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(5);
  do {  // handles all events that are ready, then resumes one connection; IP addresses take turns
    while (loop_.poll_one() && std::chrono::steady_clock::now() < deadline) {
    }
    if (waitingTurnTimers_.IsEmpty()) return;
    waitingTurnTimers_.TakeNext()->cancel();  // resumes WaitForAddressTurn
  } while (std::chrono::steady_clock::now() < deadline);
}

void ServerLoop::WaitUntilPollIsNeeded(double maxWaitSeconds) {
  if (waitingTurnTimers_.IsEmpty()) loop_.run_one_for(InMicroseconds(maxWaitSeconds));
}

ServerLoop::Acceptor ServerLoop::Listen(int port, bool acceptsOtherMachines) {
  using asio::ip::address_v4;
  return {loop_, {acceptsOtherMachines ? address_v4::any() : address_v4::loopback(), static_cast<uint16_t>(port)}};
}

asio::awaitable<ServerLoop::Socket> ServerLoop::Accept(Acceptor& acceptor) {
  while (true) {
    error_code error;
    Socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
    if (error) {  // usually because the process has no free file descriptor; try again after a pause
      asio::steady_timer pause(loop_, std::chrono::milliseconds(100));
      co_await pause.async_wait(use_awaitable);
    } else if (connectedAddresses_.count(AddressOf(socket)) < maxConnectionsPerAddress) {
      co_return socket;  // above the limit, the socket is destroyed instead, which closes the connection
    }
  }
}

std::string ServerLoop::AddressOf(const Socket& socket) {
  error_code ignored;  // the client may already be disconnected
  return socket.remote_endpoint(ignored).address().to_string();
}

asio::awaitable<void> ServerLoop::WaitForAddressTurn(const std::string& address) {
  // The timer never fires. Poll cancels it when it is this address's turn.
  asio::steady_timer turn(loop_, asio::steady_timer::time_point::max());
  waitingTurnTimers_.Add(address, &turn);
  error_code cancelled;
  co_await turn.async_wait(asio::redirect_error(use_awaitable, cancelled));
}

}  // namespace plazio
