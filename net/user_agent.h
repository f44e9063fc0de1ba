// Sends one user's requests to the game server, and passes the server's messages to listeners. Connector::CreateUser
// creates it before the login, and it stays after a logout.
#pragma once
#include <string>

#include "net/defines.h"
#include "net/packet_dispatcher.h"
#include "net/packet_manager.h"

namespace plazio {

class UserAgent final : public PacketDispatcher<UserAgent>, private IAgent {
 public:
  UserAgent(Communicator& communicator, std::string serviceId, std::string subId);

  const std::string& GetServiceId() const { return serviceId_; }  // the app's name at the game server
  const std::string& GetSubId() const { return subId_; }          // distinguishes the users of one service
  std::string GetUserId() const;  // "account:subId", or only the account if the sub id is empty

  // Queues the request until all earlier ones have their replies or have failed. Returns the sequence number, or
  // 0 if the request was dropped because the user is not logged in.
  int Request(Packet packet);
  // Sends immediately, or drops the message if the user is not logged in. A reply arrives without a number. If no reply
  // arrives, no error is reported.
  void Send(Packet packet);
  // Drops all pending and queued requests, and the received messages that the current Update has not handled yet. Sends
  // nothing, and reports no error. If a listener calls this during a batch (MultiMessage), the rest of the batch still
  // arrives.
  void FlushQueue() { packetManager_.FlushQueue(); }

  // Listeners call this to find out whether the message that they received is the reply to the request with the
  // sequence number `seq`. Only one listener can claim a message. A message without a number goes to the first listener
  // that claims it. Pass false for `isStillAwaited` if the request was cancelled.
  //
  // In onErrorCustomCommandListeners, returns whether the request with the number `seq` is the one that failed.
  bool ClaimMessageAsReplyTo(int seq, bool isStillAwaited = true);
  // Returns whether the message was claimed for a cancelled request. If the server ignored that request, a message
  // without a number is the reply to a later request of the same kind.
  bool IsReplyClaimedByCancelledRequest() const { return isReplyClaimedByCancelledRequest_; }

  // ---- requests; results arrive in the listeners of the same name, errors and timeouts in onErrorCommandListeners

  // The result arrives in onLoginListeners or onReloginListeners. Before the session is authenticated, nothing is sent,
  // and no listener is called. Before the login, all other messages are dropped. `channelId` can be any channel of the
  // game, because the user does not enter it. The server ignores `lobbyId`.
  void Login(const Payload& payload, const std::string& channelId, const std::string& lobbyId);
  bool IsLogind() const { return isLogin_; }  // true after LOGIN_SUCCESS, even if the payload refuses the player

  // Creates a room in the user's channel and joins it. The server ignores `gameId`, also in the requests below.
  void CreateRoom(const Payload& payload) { CreateRoom(serviceId_, payload); }
  void CreateRoom(const std::string& gameId, const Payload& payload);
  void JoinRoom(const std::string& roomId, const Payload& payload) { JoinRoom(serviceId_, roomId, payload); }
  void JoinRoom(const std::string& gameId, const std::string& roomId, const Payload& payload);
  // Joins a room that the server chooses in the user's channel. If no room fits and `isCreateRoomIfNotJoinRoom` is
  // true, the server may create one.
  void AutoJoinRoom(bool isCreateRoomIfNotJoinRoom, const Payload& payload) {
    AutoJoinRoom(isCreateRoomIfNotJoinRoom, serviceId_, payload);
  }
  void AutoJoinRoom(bool isCreateRoomIfNotJoinRoom, const std::string& gameId, const Payload& payload);

  template <class... Results> using Listeners = Event<UserAgent&, Results...>;
  using Text = const std::string&;

  // ---- results and notices; a bool without a name says whether the request succeeded

  // The result of a login, unless it is passed to onReloginListeners. `channelId` is the one that was passed to Login.
  Listeners<LoginResultType, Text /*serviceId*/, Text /*channelId*/, const Payload&> onLoginListeners;
  // Called instead of onLoginListeners if the server still has the user's location. `isRejoinedRoom` is always true,
  // but `roomId` is empty if the user is not in a room. `roomPayload` always contains one packet, but the server leaves
  // it empty.
  Listeners<LoginResultType, Text /*serviceId*/, Text /*channelId*/, const Payload&, bool /*isRejoinedRoom*/,
            Text /*roomId*/, const Payload& /*roomPayload*/>
      onReloginListeners;
  Listeners<bool> onLogoutListeners;                 // unused; the app sends no LogoutReq
  Listeners<const Payload&> onForceLogoutListeners;  // the server logged the user out without a request

  // The user is in a room only if `roomId` is not empty.
  Listeners<AutoJoinRoomResultType, Text /*roomId*/, const Payload&> onAutoJoinRoomListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onCreateRoomListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onJoinRoomListeners;
  Listeners<bool, Text /*roomId*/, const Payload&> onNamedRoomJoinListeners;  // unused; for a NamedAutoJoinRoomReq
  Listeners<bool, Text /*roomId*/, const Payload&> onLeaveRoomListeners;  // unused; the app leaves with an ExitRoomToS
  Listeners<Text /*roomId*/, const Payload&> onForceLeaveRoomListeners;   // the server says that the user is in no room
  Listeners<bool, const Payload&> onMoveChannelListeners;  // unused; for a MoveChannelReq or MoveChannelNoti
  Listeners<bool, const Payload&> onSnapshotListeners;     // unused; the app sends no SnapshotReq

  // Called if one of the requests in UserCommands times out, or gets an error or an unreadable reply.
  Listeners<ErrorCode, UserCommands> onErrorCommandListeners;
  // Called if a request that is not in UserCommands times out or gets an unreadable reply. The text is the request's
  // wire name. An error that the server reports arrives as a normal reply, not here.
  Listeners<ErrorCode, Text> onErrorCustomCommandListeners;

 private:
  friend class Communicator;
  void OnDispatch(NexlowPacket& frame) override;
  void OnTimeout(const std::string& msgName, int seq) override;  // also called for an unreadable reply
  // Dispatches the messages of a batch. Returns false if the frame is not a batch.
  bool MultiDispatch(const NexlowPacket& frame);
  void SingleDispatch(const NexlowPacket& frame);  // `frame` can also be one message of a batch
  void SetLibraryHandlers();

  Communicator& communicator_;
  PacketManager packetManager_;
  const std::string serviceId_, subId_;
  bool isLogin_ = false;         // the last login had LOGIN_SUCCESS, and no logout or disconnect followed
  int dispatchedSeq_ = 0;        // number of the message being dispatched or of the failed request; 0 if it has none
  bool isReplyClaimed_ = false;  // whether a listener has claimed the message that is being dispatched
  bool isReplyClaimedByCancelledRequest_ = false;
};

}  // namespace plazio
