#include "session/analytics.h"

#include "engine/run/testing.h"
#include "engine/services/device.h"
#include "platform/simulated/analytics.h"
#include "platform/simulated/facebook.h"
#include "session/tracking.h"

namespace plazio {
namespace {

struct AnalyticsTest : StageTest {
  SimulatedGameAnalytics analytics;
  SimulatedLogService service;
};

TEST_F(AnalyticsTest, InitializationIsRepeatedAtMostThreeTimes) {
  analytics.initializeResult = 7;
  auto& manager = stage.CreateFromTemplateOrPlain<GameAnalyticsManager>();
  stage.Advance(100s);
  EXPECT_EQ(analytics.calls.size(), 4u);
  stage.SetAppInBackground(true);
  stage.SetAppInBackground(false);
  EXPECT_TRUE(analytics.calls.size() == 4 && !manager.IsInit());
}

TEST_F(AnalyticsTest, EachOpeningOfTheAppIsReportedToFacebook) {
  SimulatedFacebook facebook;
  facebook.initializesWithoutSettings = false;  // the SDK needs the component's settings
  auto& tracking = stage.CreateFromTemplateOrPlain<FacebookTrackingManager>();
  EXPECT_EQ(std::ranges::count(facebook.events, "activated"), 0);
  tracking.settings.appid = "100000000000001";
  for (int openCount = 1; openCount <= 2; ++openCount) {
    stage.SetAppInBackground(true);
    stage.SetAppInBackground(false);
    EXPECT_EQ(std::ranges::count(facebook.events, "activated"), openCount);
  }
}

TEST_F(AnalyticsTest, OnlyAmountsAreSentToFacebookAsASum) {
  struct : SimulatedFacebook {
    void LogAppEvent(const std::string&, std::optional<double> sum, const Details&) override { sums.push_back(sum); }
    std::vector<std::optional<double>> sums;
  } facebook;
  FacebookTrackingManager::LogSuccessLogin("G100001", "Facebook Login", true);
  FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "First Launch");
  FacebookTrackingManager::LogChangeMoney("G100001", "Lose", -500);
  for (int level : {10, 15}) FacebookTrackingManager::TrackingLevel("G100001", level);
  EXPECT_EQ(facebook.sums, (std::vector<std::optional<double>>{{}, 0, -500, 15}));
}

TEST_F(AnalyticsTest, EachErrorIsSentOnceWithThePlayersId) {
  Device::appVersion = "1.0.0";
  auto& filter = stage.CreateFromTemplateOrPlain<LogFilter>();
  filter.serviceUrl = "https://logs.example";
  filter.appKey = "key";
  filter.AwakeEx();
  Logger::Warning("a line before the player's id is known");
  filter.SetUserID("G100001");
  filter.SetUserID("");
  filter.Active();
  filter.Active();
  EXPECT_EQ(service.userId, "G100001");
  ExpectError("no table");
  Logger::Error("no table");
  EXPECT_EQ(service.lines, std::vector<std::string>{"Error: no table"});
}

}  // namespace
}  // namespace plazio
