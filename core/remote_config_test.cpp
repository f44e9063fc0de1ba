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
  const QuenvarConfigData& LoadConfigData() {
    EXPECT_EQ(Load(), LoadResult::Success);
    QuenvarConfigData::Instance().LoadData();
    return QuenvarConfigData::Instance();
  }
  PortalForSceneTests portal;
};

TEST_F(RemoteConfigTest, TheConfigNamesTheGameServer) {
  EXPECT_EQ(Load(), LoadResult::Success);
  ASSERT_EQ(BrovikServerInfo::servers->size(), 1u);
  EXPECT_EQ(BrovikServerInfo::SelectSessionServer()->port, portal.GamePort());
  EXPECT_EQ((*BrovikServerInfo::servers)[0].GetAddressWithoutPort(), "127.0.0.1");
}

TEST_F(RemoteConfigTest, EachLoadRequestsThePlayerClasses) {
  int requestCount = 0;
  ConfigLoader::requestPlayerClasses = [&] { ++requestCount; };
  for (int load = 1; load <= 2; ++load) {
    EXPECT_EQ(Load(), LoadResult::Success);
    EXPECT_EQ(requestCount, load);
  }
}

TEST_F(RemoteConfigTest, AFailedLoadKeepsTheKnownServers) {
  EXPECT_EQ(Load(), LoadResult::Success);
  constexpr Seconds longerThanTheTimeout = 8s;  // the client waits for 6 s
  const struct {
    const char* name;
    std::function<void()> cause;
    LoadResult result = LoadResult::LoadError;
  } faults[] = {{"404", [&] { portal.FailNextConfiguration(404); }},
                {"503", [&] { portal.FailNextConfiguration(503); }},
                {"empty", [&] { portal.BreakNextConfiguration(BadConfiguration::Empty); }},
                {"a web page", [&] { portal.BreakNextConfiguration(BadConfiguration::WebPage); }},
                {"slow", [&] { portal.DelayNextConfiguration(longerThanTheTimeout); }, LoadResult::Timeout}};
  for (const auto& fault : faults) {
    SCOPED_TRACE(fault.name);
    ExpectError("Load json from web failed");
    fault.cause();
    EXPECT_EQ(Load(), fault.result);
    EXPECT_EQ(BrovikServerInfo::servers->size(), 1u);
  }
  EXPECT_EQ(Load(), LoadResult::Success);
}

TEST_F(RemoteConfigTest, AConfigWithoutAReadableServerRemovesTheKnownOnes) {
  EXPECT_EQ(Load(), LoadResult::Success);
  portal.BreakNextConfiguration(BadConfiguration::NoServers);
  EXPECT_EQ(Load(), LoadResult::Success);
  EXPECT_TRUE(BrovikServerInfo::servers->empty());

  EXPECT_EQ(Load(), LoadResult::Success);  // the next configuration is valid again
  ASSERT_EQ(BrovikServerInfo::servers->size(), 1u);
  portal.BreakNextConfiguration(BadConfiguration::UnreadableServer);
  ExpectError("list of game servers");
  EXPECT_EQ(Load(), LoadResult::Success);
  EXPECT_TRUE(BrovikServerInfo::servers->empty());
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

TEST_F(RemoteConfigTest, OnlyAMissingOrWrongSettingHasTheDefaultValue) {
  const QuenvarConfigData& config = LoadConfigData();
  EXPECT_EQ(config.GetClientNumber("sendGiftLevel"), 5);             // the portal's value
  EXPECT_EQ(config.GetClientText("sendGiftLevel", "none"), "none");  // the default, because the value is a number
  EXPECT_TRUE(config.GetClientFlag("guestLoginAOS"));                // the portal's value
  EXPECT_EQ(config.GetClientSetting("unknown"), nullptr);
  EXPECT_EQ(config.GetClientNumber("unknown", 7), 7);
}

TEST_F(RemoteConfigTest, TheConfigHasTheGoldLimitAndStakesOfAChannel) {
  const ChannelData& channel = LoadConfigData().channelList[0];                    // the portal's first channel
  EXPECT_EQ(channel.channelEnterLimitMoney, std::numeric_limits<int64_t>::max());  // unlimited
  EXPECT_EQ(channel.seedMoneyList, (std::vector{100, 500}));
}

TEST_F(RemoteConfigTest, ARandomChannelBelongsToTheCurrentGame) {
  const QuenvarConfigData& config = LoadConfigData();
  Show("<GameModeManager currentGameType='Tienlen'/>");
  for (int i = 0; i < 20; ++i) EXPECT_TRUE(config.GetRandomChannelID().starts_with("TIENLEN:"));
}

TEST_F(RemoteConfigTest, AFailedRefreshKeepsTheKnownChannels) {
  LoadConfigData();
  const size_t tienlenChannelCount = 4;
  const auto countRefreshedChannels = [&] {
    size_t count = 0;
    QuenvarConfigData::Instance().RefreshChannelList("tienlen", [&](auto& channels) { count = channels.size(); });
    portal.RunUntil([&] { return count > 0; });  // the callback gets channels even if the download fails
    return count;
  };
  EXPECT_EQ(countRefreshedChannels(), tienlenChannelCount);
  for (auto fault : {BadConfiguration::Empty, BadConfiguration::WebPage, BadConfiguration::EmptyChannelListResponse}) {
    portal.BreakNextConfiguration(fault);
    ExpectError("RefreshChannelList");
    EXPECT_EQ(countRefreshedChannels(), tienlenChannelCount) << int(fault);
  }
}

TEST_F(RemoteConfigTest, SettingsAreKeptWhenALaterLoadFails) {
  const QuenvarConfigData& config = LoadConfigData();
  portal.FailNextConfiguration(503);
  ExpectError("Load json from web failed");
  EXPECT_EQ(Load(), LoadResult::LoadError);
  EXPECT_EQ(config.GetClientText("sendgoldnewUser"), "100,000");
}

TEST(AllInOneChannels, AreRecognisedByTheirIds) {
  QuenvarConfigData config;
  EXPECT_EQ(config.GetAIOChannelID(), "AIO:SPACE");
  for (const char* id : {"aio:1", "AIO:2", "XITO:1"}) config.channelList.emplace_back().channelID = id;
  EXPECT_EQ(config.GetAIOChannelID(), "AIO:2");  // the last match counts

  config.channelListAIO.resize(2);
  config.channelListAIO[0].channelID = "XITO:1";
  config.channelListAIO[1].channelID = "TIENLEN_1_1:0";
  config.channelListAIO[1].isLobby = true;
  // The channel of Xi to is no lobby. "tienlen_1_1" also contains "tienlen", so both games are offered.
  EXPECT_EQ(config.GetListGameLobbyAIO(), (std::vector{GameType::Tienlen, GameType::TienlenVS}));
}

TEST_F(RemoteConfigTest, EachCharacterOfAForbiddenWordIsMasked) {
  const QuenvarConfigData& config = LoadConfigData();
  EXPECT_EQ(config.CheckForbiddenWords("Ồ BADword, badwordbadword!"), "Ồ *******, **************!");
  EXPECT_EQ(config.CheckForbiddenWords("bad word"), "bad word");
}

}  // namespace plazio
