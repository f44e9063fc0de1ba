// The app's session with the game server: connects, authenticates, and reports the loss of the connection. Each
// Connector has one. The messages of a logged-in user go through UserAgent instead.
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
  // The result arrives in onConnectListeners. An existing connection is kept, and counts as a success. A new attempt
  // replaces one that is still running, which then reports no result.
  void Connect(const std::string& ip, int port);
  // The result arrives in onAuthenticationListeners. A timeout or an error arrives in onErrorCommandListeners. Without
  // a connection, nothing is sent, and no listener is called. Until the result is a success, all other messages are
  // dropped. `deviceId` is a random id of this run of the app. `passwd` is the login token, not the player's password.
  void Authenticate(const std::string& deviceId, const std::string& accountId, const std::string& passwd,
                    const Payload& inPayload = {});
  // Queues the request until all earlier ones have their replies or have failed.
  void Request(const Packet& packet);
  void Send(const Packet& packet);  // sends immediately; does not wait for a reply
  // Drops all pending and queued requests, and the received messages that the current Update has not handled yet. Sends
  // nothing, and reports no error.
  void FlushQueue() { packetManager_.FlushQueue(); }
  const std::string& GetAccountId() const { return accountId_; }  // from the last AuthenticationRes, even a refusal

  // ---- results; the bool says whether the attempt or request succeeded
  // After a failed attempt to connect, a listener must not call Connect, because the new connection would be closed
  // together with the failed one.
  Event<SessionAgent&, bool> onConnectListeners;
  Event<SessionAgent&, bool, const Payload&> onAuthenticationListeners;
  // Unused, because the app sends no GetChannelListReq. The reply contains the channels' ids.
  Event<SessionAgent&, bool, const std::vector<std::string>&> onChannelListListeners;
  // Unused, because the app sends no GetChannelInfoReq. The reply contains one payload per channel.
  Event<SessionAgent&, bool, const std::vector<Payload>&> onChannelInfoListeners;

  // Called after an established connection ends, also by CloseSocket. The text is the reason. Requests that have no
  // reply yet are dropped, and no error is reported for them.
  Event<SessionAgent&, const std::string&> onDisconnectListeners;
  // Called if one of the requests in SessionCommands times out, or gets an error or an unreadable reply.
  Event<SessionAgent&, ErrorCode, SessionCommands> onErrorCommandListeners;
  // Called if a request that is not in SessionCommands times out or gets an unreadable reply. The text is the request's
  // wire name. An error that the server reports arrives as a normal reply, not here.
  Event<SessionAgent&, ErrorCode, const std::string&> onErrorCustomCommandListeners;

 private:
  friend class Communicator;
  void OnDispatch(NexlowPacket& frame) override;
  void OnTimeout(const std::string& msgName, int seq) override;  // also called for an unreadable reply
  void SetLibraryHandlers();

  Communicator& communicator_;
  PacketManager packetManager_;
  std::string accountId_;
};

}  // namespace plazio
