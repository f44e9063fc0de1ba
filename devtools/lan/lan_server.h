// A server for programs on one local network: the players, their channels, and calls between them. It runs inside the
// program of the player who has started it.
#pragma once
#include <map>
#include <optional>

#include "devtools/lan/datagram_socket.h"
#include "devtools/schemas/LanProto.pb.h"
#include "net/frame.h"
#include "portal/socket_server.h"

namespace plazio {

class LanServer {
 public:
  struct Settings {
    std::string name;      // shown in other players' lists
    int tcpPort = 0;       // 0: a free one
    int pulsePort = 0;     // UDP; 0: a free one
    int searchPort = 0;    // UDP port that replies to searches for servers; 0: searches don't find this server
    std::string saveFile;  // keeps the persistent channels between runs; empty: nothing is saved
    // False: only programs on this machine can join. A router is never asked to open a port.
    bool reachesOtherMachines = false;
  };
  explicit LanServer(Settings settings);  // throws if a port is in use
  // Handles all messages that have arrived, and disconnects players whose pulses have stopped. `now` is in seconds.
  void Poll(double now);
  int Port() const { return sockets_.GamePort(); }

 private:
  struct Connection {
    PacketParser parser;
    lan::LanPlayer player;              // id 0 until the player has sent LanEnter
    std::optional<double> lastPulseAt;  // time of the last pulse
  };
  struct Channel {
    lan::LanJoinChannel rules;  // player limit and scene, from the first request that sets them
    std::vector<SocketServer::ConnectionId> connectionIds;  // the host's is the first
  };
  void ReceiveBytes(SocketServer::ConnectionId connection, std::string_view bytes);
  void HandleMessage(SocketServer::ConnectionId connection, const Packet& packet);
  // Creates the channel if it does not exist. Replies with an error if it is full.
  void JoinChannel(SocketServer::ConnectionId connection, const lan::LanJoinChannel& request);
  // Also deletes the channel if it is empty now and not persistent.
  void LeaveChannel(SocketServer::ConnectionId connection, int channelId);
  // Fills in the sender's ids, and sends the call to its targets.
  void ForwardCallWithSender(SocketServer::ConnectionId connection, lan::LanCall call);
  void Send(SocketServer::ConnectionId connection, const Message& message);
  void SavePersistentChannels() const;
  void ReplyToSearches();         // stays silent until the host has joined
  void HandlePulses(double now);  // replies to them, and disconnects players whose pulses have stopped

  const Settings settings_;
  SocketServer sockets_;
  DatagramSocket pulseSocket_;
  std::optional<DatagramSocket> searchSocket_;
  std::map<SocketServer::ConnectionId, Connection> connections_;
  std::map<int, Channel> channels_;
  int lastPlayerId_ = 0;
};

}  // namespace plazio
