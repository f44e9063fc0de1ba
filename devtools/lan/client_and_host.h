// A table on the local network. Every player has a Client. The first player's device also has the Host, to which all
// clients are connected. A game derives from both classes, and adds the handlers for its messages to Host::cache.
#pragma once
#include "devtools/lan/lan_network.h"
#include "session/network.h"

namespace plazio {

constexpr int lanTableChannel = 10;  // id of the channel that all players of the table join

class Client : public Component, public IClient {
 public:
  static Ref<Client> Instance() { return instance_; }      // null if no table is open
  Event<const PacketData&> EventHostRecvPacketFromClient;  // a client's message; only raised on the host's device

  virtual void SendPacket(const Message& message);  // to the host
  void Disconnect() override;                       // also stops the server, if it runs here
  void OnCreated() override;                        // also makes ClientNetwork::Disconnect leave this table
  void OnActive() override;
  void OnInactive() override;  // also disconnects, because the table's scene closes

 protected:
  virtual void ClientRecvPacketFromHost(const PacketData& packet);  // only logs the message; subclasses handle it

 private:
  static inline Ref<Client> instance_;
  FIELDS(Client, Component)
};

// Runs the game: handles the messages of all clients and sends them the game's events.
class Host : public Component {
 public:
  // Starts to handle the messages. Call it once, with the client on this device.
  void Initialize(Client& client);
  static std::string HostPlayerID();  // id of the local player, also if another player is the host
  // The host's own client also gets the message.
  void HostSendPacketToAll(const Message& message);
  void HostSendPacketToAll(const PacketData& packet);
  // Only logs a warning if the player is no longer at the table.
  void HostSendPacketToPlayer(const std::string& playerID, const Message& message);
  void HostSendPacketToPlayer(const std::string& playerID, const PacketData& packet);

  std::map<std::string, lan::LanPlayer> networkPlayers;  // players at the table, by PermanentPlayerId

 protected:
  virtual void Init() {}                                 // called by Initialize
  virtual void SetupCallBack() {}                        // called after Init, to fill `cache`
  virtual void ProcessPacket(const PacketData& packet);  // calls the message's handler in `cache`
  // Also called by Initialize, for each player who is already there.
  virtual void OnPlayerJoin(int /*channelID*/, const lan::LanPlayer&) {}
  // Also called for the old connection of a player who already reconnected. That player is still in networkPlayers.
  virtual void OnPlayerLeave(int /*channelID*/, const lan::LanPlayer&) {}
  // A player wants to take part. Only called if the subclass adds this function to `cache`.
  virtual void OnBuyIn(const PacketData&) {}
  std::map<std::string, std::function<void(const PacketData&)>> cache;  // handlers by the message's name

 private:
  void HandlePlayerJoin(int channelID, const lan::LanPlayer& player);
  void HandlePlayerLeave(int channelID, const lan::LanPlayer& player);
  void LogJoinFailure(int channelID, bool success, const std::string& message);
  FIELDS(Host, Component)
};

// Returns the id that stays the same after a reconnect. The player's `id()` changes with each connection.
std::string PermanentPlayerId(const lan::LanPlayer& player);

class MBClient : public Client {  // adds nothing yet: Mau binh can't be played on the local network
  FIELDS(MBClient, Client)
};
class RummyHost : public Host {  // adds nothing yet: rummy can't be played on the local network
  FIELDS(RummyHost, Host)
};

}  // namespace plazio
