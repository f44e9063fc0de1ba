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
  stage.RunFor(5s);  // without a timeout, the first action may take any time
  finishA();
  stage.RunFor(1s);
  EXPECT_EQ(log, "a");
  finishA();
  stage.RunFor(0.1s);
  EXPECT_EQ(log, "ab");
}

TEST_F(ActionQueueTest, AnActionThatNeverCallsBackEndsAtItsTimeout) {
  std::string log;
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'a'; })->SetTimeout(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'b'; });
  stage.RunFor(1.5s);
  EXPECT_EQ(log, "a");
  stage.RunFor(1s);
  EXPECT_EQ(log, "ab");
}

TEST_F(ActionQueueTest, AFailedActionDoesNotBlockTheQueue) {
  bool isNextStarted = false;
  ActionQueue::AddAction([](ActionQueue::FinishedCallback) { throw std::runtime_error("no card"); });
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isNextStarted = true; });
  ExpectError("no card");
  stage.RunFor(0.1s);
  EXPECT_TRUE(isNextStarted);
}

TEST_F(ActionQueueTest, ASceneChangeDropsQueuedActions) {
  bool isDealt = false;
  ActionQueue::AddAction([](ActionQueue::FinishedCallback) {});  // never ends, so the next action has to wait
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.RunFor(0.1s);
  stage.LoadScene("Lobby");
  stage.RunFor(0.1s);
  EXPECT_FALSE(isDealt);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.RunFor(0.1s);
  EXPECT_TRUE(isDealt) << "the queue still waits for an action of the previous scene";
}

class RoutineHost : public Component {
 public:
  Routine LogAfterOneSecond(std::string* log, char name) {
    co_await 1s;
    *log += name;
  }
  Routine FailAfterOneSecond() {
    co_await 1s;
    throw std::runtime_error("no card");
  }
};

TEST_F(ActionQueueTest, ARoutineThatCannotFinishDoesNotBlockTheQueue) {
  std::string log;
  auto& host = NewObject(stage.SceneRoot()).Add<RoutineHost>();
  auto& destroyedLater = NewObject(stage.SceneRoot()).Add<RoutineHost>();
  auto& inactive = NewObject(stage.SceneRoot()).Add<RoutineHost>();
  inactive.object.SetActive(false);
  ActionQueue::AddAction(host, host.FailAfterOneSecond());
  // Runs on `host`, but is a method of `destroyedLater`, so it ends when that object is destroyed.
  ActionQueue::AddAction(host, destroyedLater.LogAfterOneSecond(&log, 'a'));
  // The next two routines never start, because the first host is destroyed by then, and the second host is inactive.
  ActionQueue::AddAction(destroyedLater, host.LogAfterOneSecond(&log, 'b'));
  ActionQueue::AddAction(inactive, host.LogAfterOneSecond(&log, 'c'));
  ActionQueue::AddAction(host, host.LogAfterOneSecond(&log, 'd'));
  ExpectError("no card");
  stage.RunFor(1.5s);  // the first routine failed, and 'a' is running
  destroyedLater.object.DestroyAtFrameEnd();
  stage.RunFor(1.2s);  // 'd' ended
  EXPECT_EQ(log, "d");
}

TEST_F(ActionQueueTest, AbortStopsTheRunningRoutine) {
  std::string log;
  auto& host = NewObject(stage.SceneRoot()).Add<RoutineHost>();
  ActionQueue::AddAction(host, host.LogAfterOneSecond(&log, 'a'));
  stage.RunFor(0.5s);
  ActionQueue::Abort();
  stage.RunFor(3s);
  EXPECT_EQ(log, "");
}

}  // namespace
}  // namespace plazio
