#include "session/reconnect_manager.h"

#include "core/localizing.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_F(SceneTest, ThePlayerIsToldWhenARoomRequestFails) {
  Show(R"(<BrovikCoreInspector serviceId="game"/>)");
  Show("<ReconnectManager/>");
  ScriptedServer server{*this};
  server.SignIn();
  ReconnectManager::Instance()->SetEnable(true);
  std::string told;
  const Subscription hearing = ReconnectManager::roomRefused.Add([&](const std::string& why) { told = why; });
  const auto refuse = [&]<class Request, class Reply>(Request, Reply reply, const char* text) {
    ExpectError("Restore Fail Error");
    server.ExpectMessage<Request>();
    reply.set_result_code(Base::ERROR);
    server.Reply(reply);
    EXPECT_EQ(std::exchange(told, {}), Translate(text));
  };
  UserAgent& user = *Util::GetUser();
  user.CreateRoom({});
  refuse(Base::CreateRoomReq(), Base::CreateRoomRes(), "@Lobby_CreateRoomFail");
  user.JoinRoom("7", {});
  refuse(Base::JoinRoomReq(), Base::JoinRoomRes(), "@Lobby_RoomJoinFail");
  user.AutoJoinRoom(false, {});
  refuse(Base::AutoJoinRoomReq(), Base::AutoJoinRoomRes(), "@Lobby_RoomJoinFail");
  hearing.end();
}

}  // namespace
}  // namespace plazio
