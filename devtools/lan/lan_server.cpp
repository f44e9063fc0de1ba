#include "devtools/lan/lan_server.h"

#include "devtools/lan/lan_network.h"
#include "engine/services/storage.h"
#include "toolkit/const.h"

namespace plazio {

constexpr int maxMessageBytes = 64 << 10;

LanServer::LanServer(Settings settings)
    : settings_(std::move(settings)),
      tcpServer_(settings_.tcpPort, SocketServer::noHttpPort, settings_.reachesOtherMachines),
      keepAliveSocket_(settings_.keepAlivePort, settings_.reachesOtherMachines) {
  if (settings_.searchPort) searchSocket_.emplace(*settings_.searchPort, settings_.reachesOtherMachines);
  tcpServer_.onConnectionOpened = [this](SocketServer::ConnectionId connection) {
    connections_[connection].parser = PacketParser(maxMessageBytes);
  };
  tcpServer_.onBytesReceived = [this](SocketServer::ConnectionId connection, std::string_view bytes) {
    ReceiveBytes(connection, bytes);
  };
  tcpServer_.onConnectionClosed = [this](SocketServer::ConnectionId connection) {
    std::vector<int> channelIds;  // a copy, because LeaveChannel may delete a channel
    for (auto& [id, channel] : channels_) channelIds.push_back(id);
    for (int id : channelIds) LeaveChannel(connection, id);
    connections_.erase(connection);
  };
  lan::LanSavedChannels saved;
  saved.ParseFromString(Storage::current->files.Read(settings_.saveFile).value_or(""));
  for (auto& rules : saved.channels()) channels_[rules.channel_id()].rules = rules;
}

void LanServer::Poll(double now) {
  tcpServer_.Poll();
  ReplyToSearches();
  HandleKeepAlives(now);
}

void LanServer::ReplyToSearches() {
  size_t playerCount = 0;
  for (auto& [id, channel] : channels_) playerCount += channel.connectionIds.size();
  lan::LanSearch search;
  DatagramSocket::Address from;
  while (searchSocket_ && searchSocket_->Receive(search, from)) {
    // The first player who joins becomes the host. So no search may find the server before the player who started it
    // has joined.
    if (!playerCount) continue;
    lan::LanFound found;
    found.set_name(settings_.name);
    found.set_player_count(static_cast<int>(playerCount));
    found.set_tcp_port(Port());
    searchSocket_->Send(found, from);
  }
}

void LanServer::HandleKeepAlives(double now) {
  lan::LanPulse keepAlive;
  DatagramSocket::Address from;
  while (keepAliveSocket_.Receive(keepAlive, from)) {
    for (auto& [id, connection] : connections_) {
      if (connection.player.id() != keepAlive.player_id()) continue;
      connection.lastKeepAliveAt = now;
      keepAliveSocket_.Send(keepAlive, from);
    }
  }
  for (auto& [id, connection] : connections_) {
    if (connection.lastKeepAliveAt && now - *connection.lastKeepAliveAt > LanNetwork::timeoutSeconds) {
      tcpServer_.CloseAfterSending(id);
    }
  }
}

void LanServer::ReceiveBytes(SocketServer::ConnectionId connection, std::string_view bytes) {
  try {
    connections_[connection].parser.Receive(bytes);
    NexlowPacket frame;
    while (connections_[connection].parser.GetMessage(frame)) HandleMessage(connection, frame.packet);
  } catch (const std::runtime_error& error) {  // The other program uses another protocol.
    Print(LogType::Warning, std::string("The LAN server closes a connection: ") + error.what());
    tcpServer_.CloseAfterSending(connection);
  }
}

void LanServer::HandleMessage(SocketServer::ConnectionId connection, const Packet& packet) {
  lan::LanPlayer& player = connections_[connection].player;
  if (packet.command == WireName<lan::LanEnter>() && !player.id()) {
    player = Parse<lan::LanEnter>(packet.buf).player();
    player.set_id(++lastPlayerId_);
    lan::LanEntered entered;
    entered.set_player_id(player.id());
    entered.set_udp_port(keepAliveSocket_.Port());
    Send(connection, entered);
  } else if (!player.id()) {
    throw ParseError(packet.command + " was sent before LanEnter");
  } else if (packet.command == WireName<lan::LanJoinChannel>()) {
    JoinChannel(connection, Parse<lan::LanJoinChannel>(packet.buf));
  } else if (packet.command == WireName<lan::LanLeaveChannel>()) {
    LeaveChannel(connection, Parse<lan::LanLeaveChannel>(packet.buf).channel_id());
  } else if (packet.command == WireName<lan::LanCall>()) {
    ForwardCall(connection, Parse<lan::LanCall>(packet.buf));
  }
}

void LanServer::JoinChannel(SocketServer::ConnectionId connection, const lan::LanJoinChannel& request) {
  if (request.leave_current()) {
    std::vector<int> otherChannelIds;
    for (auto& [id, channel] : channels_) {
      if (id != request.channel_id()) otherChannelIds.push_back(id);
    }
    for (int id : otherChannelIds) LeaveChannel(connection, id);
  }
  Channel& channel = channels_[request.channel_id()];
  channel.rules.set_channel_id(request.channel_id());
  // The protocol calls the scene `level`.
  if (channel.rules.level().empty()) channel.rules.set_level(request.level());
  if (!channel.rules.player_limit()) channel.rules.set_player_limit(request.player_limit());
  if (request.persistent()) channel.rules.set_persistent(true);
  SavePersistentChannels();

  lan::LanJoinedChannel joined;
  joined.set_channel_id(request.channel_id());
  const int limit = channel.rules.player_limit();
  if (limit && static_cast<int>(channel.connectionIds.size()) >= limit) {
    joined.set_message("The channel is full");
    return Send(connection, joined);
  }
  if (!std::ranges::count(channel.connectionIds, connection)) {
    lan::LanPlayerJoined notification;
    notification.set_channel_id(request.channel_id());
    *notification.mutable_player() = connections_[connection].player;
    for (SocketServer::ConnectionId other : channel.connectionIds) Send(other, notification);
    channel.connectionIds.push_back(connection);
  }
  joined.set_success(true);
  if (!request.level().empty()) joined.set_level(channel.rules.level());  // the client then opens this scene
  for (SocketServer::ConnectionId other : channel.connectionIds) *joined.add_players() = connections_[other].player;
  Send(connection, joined);
}

void LanServer::LeaveChannel(SocketServer::ConnectionId connection, int channelId) {
  const auto channel = channels_.find(channelId);
  if (channel == channels_.end() || !std::erase(channel->second.connectionIds, connection)) return;
  lan::LanPlayerLeft left;
  left.set_channel_id(channelId);
  left.set_player_id(connections_[connection].player.id());
  Send(connection, left);
  for (SocketServer::ConnectionId other : channel->second.connectionIds) Send(other, left);
  if (channel->second.connectionIds.empty() && !channel->second.rules.persistent()) channels_.erase(channel);
}

void LanServer::ForwardCall(SocketServer::ConnectionId connection, lan::LanCall call) {
  const auto channel = channels_.find(call.channel_id());
  if (channel == channels_.end() || !std::ranges::count(channel->second.connectionIds, connection)) return;
  const lan::LanPlayer& caller = connections_[connection].player;
  const auto id = caller.data().find(Constants::playerID);
  call.mutable_packet()->set_player_id(id == caller.data().end() ? "" : id->second);
  call.mutable_packet()->set_player_network_id(caller.id());
  for (SocketServer::ConnectionId other : channel->second.connectionIds) {
    const bool isHost = other == channel->second.connectionIds.front();
    const int target = call.target();
    if (target == LanNetwork::Everybody || (target == LanNetwork::TheHost && isHost) ||
        target == connections_[other].player.id()) {
      Send(other, call);
    }
  }
}

void LanServer::Send(SocketServer::ConnectionId connection, const Message& message) {
  Base::Header header;
  header.set_msg_name(WireName(message));
  tcpServer_.Send(connection, EncodeFrame(header, message.SerializeAsString()));
}

void LanServer::SavePersistentChannels() const {
  if (settings_.saveFile.empty()) return;
  lan::LanSavedChannels saved;
  for (auto& [id, channel] : channels_) {
    if (channel.rules.persistent()) *saved.add_channels() = channel.rules;
  }
  Storage::current->files.Write(settings_.saveFile, saved.SerializeAsString());
}

}  // namespace plazio
