// This player's connection to the local network: the channels, and calls between players. If this program also runs the
// LanServer, the others connect to it.
#pragma once
#include "devtools/lan/lan_server.h"
#include "devtools/lan/packet_data.h"
#include "net/io_thread.h"
#include "net/socket.h"
#include "toolkit/singleton.h"

namespace plazio {

class LanNetwork : public MonoSingleton<LanNetwork> {
 public:
  // Targets of a call, besides a player's id. Everybody includes the caller.
  static constexpr int Everybody = 0, TheHost = -1;
  static constexpr double timeoutSeconds = 10;  // without a pulse, until the other side counts as disconnected

  // Set these before Connect, which sends them to the other players.
  std::string playerName;
  std::map<std::string, std::string> playerData;  // any values, such as the player's id, by their names
  int PlayerId() const { return playerId_; }      // of this connection, given by the server; 0: not connected

  bool StartServer(LanServer::Settings settings);  // false: it failed, and the log says why
  void StopServer() { server_.reset(); }
  bool HasServer() const { return static_cast<bool>(server_); }
  int ServerPort() const { return server_->Port(); }  // only while HasServer

  void Connect(const std::string& host, int port);  // closes an earlier connection; calls onConnect later
  // Starts to send pulses from `localPort` (UDP), so that both sides notice if the other one is gone.
  // Call it after onConnect, because the server's port is unknown before.
  void StartPulses(int localPort);
  void Disconnect();                          // also raises onDisconnect; does nothing without a connection
  Event<bool, const std::string&> onConnect;  // whether it has succeeded, and the error if not
  Event<> onDisconnect;                       // the connection was lost, or closed by either side

  // The first player who passes a scene or a limit sets it for the channel. If `scene` is not empty, the app opens the
  // channel's scene after joining, even if that is another one. A `playerLimit` of 0 means no limit.
  void JoinChannel(int id, const std::string& scene, bool keepWhenEmpty, int playerLimit, bool leaveOtherChannels);
  void LeaveChannel(int id);
  Event<int, bool, const std::string&> onJoinChannel;  // the channel, whether it has succeeded, and the error if not
  Event<int> onLeaveChannel;                           // this player has left the channel with this id
  Event<int, const lan::LanPlayer&> onPlayerJoin, onPlayerLeave;  // the channel, and the other player
  bool IsInChannel() const { return !channels_.empty(); }
  std::vector<lan::LanPlayer> Players(int channel) const;  // the host first
  bool IsHosting() const;                                  // this player is the host of at least one channel
  int HostId(int channel) const;                           // 0: not in the channel

  // Runs the function that the target has under this name in its `callHandlers`. Without one, nothing happens.
  void Call(int channel, const std::string& name, int target, const PacketData& packet);
  std::map<std::string, std::function<void(int channel, const PacketData&)>> callHandlers;

  void OnFrame() override;  // handles received messages; also runs the server, if there is one

 private:
  // Updates `channels_`, raises the events and runs `callHandlers`. Also opens the scene of a channel after joining.
  void HandleServerMessage(const Packet& packet);
  void Send(const Message& message);
  void ExchangePulses();  // also closes the connection if the server's pulses have stopped
  // Calls onConnect with the reason if the connection was never accepted, otherwise onDisconnect.
  void CloseConnection(bool isConnectFailure, const std::string& reason);
  IoThread io_;
  std::unique_ptr<LanServer> server_;
  std::unique_ptr<NexlowSocket> connection_;
  std::optional<DatagramSocket> pulseSocket_;
  DatagramSocket::Address pulseAddress_;
  double pulseSentAt_ = 0, pulseReceivedAt_ = 0;  // RealTime() of the last pulse; 0: none yet
  int playerId_ = 0;                              // 0: not connected
  std::map<int, std::vector<lan::LanPlayer>> channels_;
  FIELDS(LanNetwork, Component)
};

// Base class for components that handle the connection's events. If `serverRunsHere` is true, the handlers are only
// called on the device that runs the server. If it is false, they are only called on the other devices. The first
// instance lives across scenes, and later ones destroy themselves.
template <class T, bool serverRunsHere> class LanEventReceiver : public SingletonDontDestroy<T> {
 public:
  void OnActive() override {  // subscribes to the connection's events
    LanNetwork& network = *LanNetwork::Instance();
    AddHandler(network.onConnect, &LanEventReceiver::OnConnect);
    AddHandler(network.onDisconnect, &LanEventReceiver::OnDisconnect);
    AddHandler(network.onJoinChannel, &LanEventReceiver::OnJoinChannel);
    AddHandler(network.onLeaveChannel, &LanEventReceiver::OnLeaveChannel);
  }
  virtual void OnConnect(bool success, const std::string& message) = 0;  // also after a failure; message: the error
  virtual void OnDisconnect() = 0;  // the connection was lost, or closed by either side
  // This player has joined the channel, or could not. `msg` is the error.
  virtual void OnJoinChannel(int channelID, bool success, const std::string& msg) = 0;
  virtual void OnLeaveChannel(int channelID) = 0;  // this player has left the channel

 private:
  // The handler is only called while HasServer() equals `serverRunsHere`.
  template <class... Values> void AddHandler(Event<Values...>& event, void (LanEventReceiver::*handler)(Values...)) {
    this->ListenUntilInactive(event.Add([this, handler](Values... values) {
      if (LanNetwork::Instance()->HasServer() == serverRunsHere) (this->*handler)(values...);
    }));
  }
};

}  // namespace plazio
