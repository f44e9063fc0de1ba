// Sends and receives messages as datagrams on the local network. No call blocks. Messages above 1400 bytes may be lost.
#pragma once
#include <memory>
#include <string>

#include "protocol/message.h"

namespace plazio {

class DatagramSocket {
 public:
  struct Address {
    std::string host;  // an IPv4 address; nothing is sent to a host name
    int port = 0;
  };
  // Port 0 chooses a free port. Throws if the port is in use. Without `reachesOtherMachines`, the socket only reaches
  // programs on this machine.
  explicit DatagramSocket(int port = 0, bool reachesOtherMachines = false);
  ~DatagramSocket();
  int Port() const;

  void Send(const Message& message, const Address& to);  // "255.255.255.255" sends to all machines on the network
  // Reads the next message of this type, and drops earlier messages of other types. Returns false if there is none.
  bool Receive(Message& message, Address& from);

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
