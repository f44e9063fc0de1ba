// Brings programs on one local network together: players, the channels that they are in, and calls from one to others.
// It runs inside the program of whoever started it.
#pragma once
#include <map>
#include <optional>

#include "devtools/lan/datagrams.h"
#include "devtools/schemas/LanProto.pb.h"
#include "net/frame.h"
#include "portal/socket_server.h"

namespace plazio {

class LanServer {
 public:
  struct Settings {
    std::string name;  // that others see in their list
    int tcpPort = 0;   // 0: a free one
    int udpPort = 0;
    int lobbyPort = 0;          // where others search for it; 0: it cannot be found
    std::string saveFile;       // keeps the persistent channels from run to run
    bool isForNetwork = false;  // or for programs on this machine only. No router is ever asked to open a port.
  };
  explicit LanServer(Settings settings);  // throws when a port is taken
  void Poll(double now);                  // seconds
  int Port() const { return doors_.GamePort(); }

 private:
  struct Line {
    PacketParser received;
    lan::LanPlayer player;        // its id is 0 until it has entered
    std::optional<double> pulse;  // when it was heard of by datagram
  };
  struct Channel {
    lan::LanJoinChannel rules;
    std::vector<SocketServer::ConnectionId> lines;  // the host's first
  };
  void Receive(SocketServer::ConnectionId line, std::string_view bytes);
  void Handle(SocketServer::ConnectionId line, const Packet& packet);
  void Join(SocketServer::ConnectionId line, const lan::LanJoinChannel& request);
  void Leave(SocketServer::ConnectionId line, int channel);
  void Call(SocketServer::ConnectionId line, lan::LanCall call);
  void Send(SocketServer::ConnectionId line, const Message& message);
  void SaveChannels() const;
  void AnswerSearches();
  void WatchPulses(double now);

  const Settings settings_;
  SocketServer doors_;
  Datagrams udp_;
  std::optional<Datagrams> lobby_;
  std::map<SocketServer::ConnectionId, Line> lines_;
  std::map<int, Channel> channels_;
  int lastPlayer_ = 0;
};

}  // namespace plazio
