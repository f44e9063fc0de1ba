#include "devtools/lan/client_and_host.h"

#include "table/action_queue.h"
#include "toolkit/const.h"
#include "toolkit/packet_log.h"

namespace plazio {

COMPONENT(Client)
COMPONENT(Host)
COMPONENT(MBClient)
COMPONENT(RummyHost)

static constexpr const char* callToHost = "HostRecvPacketFromClient";
static constexpr const char* callToClient = "ClientRecvPacketFromHost";

static LanNetwork& Network() { return *LanNetwork::Instance(); }

std::string PermanentPlayerId(const lan::LanPlayer& player) {
  const auto found = player.data().find(Constants::playerID);
  return found == player.data().end() ? "" : found->second;
}

// ---- the client ---------------------------------------------------------------------------------
void Client::OnCreated() {
  instance_ = *this;
  ClientNetwork::GameClient = [] { return instance_.Get(); };
  ClientNetwork::Disconnect = [] {
    if (instance_) instance_->Disconnect();
    ActionQueue::KillAll();
  };
}

void Client::OnActive() {
  Network().callHandlers[callToHost] = [this](int, const PacketData& packet) {
    if (Network().IsHostOfAnyChannel()) EventHostRecvPacketFromClient(packet);
  };
  Network().callHandlers[callToClient] = [this](int channel, const PacketData& packet) {
    if (packet.playerNetWorkID == Network().HostPlayerId(channel)) ClientRecvPacketFromHost(packet);
  };
}

void Client::OnInactive() {
  if (!LanNetwork::HasInstance()) return;
  Network().callHandlers.erase(callToHost);
  Network().callHandlers.erase(callToClient);
  Disconnect();
}

void Client::SendPacket(const Message& message) {
  const std::string& ownPermanentId = Network().dataSentOnConnect[Constants::playerID];
  const PacketData packet(Network().PlayerId(), ownPermanentId, message);
  Logger::Info(Format("[Send] Cmd:{0}  Content: {1}", packet.command, ToLogText(message)), "Client");
  Network().Call(lanTableChannel, callToHost, LanNetwork::TheHost, packet);
}

void Client::ClientRecvPacketFromHost(const PacketData& packet) {
  Logger::Info(Format("[RecvFrom] [{0}]  Cmd:{1}", packet.playerID, packet.command), "Client");
}

void Client::Disconnect() {
  Network().Disconnect();
  Network().StopServer();
}

// ---- the host -------------------------------------------------------------------------------------
std::string Host::HostPlayerID() { return Network().dataSentOnConnect[Constants::playerID]; }

void Host::Initialize(Client& client) {
  ListenUntilInactive(client.EventHostRecvPacketFromClient, &Host::ProcessPacket);
  ListenUntilInactive(Network().onPlayerJoin, &Host::HandlePlayerJoin);
  ListenUntilInactive(Network().onPlayerLeave, &Host::HandlePlayerLeave);
  ListenUntilInactive(Network().onJoinChannel, &Host::LogJoinFailure);
  const auto players = Network().Players(lanTableChannel);
  // The host is the first player. Init and SetupCallBack can already find the host in networkPlayers.
  if (!players.empty()) networkPlayers[PermanentPlayerId(players[0])] = players[0];
  Init();
  SetupCallBack();
  for (auto& player : players) HandlePlayerJoin(lanTableChannel, player);
}

void Host::HandlePlayerJoin(int channelID, const lan::LanPlayer& player) {
  // If the player reconnects before the old connection times out, this replaces the old connection's entry.
  if (channelID == lanTableChannel) networkPlayers[PermanentPlayerId(player)] = player;
  OnPlayerJoin(channelID, player);
}

void Host::HandlePlayerLeave(int channelID, const lan::LanPlayer& player) {
  const auto found = networkPlayers.find(PermanentPlayerId(player));
  const bool isCurrentConnection = found != networkPlayers.end() && found->second.id() == player.id();
  if (channelID == lanTableChannel && isCurrentConnection) networkPlayers.erase(found);
  OnPlayerLeave(channelID, player);
}

void Host::LogJoinFailure(int, bool success, const std::string& message) {
  if (!success) Log(this, "Join channel failed: " + message, "Host");
}

void Host::ProcessPacket(const PacketData& packet) {
  Log(this,
      Format("[Recv] [{0}][{1}]  Cmd:[{2}]", packet.playerID, std::to_string(packet.playerNetWorkID), packet.command),
      "Host");
  if (const auto handler = cache.find(packet.command); handler != cache.end()) handler->second(packet);
}

void Host::HostSendPacketToAll(const Message& message) {
  const PacketData packet(Network().PlayerId(), HostPlayerID(), message);
  Log(this, Format("[SendAll] Cmd:{0}  Content: {1}", packet.command, ToLogText(message)), "Host");
  HostSendPacketToAll(packet);
}
void Host::HostSendPacketToAll(const PacketData& packet) {
  Network().Call(lanTableChannel, callToClient, LanNetwork::Everybody, packet);
}

void Host::HostSendPacketToPlayer(const std::string& playerID, const Message& message) {
  const PacketData packet(Network().PlayerId(), HostPlayerID(), message);
  Log(this, Format("[SendTo] [{0}]  Cmd:{1}  Content: {2}", playerID, packet.command, ToLogText(message)), "Host");
  HostSendPacketToPlayer(playerID, packet);
}
void Host::HostSendPacketToPlayer(const std::string& playerID, const PacketData& packet) {
  const auto player = networkPlayers.find(playerID);
  if (player == networkPlayers.end()) return Logger::Warning("this player is no longer in room: " + playerID);
  Network().Call(lanTableChannel, callToClient, player->second.id(), packet);
}

}  // namespace plazio
