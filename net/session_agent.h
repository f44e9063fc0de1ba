// The connection as the app sees it: opened, authenticated, and lost.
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

  // To an IP address or a host by TCP; by WebSocket to "ws://" or "wss://" and a host.
  void Connect(const std::string& ip, int port);
  void Authenticate(const std::string& deviceId, const std::string& accountId, const std::string& passwd,
                    const Payload& inPayload = {});
  void Request(const Packet& packet);  // numbered; the next one waits for its reply
  void Send(const Packet& packet);     // at once; no reply is awaited
  void FlushQueue() { packetManager_.FlushQueue(); }
  const std::string& GetAccountId() const { return accountId_; }  // as the server last confirmed it

  // False: there is no connection, and one that a listener asks for at once is closed with the failed one.
  Event<SessionAgent&, bool> onConnectListeners;
  Event<SessionAgent&, bool, const Payload&> onAuthenticationListeners;
  Event<SessionAgent&, bool, const std::vector<std::string>&> onChannelListListeners;  // channel ids
  Event<SessionAgent&, bool, const std::vector<Payload>&> onChannelInfoListeners;
  Event<SessionAgent&, const std::string&> onDisconnectListeners;  // with the reason
  // A request was answered with an error or not in time: one of the library's own, or another by its wire name.
  Event<SessionAgent&, ErrorCode, SessionCommands> onErrorCommandListeners;
  Event<SessionAgent&, ErrorCode, const std::string&> onErrorCustomCommandListeners;

 private:
  friend class Communicator;
  void OnDispatch(NexlowPacket& frame) override;
  void OnTimeout(const std::string& msgName, int seq) override;
  void SetLibraryHandlers();

  Communicator& communicator_;
  PacketManager packetManager_;
  std::string accountId_;
};

}  // namespace plazio
