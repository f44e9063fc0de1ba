// What the portal's two ports have in common: the loop that serves them, who may come in, and whose turn it is. It
// brings Asio, so only those who serve a port include it.
#pragma once
#include <boost/asio/awaitable.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <set>
#include <string>

#include "portal/turns.h"

namespace plazio {

constexpr std::chrono::microseconds InMicroseconds(double seconds) {
  return std::chrono::microseconds(int64_t(seconds * 1e6));
}

class Entrance {
 public:
  using Port = boost::asio::ip::tcp::acceptor;
  using Socket = boost::asio::ip::tcp::socket;

  boost::asio::io_context& Loop() { return loop_; }
  void Poll();
  void Wait(double seconds);

  Port Open(int number, bool isForNetwork);
  boost::asio::awaitable<Socket> Accept(Port& port);  // the next one who may come in
  static std::string AddressOf(const Socket& socket);

  class Guest {  // a connection counts for its address as long as this lasts
   public:
    Guest(Entrance& entrance, const std::string& address)
        : all_(entrance.guests_), own_(entrance.guests_.insert(address)) {}
    ~Guest() { all_.erase(own_); }
    Guest(const Guest&) = delete;

   private:
    std::multiset<std::string>& all_;
    const std::multiset<std::string>::iterator own_;
  };

  // Whatever comes in waits here, so that nobody's flood of it goes before what others say.
  boost::asio::awaitable<void> Turn(const std::string& address);

 private:
  std::multiset<std::string> guests_;  // their addresses; the loop ends before, and the last guests with it
  boost::asio::io_context loop_;
  Turns<boost::asio::steady_timer*> turns_;
};

}  // namespace plazio
