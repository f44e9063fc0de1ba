// A server for programs on one local network: the players, their channels, and calls between them. It runs inside the
// program of the player who has started it.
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
    std::string name;  // shown in other players' lists
    int tcpPort = 0;   // 0: a free one
    int udpPort = 0;
    int lobbyPort = 0;     // where other programs search for it; 0: it can't be found
    std::string saveFile;  // keeps the persistent channels between runs
    // False: only programs on this machine can join. A router is never asked to open a port.
    bool isForNetwork = false;
  };
  explicit LanServer(Settings settings);  // throws if a port is in use
  void Poll(double now);                  // seconds
  int Port() const { return doors_.GamePort(); }

 private:
  struct Line {
    PacketParser received;
    lan::LanPlayer player;        // id 0 until the player has entered
    std::optional<double> pulse;  // time of the last pulse
  };
  struct Channel {
    lan::LanJoinChannel rules;
    std::vector<SocketServer::ConnectionId> lines;  // the host's is the first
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
