#include "session/broadcast_notice.h"

#include "session/testing.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

TEST_SCENE(TheLoginSceneOfASingleGameAppHidesBroadcastNotices) {
  stage.buildScene = [](const std::string&, Object&) {};
  Show(R"(<Object> <BrovikCoreInspector serviceId="game"/> <BroadcastNoticeManager/> </Object>)");
  ScriptedServer server(*this);
  server.LogIn();
  auto isShownIn = [&](const char* scene) {
    stage.LoadScene(scene);
    stage.Step();
    Common::BroadcastNoticeToC notice;
    notice.set_message("Chào bạn!");
    server.Push(notice);
    bool isShown = false;
    stage.ForEach<NoticeFlow>([&](NoticeFlow&) { isShown = true; });
    return isShown;
  };
  EXPECT_FALSE(isShownIn("LoginScene"));
  EXPECT_TRUE(isShownIn("AIO-LoginScene"));
  EXPECT_TRUE(isShownIn("LobbyScene"));
}

}  // namespace
}  // namespace plazio
