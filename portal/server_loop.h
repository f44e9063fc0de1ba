// The event loop of the portal's two ports. It limits connections per address, and lets addresses take turns. This
// header includes Asio, which compiles slowly, so only files that serve a port include it.
#pragma once
#include <boost/asio/awaitable.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <set>
#include <string>

#include "portal/fair_queue.h"

namespace plazio {

constexpr std::chrono::microseconds InMicroseconds(double seconds) {
  return std::chrono::microseconds(int64_t(seconds * 1e6));
}

class ServerLoop {
 public:
  using Acceptor = boost::asio::ip::tcp::acceptor;
  using Socket = boost::asio::ip::tcp::socket;

  boost::asio::io_context& Context() { return loop_; }
  void Poll();
  void Wait(double seconds);

  Acceptor Listen(int number, bool isForNetwork);
  boost::asio::awaitable<Socket> Accept(Acceptor& port);  // skips addresses that have too many connections
  static std::string AddressOf(const Socket& socket);

  class ConnectionSlot {  // counts one connection for its address until destroyed
   public:
    ConnectionSlot(ServerLoop& entrance, const std::string& address)
        : addresses_(entrance.connectedAddresses_), entry_(entrance.connectedAddresses_.insert(address)) {}
    ~ConnectionSlot() { addresses_.erase(entry_); }
    ConnectionSlot(const ConnectionSlot&) = delete;

   private:
    std::multiset<std::string>& addresses_;
    const std::multiset<std::string>::iterator entry_;
  };

  // Call it before handling each message or request. Addresses take turns, so one that sends very much delays only
  // itself.
  boost::asio::awaitable<void> WaitForTurn(const std::string& address);

 private:
  // One entry for each connection. Declared before loop_, whose destructor destroys the last Guests, which use it.
  std::multiset<std::string> connectedAddresses_;
  boost::asio::io_context loop_;
  FairQueue<boost::asio::steady_timer*> waiting_;
};

}  // namespace plazio
