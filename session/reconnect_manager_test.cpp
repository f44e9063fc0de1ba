#include "session/reconnect_manager.h"

#include "core/localizing.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_F(SceneTest, AFailedRoomRequestRaisesAnEventWithTheReason) {
  Show(R"(<BrovikCoreInspector serviceId="game"/>)");
  Show("<ReconnectManager/>");
  ScriptedServer server{*this};
  server.LogIn();
  ReconnectManager::Instance()->SetEnable(true);
  std::string shownReason;
  const ScopedSubscription subscription =
      ReconnectManager::roomRequestFailed.Add([&](const std::string& reason) { shownReason = reason; });
  // The server refuses the client's last request. `textKey` is the reason that the lobby must show.
  const auto refuse = [&]<class Request, class Reply>(Request, Reply reply, const char* textKey) {
    ExpectError("Restore Fail Error");
    server.ExpectNextMessage<Request>();
    reply.set_result_code(Base::ERROR);
    server.Reply(reply);
    EXPECT_EQ(shownReason, Translate(textKey));
    shownReason.clear();
  };
  UserAgent& user = *Util::GetUser();
  user.CreateRoom(/*payload=*/{});
  refuse(Base::CreateRoomReq(), Base::CreateRoomRes(), "@Lobby_CreateRoomFail");
  user.JoinRoom("7", /*payload=*/{});
  refuse(Base::JoinRoomReq(), Base::JoinRoomRes(), "@Lobby_RoomJoinFail");
  user.AutoJoinRoom(/*isCreateRoomIfNotJoinRoom=*/false, /*payload=*/{});
  refuse(Base::AutoJoinRoomReq(), Base::AutoJoinRoomRes(), "@Lobby_RoomJoinFail");
}

}  // namespace
}  // namespace plazio
