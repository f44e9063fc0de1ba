#include "devtools/trials/all_in_one.h"

#include "core/app_build.h"
#include "core/remote_config.h"
#include "core/testing.h"
#include "portal/portal.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {
namespace {

TEST_SCENE(AGameIsDownloadedAndOpened) {
  Portal portal({.content = Packages::BesideProgram() + "/../zips"});
  NewObject(stage.Kept()).Add<BrovikCoreInspector>().devServer.configUrl = portal.ConfigUrl();
  auto until = [&](const std::function<bool()>& holds) {  // frames of a millisecond: the portal answers in real time
    for (int i = 0; i < 20000 && !holds(); ++i) {
      portal.hall.doors.Wait(0.0005);
      portal.Poll();
      stage.Step(1ms);
    }
    return holds();
  };
  stage.LoadScene("GamesScene");
  ASSERT_TRUE(until([] { return !QuenvarConfigData::Instance().GetClientText("assetBundleURL").empty(); }));
  auto tap = [&](const char* row) { finger.Tap(*stage.Find(row).Children()[0]); };
  tap("downloads");
  EXPECT_TRUE(until([&] { return Packages::HasDownload("xito") && !packages.IsMounted("tienlen"); }));
  tap("loads");
  EXPECT_TRUE(until([&] { return stage.SceneName() == SceneNameXito; }));
}

}  // namespace
}  // namespace plazio
