#include "toolkit/countdown_timer.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

struct CountdownTimerTest : StageTest {
  int AddCountdown(float seconds) {
    return CountdownTimer::Instance()->AddCountdown(
        {.remainTime = seconds, .onUpdate = [this](float) { ++updateCount; }, .onComplete = [this] { ++endCount; }});
  }
  int updateCount = 0, endCount = 0;
};

TEST_F(CountdownTimerTest, ACountdownCallsBackInEachFrame) {
  AddCountdown(1.5f);
  stage.RunFor(3s);
  EXPECT_NEAR(updateCount, 90, 2);  // 1.5 seconds have 90 frames
}

TEST_F(CountdownTimerTest, ACountdownEndsOnce) {
  AddCountdown(1.5f);
  stage.RunFor(1.4s);
  EXPECT_EQ(endCount, 0);
  stage.RunFor(2s);
  EXPECT_EQ(endCount, 1);
}

TEST_F(CountdownTimerTest, ARemovedCountdownDoesNotEnd) {
  const int id = AddCountdown(1);
  CountdownTimer::Instance()->RemoveCountdown(id);
  stage.RunFor(2s);
  EXPECT_EQ(endCount, 0);
}

}  // namespace
}  // namespace plazio
