#include "devtools/trials/all_in_one.h"

#include "core/app_build.h"
#include "core/remote_config.h"
#include "core/testing.h"
#include "portal/scene_testing.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {
namespace {

TEST_SCENE(AGameIsDownloadedAndOpened) {
  const std::string downloadsFolder = Packages::FindBundledPackagesFolder() + "/../zips";
  PortalForSceneTests portal(downloadsFolder);
  NewObject(stage.PersistentRoot()).Add<BrovikCoreInspector>().devServer.configUrl = portal.ConfigUrl();
  stage.LoadScene("GamesScene");
  // The configuration has the address of the downloads.
  portal.RunUntil([] { return !QuenvarConfigData::Instance().GetClientText("assetBundleURL").empty(); });
  auto tapButtonOfXito = [&](const char* row) { finger.Tap(*stage.Find(row).Children()[0]); };
  tapButtonOfXito("downloads");  // also unloads the content of the other games
  portal.RunUntil([&] { return Packages::HasDownload("xito") && !packages.IsMounted("tienlen"); });
  tapButtonOfXito("loads");
  portal.RunUntil([&] { return stage.SceneName() == SceneNameXito; });
}

}  // namespace
}  // namespace plazio
