#include "net/session_agent.h"

#include <map>

#include "net/communicator.h"

namespace plazio {

SessionAgent::SessionAgent(Communicator& communicator)
    : PacketDispatcher(communicator), communicator_(communicator), packetManager_(communicator, *this) {
  SetLibraryHandlers();
}

void SessionAgent::SetLibraryHandlers() {
  SetLibraryHandler<Base::InternalConnect>("Connect", [this](const auto& header, const auto& connect) {
    if (!communicator_.IsFromLastConnect(header)) return;
    onConnectListeners(*this, connect.result());
    if (!connect.result()) communicator_.Clear();
  });
  SetLibraryHandler<Base::InternalSocketClose>("CloseSocket", [this](const auto& header, const auto& close) {
    // If the app has reconnected in the meantime, the new connection stays open. The listeners are called in any case,
    // because requests on the old connection get no reply.
    if (communicator_.IsFromLastConnect(header)) communicator_.Clear();
    onDisconnectListeners(*this, close.reason());
  });
  SetLibraryHandler<Base::AuthenticationRes>("Authentication", [this](const auto& header, const auto& reply) {
    communicator_.isSessionAuthenticated = reply.result_code() == Base::TRUE;
    if (reply.result_code() == Base::ERROR) {
      onErrorCommandListeners(*this, GetHeaderErrorCode(header), SessionCommands::AUTHENTICATE);
      return;
    }
    accountId_ = reply.account_id();
    onAuthenticationListeners(*this, reply.result_code() == Base::TRUE, ToPayload(reply.payload()));
  });
  SetLibraryReplyHandler<Base::GetChannelListRes>(
      "GetChannelList", SessionCommands::CHANNEL_LIST, [this](const auto& reply) {
        const std::vector<std::string> ids(reply.channel_list().begin(), reply.channel_list().end());
        onChannelListListeners(*this, reply.result_code() == Base::TRUE, ids);
      });
  SetLibraryReplyHandler<Base::GetChannelInfoRes>(
      "GetChannelInfo", SessionCommands::CHANNEL_INFO, [this](const auto& reply) {
        std::vector<Payload> channels;
        for (const Base::Payload& entry : reply.payload()) {
          Packet channel = ToPayload(entry);
          channels.emplace_back().Add(std::move(channel));
        }
        onChannelInfoListeners(*this, reply.result_code() == Base::TRUE, channels);
      });
}

void SessionAgent::Connect(const std::string& ip, int port) { communicator_.Connect(ip, port); }

void SessionAgent::Authenticate(const std::string& deviceId, const std::string& accountId, const std::string& passwd,
                                const Payload& inPayload) {
  communicator_.Log(NetLogLevel::LV4, "[Authentication][Request] Called");
  Base::AuthenticationReq request;
  request.set_account_id(accountId);
  request.set_password(passwd);
  request.set_device_id(deviceId);
  *request.mutable_payload() = ToPayloadEntries(inPayload.Values());
  Request(request);
}

void SessionAgent::Request(const Packet& packet) {
  // Logs the number of the previous request, because this request has none yet.
  communicator_.Log(NetLogLevel::LV3, "[SessionAgent][Request][seq:", communicator_.lastRequestSeq,
                    "][msg:", packet.command, "]");
  packetManager_.Request(packet);
}

void SessionAgent::Send(const Packet& packet) {
  if (packet.command != "Ping") communicator_.Log(NetLogLevel::LV3, "[SessionAgent][Send][msg:", packet.command, "]");
  packetManager_.Send(packet);
}

void SessionAgent::OnDispatch(NexlowPacket& frame) {
  communicator_.Log(NetLogLevel::LV3, "[SessionAgent][OnDispatch][seq:", frame.header.seq(),
                    "][Msg:", frame.packet.command, "]");
  frame.packet.Decompress();
  Dispatch(frame);
}

void SessionAgent::OnTimeout(const std::string& msgName, int) {
  static const std::map<std::string, SessionCommands> commands{
      {"AuthenticationReq", SessionCommands::AUTHENTICATE},
      {"GetChannelListReq", SessionCommands::CHANNEL_LIST},
      {"GetChannelInfoReq", SessionCommands::CHANNEL_INFO},
  };
  if (const auto found = commands.find(msgName); found != commands.end()) {
    onErrorCommandListeners(*this, ErrorCode::TIMEOUT, found->second);
  } else {
    onErrorCustomCommandListeners(*this, ErrorCode::TIMEOUT, msgName);
  }
}

}  // namespace plazio
