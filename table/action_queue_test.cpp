#include "table/action_queue.h"

#include "core/testing.h"

namespace plazio {
namespace {

using ActionQueueTest = StageTest;

TEST_F(ActionQueueTest, AnActionWaitsForAllCallbacksOfThePreviousOne) {
  std::string log;
  ActionQueue::FinishedCallback finishA;
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback finished) {
    log += 'a';
    finishA = finished;
  })->SetTotalCountCallback(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'b'; });
  stage.Advance(5s);  // without a timeout, the first action may take any time
  finishA();
  stage.Advance(1s);
  EXPECT_EQ(log, "a");
  finishA();
  stage.Advance(0.1s);
  EXPECT_EQ(log, "ab");
}

TEST_F(ActionQueueTest, AnActionWithoutACallbackEndsAtItsTimeout) {
  std::string log;
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'a'; })->SetTimeout(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'b'; });
  stage.Advance(1.5s);
  EXPECT_EQ(log, "a");
  stage.Advance(1s);
  EXPECT_EQ(log, "ab");
}

TEST_F(ActionQueueTest, AFailedActionDoesNotBlockTheQueue) {
  bool isNextStarted = false;
  ActionQueue::AddAction([](ActionQueue::FinishedCallback) { throw std::runtime_error("no card"); });
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isNextStarted = true; });
  ExpectError("no card");
  stage.Advance(0.1s);
  EXPECT_TRUE(isNextStarted);
}

TEST_F(ActionQueueTest, ASceneChangeDropsQueuedActions) {
  bool isDealt = false;
  ActionQueue::AddAction([](ActionQueue::FinishedCallback) {});
  // Never runs, because the scene changes before its turn.
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.Advance(0.1s);
  stage.LoadScene("Lobby");
  stage.Advance(0.1s);
  EXPECT_FALSE(isDealt);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.Advance(0.1s);
  EXPECT_TRUE(isDealt) << "the queue still waits for an action of the previous scene";
}

class Dealer : public Component {
 public:
  // Writes the name into the log after one second. The routine called 'a' then fails.
  Routine Deal(std::string* log, char name) {
    co_await 1s;
    *log += name;
    if (name == 'a') throw std::runtime_error("no card");
  }
};

TEST_F(ActionQueueTest, AnUnfinishedRoutineDoesNotBlockTheQueue) {
  std::string log;
  auto& dealer = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& destroyed = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& inactive = NewObject(stage.SceneRoot()).Add<Dealer>();
  inactive.object.SetActive(false);
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'a'));     // throws an exception
  ActionQueue::AddAction(dealer, destroyed.Deal(&log, 'b'));  // its Dealer is destroyed while it runs
  ActionQueue::AddAction(destroyed, dealer.Deal(&log, 'c'));  // never starts: the host is destroyed by then
  ActionQueue::AddAction(inactive, dealer.Deal(&log, 'c'));   // never starts: the host is inactive
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'd'));
  ExpectError("no card");
  stage.Advance(1.5s);  // 'a' failed, and 'b' is running
  destroyed.object.DestroyAtFrameEnd();
  stage.Advance(1.2s);  // 'd' ended
  EXPECT_EQ(log, "ad");
}

TEST_F(ActionQueueTest, AbortStopsTheRunningRoutine) {
  std::string log;
  auto& dealer = NewObject(stage.SceneRoot()).Add<Dealer>();
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'b'));
  stage.Advance(0.5s);
  ActionQueue::Abort();
  stage.Advance(3s);
  EXPECT_EQ(log, "");
}

}  // namespace
}  // namespace plazio
