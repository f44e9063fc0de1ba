#include "devtools/lan/lan_network.h"

namespace plazio {

COMPONENT(LanNetwork)

bool LanNetwork::StartServer(LanServer::Settings settings) {
  try {
    server_ = std::make_unique<LanServer>(std::move(settings));
  } catch (const std::exception& error) {
    Print(LogType::Warning, std::string("The server does not start: ") + error.what());
  }
  return HasOwnServer();
}

void LanNetwork::Connect(const std::string& host, int port) {
  Disconnect();
  connection_ = std::make_unique<NexlowSocket>(io_.Context(), host, port);
  keepAliveAddress_.host = host;
}

void LanNetwork::Disconnect() {
  if (!connection_) return;
  CloseConnection();
  onDisconnect();
}

void LanNetwork::CloseConnection() {
  connection_.reset();
  keepAliveSocket_.reset();
  playerId_ = 0;
  channels_.clear();
}

void LanNetwork::HandleConnectionLoss(const std::string& reason) {
  const bool wasAccepted = playerId_ != 0;
  CloseConnection();
  if (wasAccepted) {
    onDisconnect();
  } else {
    onConnect(/*success=*/false, reason);
  }
}

void LanNetwork::OnFrame() {
  if (server_) server_->Poll(RealTime());
  if (!connection_) return;
  const bool wasConnectedBefore = connection_->wasEverConnected;
  connection_->Poll();
  if (!wasConnectedBefore && connection_->wasEverConnected) {
    lan::LanEnter enter;
    enter.mutable_player()->set_name(playerName);
    enter.mutable_player()->mutable_data()->insert(dataSentOnConnect.begin(), dataSentOnConnect.end());
    Send(enter);
  }
  try {
    NexlowPacket frame;
    while (connection_ && connection_->parser.GetMessage(frame)) HandleServerMessage(frame.packet);
  } catch (const std::runtime_error& error) {
    return HandleConnectionLoss(error.what());
  }
  if (connection_ && connection_->endReason) {
    const std::string reason = *connection_->endReason;  // a copy, because the connection is destroyed
    return HandleConnectionLoss(reason);
  }
  if (keepAliveSocket_) ExchangeKeepAlives();
}

void LanNetwork::HandleServerMessage(const Packet& packet) {
  if (packet.command == WireName<lan::LanEntered>()) {
    const auto entered = Parse<lan::LanEntered>(packet.buf);
    playerId_ = entered.player_id();
    keepAliveAddress_.port = entered.udp_port();
    onConnect(/*success=*/true, /*error=*/"");
  } else if (packet.command == WireName<lan::LanJoinedChannel>()) {
    const auto joined = Parse<lan::LanJoinedChannel>(packet.buf);
    const int id = joined.channel_id();
    if (joined.success()) channels_[id] = {joined.players().begin(), joined.players().end()};
    if (!joined.level().empty()) Stage::current->LoadScene(joined.level());
    onJoinChannel(id, joined.success(), joined.message());
  } else if (packet.command == WireName<lan::LanPlayerJoined>()) {
    const auto message = Parse<lan::LanPlayerJoined>(packet.buf);
    channels_[message.channel_id()].push_back(message.player());
    onPlayerJoin(message.channel_id(), message.player());
  } else if (packet.command == WireName<lan::LanPlayerLeft>()) {
    const auto message = Parse<lan::LanPlayerLeft>(packet.buf);
    auto& players = channels_[message.channel_id()];
    const auto found = std::ranges::find(players, message.player_id(), &lan::LanPlayer::id);
    if (found == players.end()) return;
    const lan::LanPlayer player = *found;
    players.erase(found);
    if (player.id() != playerId_) return onPlayerLeave(message.channel_id(), player);
    channels_.erase(message.channel_id());
    onLeaveChannel(message.channel_id());
  } else if (packet.command == WireName<lan::LanCall>()) {
    const auto call = Parse<lan::LanCall>(packet.buf);
    PacketData data;
    data.playerID = call.packet().player_id();
    data.playerNetWorkID = call.packet().player_network_id();
    data.command = call.packet().command();
    data.bytes = call.packet().bytes();
    const auto found = callHandlers.find(call.name());
    if (found == callHandlers.end()) return;
    const auto handler = found->second;  // a copy, because the handler may remove itself
    handler(call.channel_id(), data);
  }
}

void LanNetwork::Send(const Message& message) {
  if (!connection_ || !connection_->IsConnected()) return;
  Base::Header header;
  header.set_msg_name(WireName(message));
  connection_->Send(EncodeFrame(header, message.SerializeAsString()));
}

// ---- keep-alive messages --------------------------------------------------------------------------
void LanNetwork::StartKeepAlives(int localPort) {
  const bool isServerOnOtherMachine = keepAliveAddress_.host != "127.0.0.1";
  try {
    keepAliveSocket_.emplace(localPort, isServerOnOtherMachine);
  } catch (const std::exception& error) {  // The connection also works without keep-alive messages.
    return Print(LogType::Warning, "No datagrams from port " + std::to_string(localPort) + ": " + error.what());
  }
  keepAliveReceivedAt_ = 0;
}

void LanNetwork::ExchangeKeepAlives() {
  lan::LanPulse keepAlive;
  DatagramSocket::Address from;
  while (keepAliveSocket_->Receive(keepAlive, from)) keepAliveReceivedAt_ = RealTime();
  if (keepAliveReceivedAt_ && RealTime() - keepAliveReceivedAt_ > timeoutSeconds) return Disconnect();
  constexpr double keepAliveIntervalSeconds = 1;
  if (RealTime() - keepAliveSentAt_ < keepAliveIntervalSeconds) return;
  keepAliveSentAt_ = RealTime();
  keepAlive.set_player_id(playerId_);
  keepAliveSocket_->Send(keepAlive, keepAliveAddress_);
}

// ---- channels -------------------------------------------------------------------------------------
void LanNetwork::JoinChannel(int id, const std::string& scene, bool keepWhenEmpty, int playerLimit,
                             bool leaveOtherChannels) {
  lan::LanJoinChannel request;
  request.set_channel_id(id);
  request.set_level(scene);
  request.set_persistent(keepWhenEmpty);
  request.set_player_limit(playerLimit);
  request.set_leave_current(leaveOtherChannels);
  Send(request);
}

void LanNetwork::LeaveChannel(int id) {
  lan::LanLeaveChannel request;
  request.set_channel_id(id);
  Send(request);
}

std::vector<lan::LanPlayer> LanNetwork::Players(int channel) const {
  const auto found = channels_.find(channel);
  return found == channels_.end() ? std::vector<lan::LanPlayer>() : found->second;
}

int LanNetwork::HostPlayerId(int channel) const {
  const auto players = Players(channel);
  return players.empty() ? 0 : players.front().id();
}

bool LanNetwork::IsHostOfAnyChannel() const {
  return std::ranges::any_of(channels_, [&](auto& channel) { return HostPlayerId(channel.first) == playerId_; });
}

void LanNetwork::Call(int channel, const std::string& name, int target, const PacketData& packet) {
  lan::LanCall call;
  call.set_channel_id(channel);
  call.set_name(name);
  call.set_target(target);
  call.mutable_packet()->set_command(packet.command);
  call.mutable_packet()->set_bytes(packet.bytes);
  Send(call);
}

}  // namespace plazio
