#include "table/action_queue.h"

#include "core/testing.h"

namespace plazio {
namespace {

using ActionQueueTest = StageTest;

TEST_F(ActionQueueTest, ActionsWaitForEachOther) {
  std::string log;
  ActionQueue::FinishedCallback finishA;
  // Has to call its callback twice.
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback finished) {
    log += 'a';
    finishA = finished;
  })->SetTotalCountCallback(2);
  // Never calls its callback, so the next action starts after the timeout.
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'b'; })->SetTimeout(2);
  // Fails, so the next action starts immediately.
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) {
    log += 'c';
    throw std::runtime_error("no card");
  });
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback finished) {
    log += 'd';
    finished();
  });
  ExpectError("no card");
  stage.Advance(5s);
  finishA();
  stage.Advance(1s);
  EXPECT_EQ(log, "a");
  finishA();
  stage.Advance(1.5s);
  EXPECT_EQ(log, "ab");
  stage.Advance(1s);  // now the timeout of two seconds has passed
  EXPECT_EQ(log, "abcd");
}

TEST_F(ActionQueueTest, ASceneChangeDropsQueuedActions) {
  bool isDealt = false;
  ActionQueue::AddAction([](ActionQueue::FinishedCallback) {});
  // Never runs: its cards belong to the old scene.
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.Advance(0.1s);
  stage.LoadScene("Lobby");
  stage.Advance(0.1s);
  EXPECT_FALSE(isDealt);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { isDealt = true; });
  stage.Advance(0.1s);
  EXPECT_TRUE(isDealt);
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

TEST_F(ActionQueueTest, AFailedRoutineDoesNotBlockTheQueue) {
  std::string log;
  auto& dealer = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& destroyed = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& inactive = NewObject(stage.SceneRoot()).Add<Dealer>();
  inactive.object.SetActive(false);
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'a'));     // throws an exception
  ActionQueue::AddAction(dealer, destroyed.Deal(&log, 'b'));  // the routine's object is destroyed before it ends
  ActionQueue::AddAction(destroyed, dealer.Deal(&log, 'c'));  // never starts: the host is destroyed by then
  ActionQueue::AddAction(inactive, dealer.Deal(&log, 'c'));   // never starts: the host is inactive
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'd'));
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'e'));  // is stopped before it ends
  ExpectError("no card");
  stage.Advance(1.5s);  // 'a' failed, and 'b' is running
  destroyed.object.DestroyAtFrameEnd();
  stage.Advance(1.2s);  // 'd' ended, and 'e' is running
  EXPECT_EQ(log, "ad");
  ActionQueue::Abort();
  stage.Advance(3s);
  EXPECT_EQ(log, "ad");
}

}  // namespace
}  // namespace plazio
