#include "toolkit/countdown_timer.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

using CountdownTimerTest = StageTest;

TEST_F(CountdownTimerTest, ACountdownCallsBackInEachFrameAndOnceAtItsEnd) {
  int updateCount = 0, endCount = 0;
  auto countUpdate = [&](float) { ++updateCount; };
  auto countEnd = [&] { ++endCount; };
  auto timer = CountdownTimer::Instance();
  const int removedId = timer->AddCountdown({.remainTime = 1, .onUpdate = {}, .onComplete = countEnd});
  timer->AddCountdown({.remainTime = 1.5f, .onUpdate = countUpdate, .onComplete = countEnd});
  timer->RemoveCountdown(removedId);
  stage.Advance(3s);
  EXPECT_EQ(endCount, 1);
  EXPECT_NEAR(updateCount, 90, 2);  // 1.5 seconds have 90 frames
}

}  // namespace
}  // namespace plazio
