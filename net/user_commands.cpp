// How a user agent handles each message of the library's own protocol.
#include "net/user_agent.h"

namespace plazio {

void UserAgent::SetLibraryHandlers() {
  using enum UserCommands;
  SetLibraryReplyHandler<Base::LoginRes>("Login", LOGIN, [this](const auto& reply) {
    isLogin_ = reply.login_code() == Base::LOGIN_SUCCESS;  // even if result_code is FALSE
    const auto result = static_cast<LoginResultType>(reply.login_code());
    const Payload payload = ToPayload(reply.payload());
    if (reply.is_relogined()) {
      const Payload room = Payload().Add({reply.room_command(), reply.room_rejoin_payload()});
      onReloginListeners(*this, result, reply.service_id(), reply.channel_id(), payload, /*isRejoinedRoom=*/true,
                         reply.rejoined_roomid(), room);
    } else {
      onLoginListeners(*this, result, reply.service_id(), reply.channel_id(), payload);
    }
  });
  SetLibraryReplyHandler<Base::LogoutRes>("Logout", LOGOUT, [this](const auto& reply) {
    const bool success = reply.result_code() == Base::TRUE;
    if (success) isLogin_ = false;
    onLogoutListeners(*this, success);
  });
  SetLibraryHandler<Base::ForceLogoutNoti>("ForceLogout", [this](const auto&, const auto& push) {
    isLogin_ = false;
    onForceLogoutListeners(*this, ToPayload(push.payload()));
  });

  SetLibraryReplyHandler<Base::CreateRoomRes>("CreateRoom", CREATE_ROOM, [this](const auto& reply) {
    onCreateRoomListeners(*this, reply.result_code() == Base::TRUE, reply.room_id(), ToPayload(reply.payload()));
  });
  SetLibraryReplyHandler<Base::JoinRoomRes>("JoinRoom", JOIN_ROOM, [this](const auto& reply) {
    onJoinRoomListeners(*this, reply.result_code() == Base::TRUE, reply.room_id(), ToPayload(reply.payload()));
  });
  SetLibraryReplyHandler<Base::AutoJoinRoomRes>("AutoJoinRoom", AUTOJOIN_ROOM, [this](const auto& reply) {
    const auto result = static_cast<AutoJoinRoomResultType>(reply.resulttype());
    onAutoJoinRoomListeners(*this, result, reply.room_id(), ToPayload(reply.payload()));
  });
  SetLibraryReplyHandler<Base::NamedAutoJoinRoomRes>(
      "NamedAutoJoinRoom", NAMED_AUTOJOIN_ROOM, [this](const auto& reply) {
        onNamedRoomJoinListeners(*this, reply.result_code() == Base::TRUE, reply.room_id(), ToPayload(reply.payload()));
      });
  SetLibraryReplyHandler<Base::LeaveRoomRes>("LeaveRoom", LEAVE_ROOM, [this](const auto& reply) {
    onLeaveRoomListeners(*this, reply.result_code() == Base::TRUE, reply.room_id(), ToPayload(reply.payload()));
  });
  SetLibraryHandler<Base::ForceLeaveRoomRecv>("ForceLeaveRoom", [this](const auto&, const auto& push) {
    onForceLeaveRoomListeners(*this, push.room_id(), ToPayload(push.payload()));
  });

  SetLibraryReplyHandler<Base::MoveChannelRes>("MoveChannel", MOVE_CHANNEL, [this](const auto& reply) {
    onMoveChannelListeners(*this, reply.result_code() == Base::TRUE, ToPayload(reply.payload()));
  });
  SetLibraryHandler<Base::MoveChannelNoti>("MoveChannelNotice", [this](const auto&, const auto& push) {
    onMoveChannelListeners(*this, /*isSuccess=*/true, ToPayload(push.payload()));
  });
  SetLibraryReplyHandler<Base::SnapshotRes>("Snapshot", SNAPSHOT, [this](const auto& reply) {
    onSnapshotListeners(*this, reply.result_code() == Base::TRUE, ToPayload(reply.payload()));
  });
}

}  // namespace plazio
