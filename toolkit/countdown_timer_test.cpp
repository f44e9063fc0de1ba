#include "toolkit/countdown_timer.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

using CountdownTimerTest = StageTest;

TEST_F(CountdownTimerTest, ACountdownCallsBackInEachFrameAndOnceAtItsEnd) {
  int updates = 0, ends = 0;
  auto timer = CountdownTimer::Instance();
  const int removed = timer->AddCountdown({1, {}, [&] { ++ends; }});
  timer->AddCountdown({1.5f, [&](float) { ++updates; }, [&] { ++ends; }});
  timer->RemoveCountdown(removed);
  stage.Advance(3s);
  EXPECT_TRUE(ends == 1 && updates >= 89 && updates <= 92) << updates;
}

}  // namespace
}  // namespace plazio
