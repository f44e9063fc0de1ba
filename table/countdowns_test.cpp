#include "table/countdowns.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

using Countdowns = StageTest;

TEST_F(Countdowns, ActionsWaitForEachOther) {
  std::string told;
  ActionQueue::Finished first;
  ActionQueue::AddAction([&](ActionQueue::Finished done) {
    told += 'a';
    first = done;
  })->totalCountCallback = 2;
  ActionQueue::AddAction([&](ActionQueue::Finished) { told += 'b'; })->timeout = 2;
  ActionQueue::AddAction([&](ActionQueue::Finished) {
    told += 'c';
    throw std::runtime_error("no card");
  });
  ActionQueue::AddAction([&](ActionQueue::Finished done) {
    told += 'd';
    done();
  });
  ExpectError("no card");
  stage.Advance(5s);
  first();
  stage.Advance(1s);
  EXPECT_EQ(told, "a");
  first();
  stage.Advance(1.5s);
  EXPECT_EQ(told, "ab");
  stage.Advance(1s);
  EXPECT_EQ(told, "abcd");
}

TEST_F(Countdowns, TellEachFrameAndOnceAtTheEnd) {
  int updates = 0, ends = 0;
  auto timer = CountdownTimer::Instance();
  const int gone = timer->AddCountdown({1, {}, [&] { ++ends; }});
  timer->AddCountdown({1.5f, [&](float) { ++updates; }, [&] { ++ends; }});
  timer->RemoveCountdown(gone);
  stage.Advance(3s);
  EXPECT_TRUE(ends == 1 && updates >= 89 && updates <= 92) << updates;
  EXPECT_EQ(GetRemainTime(600), "02:50");
  EXPECT_EQ(GetRemainTime(20000), "00:00");
}

}  // namespace
}  // namespace plazio
