#include "core/loading_scene.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/my_info.h"
#include "core/testing.h"
#include "platform/simulated/android.h"

namespace plazio {
namespace {

TEST_SCENE(TheLoginSceneOpensWhenTheAppIsPrepared) {
  std::vector<std::string> scenes;
  stage.buildScene = [&](const std::string& name, Object& root) {
    scenes.push_back(name);
    if (name == SceneNameLoading) {
      CopyTree(templates.Add("Loading",
                             R"(<Object> <LoadingSceneManager/> <GameModeManager currentGameType="Kimbo"/> </Object>)"),
               root);
    }
  };
  for (bool isAllInOne : {false, true}) {
    AppBuild::UseAssetBundle = isAllInOne;
    scenes.clear();
    stage.LoadScene(SceneNameLoading);
    stage.Step();
    EXPECT_EQ(GameModeManager::GetSceneMode(), GameModeManager::SceneMode::Loading);
    stage.Step();
    EXPECT_EQ(scenes.size(), 1u) << "the login scene opened before the first scene's other objects had started";
    stage.Step();
    EXPECT_EQ(scenes.back(), isAllInOne ? "AIO-LoginScene" : "LoginScene");
    EXPECT_EQ(GameModeManager::GetSceneMode(), GameModeManager::SceneMode::Login);
  }
  ASSERT_TRUE(MyInfo::Instance().GetUserInfo());
  EXPECT_EQ(MyInfo::Instance().UserID(), "");  // the loading scene set an empty record
  EXPECT_EQ(GameModeManager::GetGameScene(), "RummyScene") << "the game was forgotten when the scene changed";
}

TEST_SCENE(TheFrameRateRecoversAfterAPauseInAnyScene) {
  stage.buildScene = [](const std::string&, Object&) {};
  Show("<BackgroundFrameRate/>");
  stage.SetAppInBackground(true);
  EXPECT_EQ(stage.maxFrameRate, 5);
  stage.LoadScene("a scene that opens during the pause");
  stage.Step();
  stage.SetAppInBackground(false);
  EXPECT_EQ(stage.maxFrameRate, 60);
}

TEST_SCENE(ATouchEndsTheIntro) {
  SimulatedAndroid phone;
  int endCount = 0;
  LoadingSceneManager::introPlayed = [&] { ++endCount; };
  stage.buildScene = [](const std::string&, Object&) {};
  // On the persistent root, the manager survives the change to the login scene.
  auto& manager = NewObject(stage.PersistentRoot()).Add<LoadingSceneManager>();
  manager.Start(manager.PlayIntroMovie("intro.mp4"));
  stage.RunFor(0.5s);  // the movie is playing
  EXPECT_EQ(endCount, 0);
  finger.Tap(stage.Find("dark"));  // the background of the simulated phone's movie
  stage.RunFor(0.1s);              // PlayIntroMovie ends in one of the next frames
  EXPECT_EQ(endCount, 1);
  EXPECT_FALSE(Stage::current->Find("dark"));
}

}  // namespace
}  // namespace plazio
