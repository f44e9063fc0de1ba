// A table on the local network. Every player has a Client. The first player's device also has the Host, to which all
// clients are connected. A game derives both classes, and adds the handlers for its messages to Host::cache.
#pragma once
#include "devtools/lan/lan_network.h"
#include "session/network.h"

namespace plazio {

constexpr int lanTableChannel = 10;

class Client : public Component, public IClient {
 public:
  static Ref<Client> Instance() { return instance_; }
  Event<const PacketData&> EventHostRecvPacketFromClient;  // on the host's device only

  virtual void SendPacket(const Message& message);  // to the host
  void Disconnect() override;                       // also stops the server, if it runs here
  void OnCreated() override;
  void OnActive() override;
  void OnInactive() override;

 protected:
  virtual void ClientRecvPacketFromHost(const PacketData& packet);

 private:
  static inline Ref<Client> instance_;
  FIELDS(Client, Component)
};

class Host : public Component {
 public:
  void Initialize(Client& client);  // call it once
  static std::string HostPlayerID();
  void HostSendPacketToAll(const Message& message);  // including the host
  void HostSendPacketToAll(const PacketData& packet);
  void HostSendPacketToPlayer(const std::string& playerID, const Message& message);
  void HostSendPacketToPlayer(const std::string& playerID, const PacketData& packet);

  std::map<std::string, lan::LanPlayer> networkPlayers;  // by player id

 protected:
  virtual void Init() {}
  virtual void SetupCallBack() {}
  virtual void ProcessPacket(const PacketData& packet);
  virtual void OnPlayerJoin(int /*channelID*/, const lan::LanPlayer&) {}
  virtual void OnPlayerLeave(int /*channelID*/, const lan::LanPlayer&) {}
  virtual void OnBuyIn(const PacketData&) {}
  std::map<std::string, std::function<void(const PacketData&)>> cache;  // handlers by the message's name

 private:
  void HandlePlayerJoin(int channelID, const lan::LanPlayer& player);
  void HandlePlayerLeave(int channelID, const lan::LanPlayer& player);
  void LogJoinFailure(int channelID, bool success, const std::string& message);
  Ref<Client> client_;
  FIELDS(Host, Component)
};

std::string PlayerIdOf(const lan::LanPlayer& player);

// Games that were started on this base and never finished.
class MBClient : public Client {
  FIELDS(MBClient, Client)
};
class RummyHost : public Host {
  FIELDS(RummyHost, Host)
};

}  // namespace plazio
