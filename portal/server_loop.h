// The event loop of SocketServer. It limits the connections per IP address, and lets addresses take turns. This header
// includes Asio, which compiles slowly, so only the sources of SocketServer include it.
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
  void Poll();  // handles waiting events, for 5 ms at most
  // Waits for an event for at most `maxWaitSeconds`, and handles it. Returns immediately if an address is waiting in
  // WaitForAddressTurn, because only Poll gives addresses their turns.
  void WaitUntilPollIsNeeded(double maxWaitSeconds);

  Acceptor Listen(int port, bool acceptsOtherMachines);
  boost::asio::awaitable<Socket> Accept(Acceptor& acceptor);  // closes connections above the limit per address
  static std::string AddressOf(const Socket& socket);         // the client's IP address

  // Counts a connection for its address until destroyed.
  class CountedConnection {
   public:
    CountedConnection(ServerLoop& loop, const std::string& address)
        : addresses_(loop.connectedAddresses_), entry_(loop.connectedAddresses_.insert(address)) {}
    ~CountedConnection() { addresses_.erase(entry_); }
    CountedConnection(const CountedConnection&) = delete;

   private:
    std::multiset<std::string>& addresses_;
    const std::multiset<std::string>::iterator entry_;
  };

  // Waits until it is the address's turn. Call this before handling received data. An address that sends very much then
  // delays only itself.
  boost::asio::awaitable<void> WaitForAddressTurn(const std::string& address);

 private:
  // One entry for each connection. Declared before loop_, because loop_'s destructor destroys the remaining
  // CountedConnections, which remove their entries.
  std::multiset<std::string> connectedAddresses_;
  boost::asio::io_context loop_;
  FairQueue<boost::asio::steady_timer*> waitingTurnTimers_;  // the timers of WaitForAddressTurn
};

}  // namespace plazio
