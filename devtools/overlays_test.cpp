#include "devtools/overlays.h"

#include "devtools/network_check.h"
#include "devtools/purchase/simulated_library.h"
#include "engine/run/testing.h"
#include "net/connector.h"
#include "platform/simulated/ads.h"
#include "platform/simulated/analytics.h"
#include "platform/simulated/android.h"
#include "toolkit/brovik_core_inspector.h"
#include "toolkit/popup_manager.h"
#include "toolkit/ui_console.h"

namespace plazio {
namespace {

TEST_SCENE(OnlyLeavingAToolRemovesTheManagers) {
  packages.devtoolsScenes = {"MenuScene", "DiceTestScene"};
  NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>();
  PopupManager::Instance();  // creates the manager
  stage.LoadScene("MenuScene");
  stage.RunFor(0.1s);
  gui.Tap("[1 : DiceTestScene]");
  stage.RunFor(0.1s);
  EXPECT_EQ(stage.SceneName(), "DiceTestScene");
  EXPECT_TRUE(BrovikCoreInspector::HasInstance()) << "leaving the menu removed the managers";
  NewObject(stage.SceneRoot()).Add<JumpScene>().isShow = true;
  stage.Step();
  gui.Tap("[0 : MenuScene]");
  stage.RunFor(0.1s);
  EXPECT_EQ(stage.SceneName(), "MenuScene");
  EXPECT_FALSE(BrovikCoreInspector::HasInstance()) << "leaving the tool kept BrovikCoreInspector";
  EXPECT_FALSE(PopupManager::HasInstance()) << "leaving the tool kept the popup manager";
}

TEST_SCENE(EveryToolOpensAndLeadsBackToTheMenu) {
  SimulatedAndroid phone;
  SimulatedAds ads;
  SimulatedIAPPlugin purchases;
  SimulatedLogService logService;
  AddOverlays("MenuScene");
  ExpectError("Load json from web failed");  // The test has no network.
  for (const std::string& scene : packages.devtoolsScenes) {
    SCOPED_TRACE(scene);
    stage.LoadScene(scene);
    stage.RunFor(0.5s);
    SaveScreenshotIfRequested("tool-" + scene);
    input.KeyDown(SDLK_ESCAPE);  // the back key
    input.KeyUp(SDLK_ESCAPE);
    stage.RunFor(0.1s);
    ASSERT_FALSE(stage.hasQuit);
    EXPECT_EQ(stage.SceneName(), "MenuScene");
    EXPECT_FALSE(UIConsole::IsOpen()) << "the console stayed open";
  }
}

TEST_SCENE(TheTestScreenShowsAndHidesPopups) {
  stage.LoadScene("PopupScene");
  stage.RunFor(0.1s);
  auto press = [&](const char* button) {
    gui.Tap(button);
    stage.RunFor(0.2s);  // until the popup has opened or closed
  };
  PopupManager& manager = *PopupManager::Instance();
  press("show popup - Sample");
  press("reserve Popup - SamplePopup");
  EXPECT_EQ(manager.Showing().size(), 1u);
  EXPECT_EQ(manager.Waiting().size(), 1u) << "the reserved popup did not wait for the open one";
  SaveScreenshotIfRequested("test-popups");
  ExpectError("Not Found popup prefab");
  press("show popup - select not exist file");
  press("hide popup");
  EXPECT_EQ(manager.Showing().size(), 1u) << "the reserved popup did not open after the other one closed";
  EXPECT_EQ(manager.Waiting().size(), 0u);
}

class Listener : public Component {
 public:
  std::string events;  // + for each connect, - for each disconnect

 private:
  void OnNetworkConnect() { events += '+'; }
  void OnNetworkDisconnect() { events += '-'; }
  FIELDS(Listener, Component, OnNetworkConnect, OnNetworkDisconnect)
};
COMPONENT(Listener)

TEST_SCENE(ListenersAreNotifiedOfNetworkChanges) {
  auto& check = *NetworkCheck::Instance();
  auto& listener = NewObject(stage.SceneRoot()).Add<Listener>();
  auto& destroyedListener = NewObject(stage.SceneRoot()).Add<Listener>();
  auto changeNetwork = [&](NetworkKind network) {
    Device::networkOverride = network;
    stage.RunFor(1.1s);  // The network is checked once a second.
  };
  Device::networkOverride = NetworkKind::Mobile;
  check.AddNetworkConnectHandler(nullptr);  // is ignored
  check.AddNetworkConnectHandler(listener.object);
  check.AddNetworkConnectHandler(listener.object);
  check.AddNetworkConnectHandler(destroyedListener.object);
  changeNetwork(NetworkKind::WifiOrCable);
  EXPECT_EQ(listener.events, "") << "a change to another kind of network was reported";
  changeNetwork(NetworkKind::None);
  EXPECT_EQ(listener.events, "--") << "a listener that was added twice was not called twice";
  destroyedListener.object.DestroyNow();
  check.RemoveNetworkConnectHandler(listener.object);
  changeNetwork(NetworkKind::WifiOrCable);
  EXPECT_EQ(listener.events, "--+") << "a listener that was added twice and removed once was not called once";
  check.RemoveNetworkConnectHandler(listener.object);
  changeNetwork(NetworkKind::None);
  EXPECT_EQ(listener.events, "--+") << "a removed listener was called";
}

TEST_SCENE(TheHeartBeatSetsThePingsAndTimeouts) {
  auto& connector = NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>().connector;
  constexpr int otherValue = 99;
  connector.pingInterval = connector.pingDisconnectCount = connector.defaultReqestTimeout = otherValue;
  HeartBeat::Instance();  // creates the component, which sets the values
  EXPECT_EQ(connector.pingInterval, 4);
  EXPECT_EQ(connector.pingDisconnectCount, 1);
  EXPECT_EQ(connector.defaultReqestTimeout, 12);
}

}  // namespace
}  // namespace plazio
