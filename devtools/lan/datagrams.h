// A port for datagrams on the local network. Nothing waits: what has come is asked for.
#pragma once
#include <memory>
#include <string>

#include "protocol/message.h"

namespace plazio {

class Datagrams {
 public:
  struct Address {
    std::string host;
    int port = 0;
  };
  // Port 0 takes a free one. Throws when the port is taken. Loopback only, unless it is for the network.
  explicit Datagrams(int port = 0, bool isForNetwork = false);
  ~Datagrams();
  int Port() const;

  void Send(const Message& message, const Address& to);  // "255.255.255.255" reaches everybody
  bool Receive(Message& message, Address& from);         // skips what is something else

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

}  // namespace plazio
