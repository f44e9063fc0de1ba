// The app's session with the game server: connects, authenticates, and reports the loss of the connection. Each
// Connector has one. Its messages belong to no user.
#pragma once
#include <string>
#include <vector>

#include "net/defines.h"
#include "net/packet_dispatcher.h"
#include "net/packet_manager.h"

namespace plazio {

class SessionAgent final : public PacketDispatcher<SessionAgent>, private IAgent {
 public:
  explicit SessionAgent(Communicator& communicator);

  // Connects to an IP address or host name by TCP, or by WebSocket if `ip` begins with "ws://" or "wss://".
  // The result arrives in onConnectListeners. An existing connection is kept, and counts as a success.
  void Connect(const std::string& ip, int port);
  // The result arrives in onAuthenticationListeners. Until it is a success, all other messages are dropped.
  void Authenticate(const std::string& deviceId, const std::string& accountId, const std::string& passwd,
                    const Payload& inPayload = {});
  void Request(const Packet& packet);  // queues a request; it is sent when the request before it has its reply
  void Send(const Packet& packet);     // sends immediately; no reply is expected
  // Drops all pending and queued requests, and the received messages that the current Update has not handled yet. Sends
  // nothing.
  void FlushQueue() { packetManager_.FlushQueue(); }
  const std::string& GetAccountId() const { return accountId_; }  // as in the last AuthenticationRes

  // In each of these events, the bool says whether the attempt or request succeeded.
  //
  // After a failed attempt to connect, a listener must not call Connect, because the new connection would be closed
  // together with the failed one.
  Event<SessionAgent&, bool> onConnectListeners;
  Event<SessionAgent&, bool, const Payload&> onAuthenticationListeners;
  // The reply to a GetChannelListReq: the channels' ids.
  Event<SessionAgent&, bool, const std::vector<std::string>&> onChannelListListeners;
  // The reply to a GetChannelInfoReq: one payload per channel.
  Event<SessionAgent&, bool, const std::vector<Payload>&> onChannelInfoListeners;

  // Called after an established connection ends. The text is the reason.
  Event<SessionAgent&, const std::string&> onDisconnectListeners;
  // Called if one of the requests in SessionCommands times out, or if the server replies to it with an error.
  Event<SessionAgent&, ErrorCode, SessionCommands> onErrorCommandListeners;
  // Called if any other request times out or gets an unreadable reply. The text is the request's wire name. An error
  // that the server reports arrives as a normal reply, not here.
  Event<SessionAgent&, ErrorCode, const std::string&> onErrorCustomCommandListeners;

 private:
  friend class Communicator;
  void OnDispatch(NexlowPacket& frame) override;
  void OnTimeout(const std::string& msgName, int seq) override;
  void SetLibraryHandlers();

  Communicator& communicator_;
  PacketManager packetManager_;
  std::string accountId_;  // as in the last AuthenticationRes; kept when the connection ends
};

}  // namespace plazio
