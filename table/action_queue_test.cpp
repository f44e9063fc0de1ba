#include "table/action_queue.h"

#include "core/testing.h"

namespace plazio {
namespace {

using ActionQueueTest = StageTest;

TEST_F(ActionQueueTest, ActionsWaitForEachOther) {
  std::string log;
  ActionQueue::FinishedCallback first;
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback finished) {
    log += 'a';
    first = finished;
  })->SetTotalCountCallback(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { log += 'b'; })->SetTimeout(2);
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
  first();
  stage.Advance(1s);
  EXPECT_EQ(log, "a");
  first();
  stage.Advance(1.5s);
  EXPECT_EQ(log, "ab");
  stage.Advance(1s);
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
  ActionQueue::AddAction(dealer, dealer.Deal(&log, 'e'));
  ExpectError("no card");
  stage.Advance(1.5s);
  destroyed.object.DestroyAtFrameEnd();
  stage.Advance(1.2s);
  EXPECT_EQ(log, "ad");
  ActionQueue::KillAllAndStopRoutine();
  stage.Advance(3s);
  EXPECT_EQ(log, "ad");
}

}  // namespace
}  // namespace plazio
