#include "session/analytics.h"

#include "engine/run/testing.h"
#include "engine/services/device.h"
#include "platform/simulated/analytics.h"
#include "platform/simulated/facebook.h"
#include "session/tracking.h"

namespace plazio {
namespace {

struct AnalyticsTest : StageTest {
  static constexpr int anyError = 7;
  SimulatedGameAnalytics analytics;
  SimulatedLogService service;
};

TEST_F(AnalyticsTest, InitializationIsRepeatedAtMostThreeTimes) {
  analytics.initializeResult = anyError;
  const auto& manager = stage.Create<GameAnalyticsManager>();
  stage.RunFor(100s);  // long enough for more repetitions
  const size_t firstAttemptAndRepetitions = 1 + 3;
  EXPECT_EQ(analytics.calls.size(), firstAttemptAndRepetitions);
  EXPECT_FALSE(manager.IsInit());
}

TEST_F(AnalyticsTest, APauseIsNotReportedIfTheSdkFailedToStart) {
  analytics.initializeResult = anyError;
  stage.Create<GameAnalyticsManager>();
  stage.Step();
  const size_t initializationCalls = analytics.calls.size();
  stage.SetAppInBackground(true);
  stage.SetAppInBackground(false);
  EXPECT_EQ(analytics.calls.size(), initializationCalls);
}

TEST_F(AnalyticsTest, EachReturnToTheAppIsReportedToFacebook) {
  SimulatedFacebook facebook;
  facebook.canInitializeWithoutSettings = false;  // the SDK needs the component's settings
  auto& tracking = stage.Create<FacebookTrackingManager>();
  EXPECT_EQ(std::ranges::count(facebook.events, "activated"), 0) << "the SDK was initialized without an app id";
  tracking.settings.appid = "100000000000001";
  for (int returnCount = 1; returnCount <= 2; ++returnCount) {
    stage.SetAppInBackground(true);
    stage.SetAppInBackground(false);
    EXPECT_EQ(std::ranges::count(facebook.events, "activated"), returnCount);
  }
}

TEST_F(AnalyticsTest, TheValueOfAnEventIsItsAmountOrLevel) {
  struct : SimulatedFacebook {
    void LogAppEvent(const std::string&, std::optional<double> value, const Details&) override {
      receivedValues.push_back(value);
    }
    std::vector<std::optional<double>> receivedValues;
  } facebook;
  const std::optional<double> noValue, defaultAmount = 0, lostGold = -500, reportedLevel = 15;
  FacebookTrackingManager::LogSuccessLogin("G100001", "Facebook Login", /*isSuccess=*/true);
  FacebookTrackingManager::LogPlazioEvent("Enter Lobby", "First Launch");
  FacebookTrackingManager::LogChangeMoney("G100001", "Lose", -500);
  FacebookTrackingManager::TrackingLevel("G100001", 10);  // only some levels are reported, and this one is not
  FacebookTrackingManager::TrackingLevel("G100001", 15);
  EXPECT_EQ(facebook.receivedValues, (std::vector{noValue, defaultAmount, lostGold, reportedLevel}));
}

TEST_F(AnalyticsTest, EachErrorIsSentOnceWithThePlayersId) {
  Device::appVersion = "1.0.0";
  auto& filter = stage.Create<LogFilter>();
  filter.serviceUrl = "https://logs.example";
  filter.appKey = "key";
  filter.AwakeEx();  // again, because the first call had no address and key
  Logger::Warning("a line before the player's id is known");
  filter.SetUserID("G100001");
  filter.SetUserID("");  // has no effect
  filter.Active();
  filter.Active();  // as after a second login; must not send each line twice
  EXPECT_EQ(service.userId, "G100001");
  ExpectError("no table");
  Logger::Error("no table");
  EXPECT_EQ(service.sentLines, std::vector<std::string>{"Error: no table"});
}

}  // namespace
}  // namespace plazio
