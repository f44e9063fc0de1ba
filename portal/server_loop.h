// What the portal's two ports have in common: the loop that serves them, who may come in, and whose turn it is. It
// brings Asio, so only those who serve a port include it.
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

  Acceptor Open(int number, bool isForNetwork);
  boost::asio::awaitable<Socket> Accept(Acceptor& port);  // the next one who may come in
  static std::string AddressOf(const Socket& socket);

  class Guest {  // a connection counts for its address as long as this lasts
   public:
    Guest(ServerLoop& entrance, const std::string& address)
        : addresses_(entrance.connectedAddresses_), entry_(entrance.connectedAddresses_.insert(address)) {}
    ~Guest() { addresses_.erase(entry_); }
    Guest(const Guest&) = delete;

   private:
    std::multiset<std::string>& addresses_;
    const std::multiset<std::string>::iterator entry_;
  };

  // Whatever comes in waits here, so that nobody's flood of it goes before what others say.
  boost::asio::awaitable<void> WaitForTurn(const std::string& address);

 private:
  std::multiset<std::string> connectedAddresses_;  // their addresses; the loop ends before, and the last guests with it
  boost::asio::io_context loop_;
  FairQueue<boost::asio::steady_timer*> waiting_;
};

}  // namespace plazio
