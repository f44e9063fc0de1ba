#include "net/user_agent.h"

#include <algorithm>
#include <map>

#include "net/connector.h"

namespace plazio {

UserAgent::UserAgent(Communicator& communicator, std::string serviceId, std::string subId)
    : PacketDispatcher(communicator),
      communicator_(communicator),
      packetManager_(communicator, *this),
      serviceId_(std::move(serviceId)),
      subId_(std::move(subId)) {
  SetLibraryHandlers();
}

std::string UserAgent::GetUserId() const {
  const std::string& accountId = communicator_.connector.GetSession()->GetAccountId();
  return subId_.empty() ? accountId : accountId + ":" + subId_;
}

int UserAgent::Request(Packet packet) {
  packet.serviceId = serviceId_;
  packet.subId = subId_;
  communicator_.messageNameLogger(Direction::Sent, packet.command);
  // Logs the number of the previous request, because this request has none yet.
  communicator_.Log(NetLogLevel::LV3, "[UserAgent][Request][seq:", communicator_.lastRequestSeq,
                    "][msg:", packet.command, "]");
  return packetManager_.Request(packet);
}

void UserAgent::Send(Packet packet) {
  packet.serviceId = serviceId_;
  packet.subId = subId_;
  communicator_.messageNameLogger(Direction::Sent, packet.command);
  communicator_.Log(NetLogLevel::LV3, "[UserAgent][Send][msg:", packet.command, "]");
  packetManager_.Send(packet);
}

void UserAgent::Login(const Payload& payload, const std::string& channelId, const std::string& lobbyId) {
  communicator_.Log(NetLogLevel::LV4, "[Login][Request] Called");
  Base::LoginReq request;
  request.set_id(subId_);
  request.set_channel_id(channelId);
  request.set_node_id(lobbyId);
  *request.mutable_payload() = ToPayloadEntries(payload.Values());
  Request(request);
}

void UserAgent::CreateRoom(const std::string& gameId, const Payload& payload) {
  communicator_.Log(NetLogLevel::LV4, serviceId_, ",", GetUserId(), " [CreateRoom][Request] Called");
  Base::CreateRoomReq request;
  request.set_game_id(gameId);
  *request.mutable_payload() = ToPayloadEntries(payload.Values());
  Request(request);
}

void UserAgent::JoinRoom(const std::string& gameId, const std::string& roomId, const Payload& payload) {
  communicator_.Log(NetLogLevel::LV4, serviceId_, ",", GetUserId(), " [JoinRoom][Request] Called");
  Base::JoinRoomReq request;
  request.set_game_id(gameId);
  request.set_room_id(roomId);
  *request.mutable_payload() = ToPayloadEntries(payload.Values());
  Request(request);
}

void UserAgent::AutoJoinRoom(bool isCreateRoomIfNotJoinRoom, const std::string& gameId, const Payload& payload) {
  communicator_.Log(NetLogLevel::LV4, serviceId_, ",", GetUserId(), " [AutoJoinRoom][Request][",
                    isCreateRoomIfNotJoinRoom ? "True" : "False", "] Called");
  Base::AutoJoinRoomReq request;
  request.set_create(isCreateRoomIfNotJoinRoom);
  request.set_game_id(gameId);
  *request.mutable_payload() = ToPayloadEntries(payload.Values());
  Request(request);
}

void UserAgent::OnDispatch(NexlowPacket& frame) {
  frame.packet.Decompress();
  dispatchedSeq_ = frame.header.seq();
  if (!MultiDispatch(frame)) SingleDispatch(frame);
}

bool UserAgent::MultiDispatch(const NexlowPacket& frame) {
  if (frame.packet.command != "MultiMessage") return false;
  const auto batch = Parse<Base::MultiMessage>(frame.packet.buf);
  if (batch.has_reply()) {
    communicator_.Log(NetLogLevel::LV3, "[UserAgent][MultiDispatch][seq:", frame.header.seq(),
                      "][msg:", batch.reply().command(), "]");
  }
  std::vector<Packet> packets = ToPackets(batch.payload());
  std::sort(packets.begin(), packets.end());  // by priority, then by position in the batch
  dispatchedSeq_ = 0;                         // only the reply has the frame's sequence number; it is dispatched last
  for (Packet& packet : packets) {
    const std::string name = packet.command;
    try {
      SingleDispatch(NexlowPacket(std::move(packet)));
    } catch (const std::exception& error) {  // the other messages and the reply are still dispatched
      communicator_.Log(LogLevel::Error, name, " of a batch has failed: ", error.what());
    }
  }
  dispatchedSeq_ = frame.header.seq();
  if (batch.has_reply()) {
    Packet packet = ToPayload(batch.reply());
    NexlowPacket reply(std::move(packet));
    reply.header.set_error_code(frame.header.error_code());  // the frame's error code is that of the reply
    SingleDispatch(reply);
  }
  return true;
}

void UserAgent::SingleDispatch(const NexlowPacket& frame) {
  communicator_.Log(NetLogLevel::LV3, "[UserAgent][SingleDispatch][seq:", frame.header.seq(),
                    "][msg:", frame.packet.command, "]");
  communicator_.messageNameLogger(Direction::Received, frame.packet.command);
  isReplyClaimed_ = false;
  isReplyClaimedByCancelledRequest_ = false;
  Dispatch(frame);
}

bool UserAgent::ClaimMessageAsReplyTo(int seq, bool isStillAwaited) {
  const bool hasSeq = dispatchedSeq_ != 0;  // a message without a sequence number can be the reply to any request
  if (hasSeq && dispatchedSeq_ != seq) return false;
  if (isReplyClaimed_) return false;
  isReplyClaimed_ = true;
  isReplyClaimedByCancelledRequest_ = !isStillAwaited;
  return true;
}

void UserAgent::OnTimeout(const std::string& msgName, int seq) {
  static const std::map<std::string, UserCommands> commands{
      {"LoginReq", UserCommands::LOGIN},
      {"CreateRoomReq", UserCommands::CREATE_ROOM},
      {"JoinRoomReq", UserCommands::JOIN_ROOM},
      {"AutoJoinRoomReq", UserCommands::AUTOJOIN_ROOM},
      {"NamedAutoJoinRoomReq", UserCommands::NAMED_AUTOJOIN_ROOM},
      {"LeaveRoomReq", UserCommands::LEAVE_ROOM},
      {"MoveChannelReq", UserCommands::MOVE_CHANNEL},
      {"SnapshotReq", UserCommands::SNAPSHOT},
      {"LogoutReq", UserCommands::LOGOUT},
  };
  if (const auto found = commands.find(msgName); found != commands.end()) {
    onErrorCommandListeners(*this, ErrorCode::TIMEOUT, found->second);
  } else {
    // With these values, ClaimMessageAsReplyTo tells each listener whether its own request failed.
    dispatchedSeq_ = seq;
    isReplyClaimed_ = false;
    onErrorCustomCommandListeners(*this, ErrorCode::TIMEOUT, msgName);
  }
}

}  // namespace plazio
