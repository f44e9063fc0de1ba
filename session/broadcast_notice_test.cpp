#include "session/broadcast_notice.h"

#include "core/testing.h"
#include "net/testing.h"
#include "toolkit/util.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

TEST_SCENE(TheLoginSceneOfASingleGameAppHidesBroadcastNotices) {
  stage.buildScene = [](const std::string&, Object&) {};
  Show(R"(<Object> <BrovikCoreInspector serviceId="PLAZIO"/> <BroadcastNoticeManager/> </Object>)");
  FakeServer server;
  BrovikCoreInspector::Instance()->connector.GetSession()->Connect("127.0.0.1", server.Port());
  server.Accept();
  int receivedCount = 0;
  Util::GetUser()->AddListener<Common::BroadcastNoticeToC>([&](UserAgent&, const auto&) { ++receivedCount; });
  auto isShownIn = [&](const char* scene) {
    stage.LoadScene(scene);
    stage.Step();
    Common::BroadcastNoticeToC notice;
    notice.set_message("Chào bạn!");
    Base::Header header;
    header.set_service("PLAZIO");
    header.set_subid(Util::GetUser()->GetSubId());
    server.Write(notice, header);
    const int previousCount = receivedCount;
    while (receivedCount == previousCount) stage.Step();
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
