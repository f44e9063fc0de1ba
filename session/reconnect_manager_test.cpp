#include "session/reconnect_manager.h"

#include "core/popup_message.h"
#include "core/popup_util.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_F(SceneTest, WhoeverGetsNoSeatReadsSoWhateverTheReason) {
  Show(R"(<BrovikCoreInspector serviceId="game"/>)");
  Show("<ReconnectManager/>");
  ServerByHand server{*this};
  server.SignIn();
  ReconnectManager::Instance()->SetEnable(true);
  int refused = 0;
  const Subscription hearing = ReconnectManager::roomRefused.Add([&] { ++refused; });
  const auto refuse = [&]<class Request, class Reply>(Request, Reply reply, const char* text) {
    ExpectError("Restore Fail Error");
    server.Read<Request>();
    reply.set_result_code(Base::ERROR);
    server.Reply(reply);
    auto* notice = PopupUtil::FindPopup<PopupMessage>();
    ASSERT_TRUE(notice);
    EXPECT_EQ(notice->object.FindBelow("message")->Get<Label>()->text, Translate(text));
    notice->Hide();
    stage.Advance(1s);
  };
  UserAgent& user = *Util::GetUser();
  user.CreateRoom({});
  refuse(Base::CreateRoomReq(), Base::CreateRoomRes(), "@Lobby_CreateRoomFail");
  user.JoinRoom("7", {});
  refuse(Base::JoinRoomReq(), Base::JoinRoomRes(), "@Lobby_RoomJoinFail");
  user.AutoJoinRoom(false, {});
  refuse(Base::AutoJoinRoomReq(), Base::AutoJoinRoomRes(), "@Lobby_RoomJoinFail");
  EXPECT_EQ(refused, 3);
  hearing.end();
}

}  // namespace
}  // namespace plazio
