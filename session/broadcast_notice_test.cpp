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
    notice.set_message(scene);  // a new text each time, because the last notice may still be visible
    server.Push(notice);
    bool isShown = false;
    stage.ForEach<NoticeFlow>(
        [&](NoticeFlow& bar) { isShown = bar.object.FindDescendant("text")->Get<Label>()->text == scene; });
    return isShown;
  };
  EXPECT_FALSE(isShownIn("LoginScene"));
  EXPECT_TRUE(isShownIn("AIO-LoginScene"));
  EXPECT_TRUE(isShownIn("LobbyScene"));
}

}  // namespace
}  // namespace plazio
