#include "core/remote_config.h"

#include "core/game_mode.h"
#include "core/testing.h"
#include "portal/scene_testing.h"
#include "toolkit/config_loader.h"
#include "toolkit/preferences.h"
#include "toolkit/server_info.h"

namespace plazio {

using LoadResult = ConfigLoaderResult;

class RemoteConfigTest : public SceneTest {  // a client with a real portal
 public:
  RemoteConfigTest() {
    BrovikCoreInspector& serverSettings = NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>();
    serverSettings.targetServer = TargetServer::LOCAL;
    serverSettings.localServer.configUrl = portal.ConfigUrl();
  }
  LoadResult Load() {
    std::optional<LoadResult> result;
    ConfigLoader::Instance()->LoadStart([&](LoadResult newResult) {
      EXPECT_FALSE(result) << "the callback was called twice";
      result = newResult;
    });
    portal.RunUntil([&] { return result.has_value(); });
    return result.value_or(LoadResult::LoadError);
  }
  PortalForSceneTests portal;
};

TEST_F(RemoteConfigTest, AFailedLoadKeepsTheKnownServers) {
  int classTableRequests = 0;
  ConfigLoader::requestPlayerClasses = [&] { ++classTableRequests; };
  EXPECT_EQ(Load(), LoadResult::Success);
  EXPECT_EQ(classTableRequests, 1);
  ASSERT_EQ(BrovikServerInfo::servers->size(), 1u);
  EXPECT_EQ(BrovikServerInfo::SelectSessionServer()->port, portal.GamePort());
  EXPECT_EQ((*BrovikServerInfo::servers)[0].GetAddress(), "127.0.0.1");

  constexpr Seconds longerThanTheTimeout = 8s;  // the client waits for 6 s
  const char* loadFailed = "Load json from web failed";
  const struct {
    const char* name;
    std::function<void()> cause;
    LoadResult result;
    size_t serverCount;       // number of servers after the load
    const char* loggedError;  // an empty string if nothing is logged
  } faults[] = {
      {"404", [&] { portal.FailConfiguration(404); }, LoadResult::LoadError, 1, loadFailed},
      {"503", [&] { portal.FailConfiguration(503); }, LoadResult::LoadError, 1, loadFailed},
      {"empty", [&] { portal.ServeBadConfiguration(BadConfiguration::Empty); }, LoadResult::LoadError, 1, loadFailed},
      {"a web page", [&] { portal.ServeBadConfiguration(BadConfiguration::WebPage); }, LoadResult::LoadError, 1,
       loadFailed},
      {"slow", [&] { portal.DelayConfiguration(longerThanTheTimeout); }, LoadResult::Timeout, 1, loadFailed},
      {"no servers", [&] { portal.ServeBadConfiguration(BadConfiguration::NoServers); }, LoadResult::Success, 0, ""},
      {"an unreadable server", [&] { portal.ServeBadConfiguration(BadConfiguration::UnreadableServer); },
       LoadResult::Success, 0, "list of game servers"}};
  for (const auto& fault : faults) {
    SCOPED_TRACE(fault.name);
    if (*fault.loggedError) ExpectError(fault.loggedError);
    fault.cause();
    EXPECT_EQ(Load(), fault.result);
    EXPECT_EQ(BrovikServerInfo::servers->size(), fault.serverCount);
  }
  EXPECT_EQ(Load(), LoadResult::Success);
}

TEST_F(RemoteConfigTest, ADeveloperCanForceAServer) {
  auto& settings = NewObject(stage.SceneRoot()).Add<ConfigJsonComponent>();
  settings.forceConnectServer = true;
  settings.ipAddress = "10.0.0.7";
  settings.port = 4000;
  stage.Step();
  EXPECT_EQ(Preferences::Environment.Get(), "local");
  EXPECT_EQ(Load(), LoadResult::Success);
  ASSERT_EQ(BrovikServerInfo::servers->size(), 1u);
  EXPECT_EQ((*BrovikServerInfo::servers)[0], (BrovikServerData{"10.0.0.7", "", 4000}));
}

TEST_F(RemoteConfigTest, SettingsAndChannelsAreReadFromTheConfig) {
  QuenvarConfigData& config = QuenvarConfigData::Instance();
  EXPECT_EQ(Load(), LoadResult::Success);
  config.LoadData();
  EXPECT_EQ(config.GetClientNumber("sendGiftLevel"), 5);
  EXPECT_EQ(config.GetClientText("sendGiftLevel", "none"), "none");  // the default, because the value is a number
  EXPECT_TRUE(config.GetClientFlag("guestLoginAOS"));
  EXPECT_EQ(config.GetClientSetting("unknown"), nullptr);
  EXPECT_EQ(config.channelList[0].channelEnterLimitMoney, std::numeric_limits<int64_t>::max());
  EXPECT_EQ(config.channelList[0].seedMoneyList, (std::vector{100, 500}));
  Show("<GameModeManager currentGameType='Tienlen'/>");
  for (int i = 0; i < 20; ++i) EXPECT_TRUE(config.GetRandomChannelID().starts_with("TIENLEN:"));
}

TEST_F(RemoteConfigTest, AFailedRefreshKeepsTheKnownChannels) {
  QuenvarConfigData& config = QuenvarConfigData::Instance();
  EXPECT_EQ(Load(), LoadResult::Success);
  config.LoadData();
  const size_t tienlenChannelCount = 4;
  const auto countRefreshedChannels = [&] {  // the callback gets channels each time
    size_t count = 0;
    config.RefreshChannelList("tienlen", [&](auto& channels) { count = channels.size(); });
    portal.RunUntil([&] { return count > 0; });
    return count;
  };
  EXPECT_EQ(countRefreshedChannels(), tienlenChannelCount);
  for (auto fault : {BadConfiguration::Empty, BadConfiguration::WebPage, BadConfiguration::NoChannels}) {
    portal.ServeBadConfiguration(fault);
    ExpectError("RefreshChannelList");
    EXPECT_EQ(countRefreshedChannels(), tienlenChannelCount) << int(fault);
  }
}

TEST_F(RemoteConfigTest, SettingsAreKeptWhenALaterLoadFails) {
  QuenvarConfigData& config = QuenvarConfigData::Instance();
  EXPECT_EQ(Load(), LoadResult::Success);
  config.LoadData();
  portal.FailConfiguration(503);
  ExpectError("Load json from web failed");
  EXPECT_EQ(Load(), LoadResult::LoadError);
  EXPECT_EQ(config.GetClientText("sendgoldnewUser"), "100,000");
}

TEST(AllInOneChannels, AreRecognisedByTheirIds) {
  QuenvarConfigData config;
  EXPECT_EQ(config.GetAIOChannelID(), "AIO:SPACE");
  for (const char* id : {"aio:1", "AIO:2", "XITO:1"}) config.channelList.emplace_back().channelID = id;
  EXPECT_EQ(config.GetAIOChannelID(), "AIO:2");

  config.channelListAIO.resize(2);
  config.channelListAIO[0].channelID = "XITO:1";
  config.channelListAIO[1].channelID = "TIENLEN_1_1:0";
  config.channelListAIO[1].isLobby = true;
  EXPECT_EQ(config.GetListGameLobbyAIO(), (std::vector{GameType::Tienlen, GameType::TienlenVS}));
}

TEST_F(RemoteConfigTest, EachCharacterOfAForbiddenWordIsMasked) {
  EXPECT_EQ(Load(), LoadResult::Success);
  QuenvarConfigData& config = QuenvarConfigData::Instance();
  config.LoadData();
  EXPECT_EQ(config.CheckForbiddenWords("Ồ BADword, badwordbadword!"), "Ồ *******, **************!");
  EXPECT_EQ(config.CheckForbiddenWords("bad word"), "bad word");
}

}  // namespace plazio
