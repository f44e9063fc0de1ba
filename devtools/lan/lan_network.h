// The local player's connection to a LanServer, with channels and calls between players. The server runs in the program
// of one of the players.
#pragma once
#include "devtools/lan/lan_server.h"
#include "devtools/lan/packet_data.h"
#include "net/io_thread.h"
#include "net/socket.h"
#include "toolkit/singleton.h"

namespace plazio {

class LanNetwork : public MonoSingleton<LanNetwork> {
 public:
  // Targets of a call, in addition to players' ids. Everybody includes the caller. The host is the player who has been
  // in the channel the longest.
  static constexpr int Everybody = 0, TheHost = -1;
  // A side that sends no keep-alive message for this long counts as disconnected.
  static constexpr double timeoutSeconds = 10;

  std::string playerName;  // sent to the other players by Connect
  // Values by their names, such as the permanent id. Connect sends them to the other players.
  std::map<std::string, std::string> dataSentOnConnect;
  int PlayerId() const { return playerId_; }  // the server chooses it for each connection; 0 without a connection

  // If the new server cannot start, logs the reason and keeps an earlier one. Returns whether one of them is running.
  bool StartServer(LanServer::Settings settings);
  void StopServer() { server_.reset(); }
  bool HasOwnServer() const { return static_cast<bool>(server_); }
  int ServerPort() const { return server_->Port(); }  // only while HasOwnServer

  void Connect(const std::string& host, int port);  // closes an earlier connection; raises onConnect later
  // Starts to send keep-alive messages from `localPort` (UDP), so that both sides notice if the other one stops
  // responding. Call it after onConnect, because the server's port is not known earlier.
  void StartKeepAlives(int localPort);
  void Disconnect();                          // does not stop the server, even if it runs here
  Event<bool, const std::string&> onConnect;  // whether the connection succeeded, and the error if not
  Event<> onDisconnect;                       // the connection was lost, or either side closed it

  // The channel keeps the first scene and the first player limit that a player requests. After joining, the app opens
  // the channel's scene, unless `scene` is empty. A `playerLimit` of 0 means no limit.
  void JoinChannel(int id, const std::string& scene, bool keepWhenEmpty, int playerLimit, bool leaveOtherChannels);
  void LeaveChannel(int id);
  Event<int, bool, const std::string&> onJoinChannel;  // the channel, whether joining succeeded, and the error if not
  Event<int> onLeaveChannel;                           // the channel that the local player left
  Event<int, const lan::LanPlayer&> onPlayerJoin, onPlayerLeave;  // the channel, and the other player
  bool IsInChannel() const { return !channels_.empty(); }
  std::vector<lan::LanPlayer> Players(int channel) const;  // the host first
  bool IsHostOfAnyChannel() const;                         // whether the local player is the host of a channel
  int HostPlayerId(int channel) const;                     // 0 if the local player is not in the channel

  // Calls the function `name` in the target's `callHandlers`, if there is one.
  void Call(int channel, const std::string& name, int target, const PacketData& packet);
  std::map<std::string, std::function<void(int channel, const PacketData&)>> callHandlers;

  void OnFrame() override;

 private:
  void HandleServerMessage(const Packet& packet);
  void Send(const Message& message);  // does nothing without a connection
  void ExchangeKeepAlives();          // also disconnects if the server stops sending them
  void CloseConnection();             // raises no event
  // Raises onConnect with the reason if the server never accepted the connection, otherwise onDisconnect.
  void HandleConnectionLoss(const std::string& reason);
  IoThread io_;
  std::unique_ptr<LanServer> server_;
  std::unique_ptr<NexlowSocket> connection_;
  std::optional<DatagramSocket> keepAliveSocket_;
  DatagramSocket::Address keepAliveAddress_;              // where the server receives keep-alive messages
  double keepAliveSentAt_ = 0, keepAliveReceivedAt_ = 0;  // RealTime() of the last message, or 0
  int playerId_ = 0;                                      // 0 until the server accepts the connection
  std::map<int, std::vector<lan::LanPlayer>> channels_;
  FIELDS(LanNetwork, Component)
};

// Base class for components that handle the connection's events. If `isForServerDevice` is true, the handlers are only
// called on the device that runs the server, otherwise only on the other devices.
template <class T, bool isForServerDevice> class LanConnectionListener : public SingletonDontDestroy<T> {
 public:
  void OnActive() override {
    LanNetwork& network = *LanNetwork::Instance();
    AddHandler(network.onConnect, &LanConnectionListener::OnConnect);
    AddHandler(network.onDisconnect, &LanConnectionListener::OnDisconnect);
    AddHandler(network.onJoinChannel, &LanConnectionListener::OnJoinChannel);
    AddHandler(network.onLeaveChannel, &LanConnectionListener::OnLeaveChannel);
  }
  virtual void OnConnect(bool success, const std::string& message) = 0;  // `message` is the error, or empty
  virtual void OnDisconnect() = 0;
  virtual void OnJoinChannel(int channelID, bool success, const std::string& msg) = 0;  // `msg` is the error, or empty
  virtual void OnLeaveChannel(int channelID) = 0;

 private:
  template <class... Values>
  void AddHandler(Event<Values...>& event, void (LanConnectionListener::*handler)(Values...)) {
    this->ListenUntilInactive(event.Add([this, handler](Values... values) {
      if (LanNetwork::Instance()->HasOwnServer() == isForServerDevice) (this->*handler)(values...);
    }));
  }
};

}  // namespace plazio
