#include "toolkit/brovik_core_inspector.h"

#include "engine/run/testing.h"
#include "net/testing.h"
#include "platform/simulated/android.h"
#include "toolkit/device_info.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"
#include "toolkit/popup_manager.h"
#include "toolkit/preferences.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

struct CoreInspectorTest : SceneTest {
  CoreInspectorTest() {
    stage.buildScene = [](const std::string&, Object&) {};  // all scenes stay empty
    core = Show(R"(
      <BrovikCoreInspector name="core" serviceId="PLAZIO" networkLogLevel="2" targetServer="BETA">
        <betaServer configUrl="https://beta"/>
      </BrovikCoreInspector>)")
               .Get<BrovikCoreInspector>();
  }
  SimulatedAndroid android;
  Ref<BrovikCoreInspector> core;
};

TEST_F(CoreInspectorTest, TheConnectionIsPreparedAtTheStart) {
  EXPECT_EQ(core->connector.pingInterval, 4);
  EXPECT_EQ(core->connector.pingDisconnectCount, 1);
  EXPECT_EQ(core->connector.defaultReqestTimeout, 12);
  EXPECT_THAT(GetDeviceUniqueGUID(), testing::MatchesRegex("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));
  EXPECT_EQ(core->brovikUserSubID, GetDeviceUniqueGUID());
  UserAgent* user = Util::GetUser();
  EXPECT_EQ(user, core->connector.GetUser("PLAZIO", GetDeviceUniqueGUID()));
  EXPECT_TRUE(user);
}

TEST_F(CoreInspectorTest, TheConfigurationServerIsStored) {
  EXPECT_EQ(Preferences::Environment.Get(), "beta");
  EXPECT_EQ(Preferences::ConfigURL.Get(), "https://beta");
}

TEST_F(CoreInspectorTest, TheConnectionSurvivesAChangeOfScene) {
  UserAgent* user = Util::GetUser();
  stage.LoadScene("lobby");
  stage.Step();
  NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>();  // destroyed immediately, because there is one already
  EXPECT_EQ(BrovikCoreInspector::Instance(), core);
  EXPECT_EQ(Util::GetUser(), user);
}

TEST_F(CoreInspectorTest, OnlyKnownServersCanBeSelected) {
  core->SetTargetServer("ReAl");
  EXPECT_EQ(core->targetServer, TargetServer::REAL);
  EXPECT_EQ(core->GetTargetServerData().configUrl, "");  // only betaServer has a URL
  core->SetTargetServer("qa");
  EXPECT_EQ(core->targetServer, TargetServer::REAL);
  EXPECT_EQ(Preferences::Environment.Get(), "ReAl");
}

TEST_F(CoreInspectorTest, NetworkMessagesAreLoggedUpToTheChosenLevel) {
  std::vector<std::string> lines;
  const ScopedSubscription subscription =
      Logger::OnLog().Add([&](const LogMessage& line) { lines.push_back(line.categoryName + ": " + line.text); });
  core->connector.Log(LogLevel::Warn, "slow");
  ASSERT_EQ(core->networkLogLevel, 2);
  // NONE is never logged.
  for (auto level : {NetLogLevel::NONE, NetLogLevel::LV2, NetLogLevel::LV3}) core->connector.Log(level, "a");
  core->SetDebugInfoMode(3);
  core->connector.Log(NetLogLevel::LV3, "b");
  EXPECT_EQ(lines, (std::vector<std::string>{": slow", "Network_LV:2: a", "ConfigLoader: SetDebugInfoMode=[3]",
                                             "Network_LV:3: b"}));
}

TEST_F(CoreInspectorTest, IdleManagersAllocateNoMemory) {
  PopupManager::Instance();
  Indicator::Instance()->object.Add<EscapeSignalReceiver>();  // so that the back key is checked in each frame
  stage.RunFor(1s);                                           // the first frames may allocate memory
  EXPECT_EQ(CountAllocations([&] { stage.RunFor(0.5s); }), 0u);
}

struct ConnectedCoreTest : CoreInspectorTest {
  ConnectedCoreTest() {
    session.Connect("127.0.0.1", server.Port());
    server.Accept();
    stage.timeScale = 0;  // the connection must also work while the game time is stopped
    WaitUntil([&] { return core->connector.IsConnected(); });
  }
  void WaitUntil(const std::function<bool()>& condition) {
    const auto timeout = plazio::Clock::now() + 10s;
    while (!condition() && plazio::Clock::now() < timeout) stage.Step();
    EXPECT_TRUE(condition());
  }
  FakeServer server;
  SessionAgent& session = *core->connector.GetSession();
};

TEST_F(ConnectedCoreTest, AListenerThatThrowsDoesNotStopTheConnection) {
  int messageCount = 0;
  session.AddListener<Base::SnapshotRes>([&](SessionAgent&, const Base::SnapshotRes&) {
    if (++messageCount == 1) throw std::runtime_error("odd message");
  });
  ExpectError("odd message");
  server.Write(Base::SnapshotRes());
  server.Write(Base::SnapshotRes());
  WaitUntil([&] { return messageCount == 2; });
}

TEST_F(CoreInspectorTest, ANetworkLossIsReportedEvenIfTheConnectionIsNew) {
  FakeServer server;
  SessionAgent& session = *core->connector.GetSession();
  std::vector<std::string> events;
  session.onConnectListeners.Add([&](SessionAgent&, bool) { events.push_back("connected"); });
  session.onDisconnectListeners.Add([&](SessionAgent&, const std::string&) { events.push_back("disconnected"); });
  session.Connect("127.0.0.1", server.Port());
  server.Accept();
  while (!core->connector.IsConnected()) std::this_thread::yield();  // no frame runs, so no listener is called yet
  android.ReportNetworkLoss();
  stage.Step();
  EXPECT_EQ(events, (std::vector<std::string>{"connected", "disconnected"}));
  EXPECT_FALSE(core->connector.IsConnected());
}

}  // namespace
}  // namespace plazio
