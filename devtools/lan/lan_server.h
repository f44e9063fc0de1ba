// A server for programs on one local network. Players who join the same channel can call functions in each other's
// programs. The server runs in the program of the player who starts it.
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
    std::string name;               // shown in other players' lists
    int tcpPort = 0;                // 0 chooses a free port
    int keepAlivePort = 0;          // UDP port for keep-alive messages; 0 chooses a free port
    std::optional<int> searchPort;  // UDP port for searches; if empty, searches don't find this server
    std::string saveFile;           // file in Storage::files for the persistent channels; if empty, nothing is saved
    bool reachesOtherMachines = false;  // if false, only programs on this machine can join
  };
  explicit LanServer(Settings settings);  // throws if a port is in use
  // Handles the received messages and disconnects players who send no more keep-alive messages. `now` is in seconds.
  void Poll(double now);
  int Port() const { return tcpServer_.GamePort(); }

 private:
  struct Connection {
    PacketParser parser;
    lan::LanPlayer player;                  // has the id 0 until the player sends LanEnter
    std::optional<double> lastKeepAliveAt;  // seconds, see Poll; there is no timeout before the first message
  };
  struct Channel {
    lan::LanJoinChannel rules;  // player limit and scene, from the first request that sets them
    std::vector<SocketServer::ConnectionId> connectionIds;  // the first one belongs to the host
  };
  void ReceiveBytes(SocketServer::ConnectionId connection, std::string_view bytes);
  void HandleMessage(SocketServer::ConnectionId connection, const Packet& packet);
  // Creates the channel if it does not exist. Replies with an error if it is full.
  void JoinChannel(SocketServer::ConnectionId connection, const lan::LanJoinChannel& request);
  // Also deletes the channel if it becomes empty and is not persistent.
  void LeaveChannel(SocketServer::ConnectionId connection, int channelId);
  // Sends the call, with the caller's ids, to its target in the channel.
  void ForwardCall(SocketServer::ConnectionId connection, lan::LanCall call);
  void Send(SocketServer::ConnectionId connection, const Message& message);
  void SavePersistentChannels() const;
  void ReplyToSearches();  // only after the host joins
  void HandleKeepAlives(double now);

  const Settings settings_;
  SocketServer tcpServer_;
  DatagramSocket keepAliveSocket_;
  std::optional<DatagramSocket> searchSocket_;  // empty if searches cannot find this server
  std::map<SocketServer::ConnectionId, Connection> connections_;
  std::map<int, Channel> channels_;
  int lastPlayerId_ = 0;
};

}  // namespace plazio
