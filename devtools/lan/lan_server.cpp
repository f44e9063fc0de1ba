#include "devtools/lan/lan_server.h"

#include "devtools/lan/lan_network.h"
#include "engine/services/storage.h"
#include "toolkit/const.h"

namespace plazio {

constexpr int largestMessage = 64 << 10;  // bytes

LanServer::LanServer(Settings settings)
    : settings_(std::move(settings)),
      doors_(settings_.tcpPort, SocketServer::noPort, settings_.isForNetwork),
      udp_(settings_.udpPort, settings_.isForNetwork) {
  if (settings_.lobbyPort) lobby_.emplace(settings_.lobbyPort, settings_.isForNetwork);
  doors_.opened = [this](SocketServer::ConnectionId line) { lines_[line].received = PacketParser(largestMessage); };
  doors_.received = [this](SocketServer::ConnectionId line, std::string_view bytes) { Receive(line, bytes); };
  doors_.closed = [this](SocketServer::ConnectionId line) {
    std::vector<int> left;
    for (auto& [id, channel] : channels_) left.push_back(id);
    for (int id : left) Leave(line, id);
    lines_.erase(line);
  };
  lan::LanSavedChannels saved;
  saved.ParseFromString(Storage::current->files.Read(settings_.saveFile).value_or(""));
  for (auto& rules : saved.channels()) channels_[rules.channel_id()].rules = rules;
}

void LanServer::Poll(double now) {
  doors_.Poll();
  AnswerSearches();
  WatchPulses(now);
}

void LanServer::AnswerSearches() {
  size_t players = 0;
  for (auto& [id, channel] : channels_) players += channel.lines.size();
  lan::LanSearch search;
  Datagrams::Address from;
  while (lobby_ && lobby_->Receive(search, from)) {
    if (!players) continue;  // a player who joined before the host would become the host
    lan::LanFound found;
    found.set_name(settings_.name);
    found.set_player_count(static_cast<int>(players));
    found.set_tcp_port(Port());
    lobby_->Send(found, from);
  }
}

void LanServer::WatchPulses(double now) {
  lan::LanPulse pulse;
  Datagrams::Address from;
  while (udp_.Receive(pulse, from)) {
    for (auto& [line, state] : lines_) {
      if (state.player.id() != pulse.player_id()) continue;
      state.pulse = now;
      udp_.Send(pulse, from);
    }
  }
  for (auto& [line, state] : lines_) {
    if (state.pulse && now - *state.pulse > LanNetwork::patience) doors_.Close(line);
  }
}

void LanServer::Receive(SocketServer::ConnectionId line, std::string_view bytes) {
  try {
    lines_[line].received.Receive(bytes);
    NexlowPacket frame;
    while (lines_[line].received.GetMessage(frame)) Handle(line, frame.packet);
  } catch (const std::runtime_error& error) {  // a program with another protocol
    Print(LogType::Warning, std::string("a line to the LAN server is closed: ") + error.what());
    doors_.Close(line);
  }
}

void LanServer::Handle(SocketServer::ConnectionId line, const Packet& packet) {
  lan::LanPlayer& player = lines_[line].player;
  if (packet.command == WireName<lan::LanEnter>() && !player.id()) {
    player = Parse<lan::LanEnter>(packet.buf).player();
    player.set_id(++lastPlayer_);
    lan::LanEntered entered;
    entered.set_player_id(player.id());
    entered.set_udp_port(udp_.Port());
    Send(line, entered);
  } else if (!player.id()) {
    throw ParseError(packet.command + " before it has entered");
  } else if (packet.command == WireName<lan::LanJoinChannel>()) {
    Join(line, Parse<lan::LanJoinChannel>(packet.buf));
  } else if (packet.command == WireName<lan::LanLeaveChannel>()) {
    Leave(line, Parse<lan::LanLeaveChannel>(packet.buf).channel_id());
  } else if (packet.command == WireName<lan::LanCall>()) {
    Call(line, Parse<lan::LanCall>(packet.buf));
  }
}

void LanServer::Join(SocketServer::ConnectionId line, const lan::LanJoinChannel& request) {
  if (request.leave_current()) {
    std::vector<int> others;
    for (auto& [id, channel] : channels_) {
      if (id != request.channel_id()) others.push_back(id);
    }
    for (int id : others) Leave(line, id);
  }
  Channel& channel = channels_[request.channel_id()];
  channel.rules.set_channel_id(request.channel_id());
  if (channel.rules.level().empty()) channel.rules.set_level(request.level());
  if (!channel.rules.player_limit()) channel.rules.set_player_limit(request.player_limit());
  if (request.persistent()) channel.rules.set_persistent(true);
  SaveChannels();

  lan::LanJoinedChannel joined;
  joined.set_channel_id(request.channel_id());
  const int limit = channel.rules.player_limit();
  if (limit && static_cast<int>(channel.lines.size()) >= limit) {
    joined.set_message("The channel is full");
    return Send(line, joined);
  }
  if (!std::ranges::count(channel.lines, line)) {
    lan::LanPlayerJoined news;
    news.set_channel_id(request.channel_id());
    *news.mutable_player() = lines_[line].player;
    for (SocketServer::ConnectionId other : channel.lines) Send(other, news);
    channel.lines.push_back(line);
  }
  joined.set_success(true);
  joined.set_level(request.level().empty() ? "" : channel.rules.level());
  for (SocketServer::ConnectionId other : channel.lines) *joined.add_players() = lines_[other].player;
  Send(line, joined);
}

void LanServer::Leave(SocketServer::ConnectionId line, int id) {
  const auto channel = channels_.find(id);
  if (channel == channels_.end() || !std::erase(channel->second.lines, line)) return;
  lan::LanPlayerLeft left;
  left.set_channel_id(id);
  left.set_player_id(lines_[line].player.id());
  Send(line, left);
  for (SocketServer::ConnectionId other : channel->second.lines) Send(other, left);
  if (channel->second.lines.empty() && !channel->second.rules.persistent()) channels_.erase(channel);
}

void LanServer::Call(SocketServer::ConnectionId line, lan::LanCall call) {
  const auto channel = channels_.find(call.channel_id());
  if (channel == channels_.end() || !std::ranges::count(channel->second.lines, line)) return;
  const lan::LanPlayer& caller = lines_[line].player;
  const auto id = caller.data().find(Constants::playerID);
  call.mutable_packet()->set_player_id(id == caller.data().end() ? "" : id->second);
  call.mutable_packet()->set_player_network_id(caller.id());
  for (SocketServer::ConnectionId other : channel->second.lines) {
    const bool isHost = other == channel->second.lines.front();
    const int target = call.target();
    if (target == LanNetwork::Everybody || (target == LanNetwork::TheHost && isHost) ||
        target == lines_[other].player.id()) {
      Send(other, call);
    }
  }
}

void LanServer::Send(SocketServer::ConnectionId line, const Message& message) {
  Base::Header header;
  header.set_msg_name(WireName(message));
  doors_.Send(line, EncodeFrame(header, message.SerializeAsString()));
}

void LanServer::SaveChannels() const {
  if (settings_.saveFile.empty()) return;
  lan::LanSavedChannels saved;
  for (auto& [id, channel] : channels_) {
    if (channel.rules.persistent()) *saved.add_channels() = channel.rules;
  }
  Storage::current->files.Write(settings_.saveFile, saved.SerializeAsString());
}

}  // namespace plazio
