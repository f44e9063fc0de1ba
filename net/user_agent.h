// A user of one service: the app's door for all that it says to the game server once the connection is authenticated.
#pragma once
#include <string>

#include "net/defines.h"
#include "net/packet_dispatcher.h"
#include "net/packet_manager.h"

namespace plazio {

class UserAgent final : public PacketDispatcher<UserAgent>, private IAgent {
 public:
  UserAgent(Communicator& communicator, std::string serviceId, std::string subId);

  const std::string& GetServiceId() const { return serviceId_; }
  const std::string& GetSubId() const { return subId_; }
  std::string GetUserId() const;  // account and sub id

  int Request(Packet packet);  // numbered; the next one waits for its reply. 0: it was dropped
  void Send(Packet packet);    // at once; no reply is awaited
  void FlushQueue() { packetManager_.FlushQueue(); }

  // For whoever has asked, while a message of the awaited class is dispatched: whether it is his answer. One that bears
  // a number answers that request, any other the first who asks here. isWanted: false for a question that was given up.
  // While a request is reported as unanswered: whether it is his.
  bool ClaimReply(int number, bool isWanted = true);
  // One that was given up has taken it. If the server never answered that one, it belongs to the next.
  bool IsReplyAmbiguous() const { return isReplyAmbiguous_; }

  // Answered by the login or relogin callbacks; before it, all else is dropped.
  void Login(const Payload& payload, const std::string& channelId, const std::string& lobbyId);
  bool IsLogind() const { return isLoggedIn_; }

  // The game is the agent's own service unless another is named.
  void CreateRoom(const Payload& payload) { CreateRoom(serviceId_, payload); }
  void CreateRoom(const std::string& gameId, const Payload& payload);
  void JoinRoom(const std::string& roomId, const Payload& payload) { JoinRoom(serviceId_, roomId, payload); }
  void JoinRoom(const std::string& gameId, const std::string& roomId, const Payload& payload);
  void AutoJoinRoom(bool isCreateRoomIfNotJoinRoom, const Payload& payload) {
    AutoJoinRoom(isCreateRoomIfNotJoinRoom, serviceId_, payload);
  }
  void AutoJoinRoom(bool isCreateRoomIfNotJoinRoom, const std::string& gameId, const Payload& payload);

  template <class... Results> using Listeners = Event<UserAgent&, Results...>;
  using Text = const std::string&;

  Listeners<LoginResultType, Text /*serviceId*/, Text /*channelId*/, const Payload&> onLoginListeners;
  // Instead of a login, when the server still knew the user: also where he was, and what that room has to say.
  Listeners<LoginResultType, Text /*serviceId*/, Text /*channelId*/, const Payload&, bool /*isRejoinedRoom*/,
            Text /*roomId*/, const Payload& /*roomPayload*/>
      onReloginListeners;
  Listeners<bool> onLogoutListeners;
  Listeners<const Payload&> onForceLogoutListeners;

  Listeners<AutoJoinRoomResultType, Text /*roomId*/, const Payload&> onAutoJoinRoomListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onCreateRoomListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onJoinRoomListeners;
  Listeners<bool, Text /*roomName*/, const Payload&> onNamedRoomJoinListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onLeaveRoomListeners;
  Listeners<Text /*roomId*/, const Payload&> onForceLeaveRoomListeners;
  Listeners<bool, const Payload&> onMoveChannelListeners;
  Listeners<bool, const Payload&> onSnapshotListeners;

  // A request was answered with an error or not in time: one of the library's own, or another by its wire name.
  Listeners<ErrorCode, UserCommands> onErrorCommandListeners;
  Listeners<ErrorCode, Text> onErrorCustomCommandListeners;

 private:
  friend class Communicator;
  void OnDispatch(NexlowPacket& frame) override;
  void OnTimeout(const std::string& msgName, int seq) override;
  bool MultiDispatch(const NexlowPacket& frame);
  void SingleDispatch(const NexlowPacket& frame);
  void SetLibraryHandlers();

  Communicator& communicator_;
  PacketManager packetManager_;
  const std::string serviceId_;
  const std::string subId_;
  bool isLoggedIn_ = false;
  int currentSeq_ = 0;           // of the frame that is dispatched, or of the request that is reported
  bool isReplyClaimed_ = false;  // what it brings has answered somebody
  bool isReplyAmbiguous_ = false;
};

}  // namespace plazio
