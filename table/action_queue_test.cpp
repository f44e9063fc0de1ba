#include "table/action_queue.h"

#include "core/testing.h"

namespace plazio {
namespace {

using ActionQueueTest = StageTest;

TEST_F(ActionQueueTest, ActionsWaitForEachOther) {
  std::string told;
  ActionQueue::FinishedCallback first;
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback done) {
    told += 'a';
    first = done;
  })->SetTotalCountCallback(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) { told += 'b'; })->SetTimeout(2);
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback) {
    told += 'c';
    throw std::runtime_error("no card");
  });
  ActionQueue::AddAction([&](ActionQueue::FinishedCallback done) {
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

TEST_F(ActionQueueTest, ASceneChangeDropsWaitingActions) {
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
  Routine Deal(std::string* told, char name) {
    co_await 1s;
    *told += name;
    if (name == 'a') throw std::runtime_error("no card");
  }
};

TEST_F(ActionQueueTest, AFailedRoutineDoesNotBlockTheQueue) {
  std::string told;
  auto& dealer = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& gone = NewObject(stage.SceneRoot()).Add<Dealer>();
  auto& asleep = NewObject(stage.SceneRoot()).Add<Dealer>();
  asleep.object.SetActive(false);
  ActionQueue::AddAction(dealer, dealer.Deal(&told, 'a'));  // throws an exception
  ActionQueue::AddAction(dealer, gone.Deal(&told, 'b'));    // its object is destroyed halfway
  ActionQueue::AddAction(gone, dealer.Deal(&told, 'c'));    // never starts: its owner is destroyed
  ActionQueue::AddAction(asleep, dealer.Deal(&told, 'c'));  // never starts: its owner is inactive
  ActionQueue::AddAction(dealer, dealer.Deal(&told, 'd'));
  ActionQueue::AddAction(dealer, dealer.Deal(&told, 'e'));
  ExpectError("no card");
  stage.Advance(1.5s);
  gone.object.Destroy();
  stage.Advance(1.2s);
  EXPECT_EQ(told, "ad");
  ActionQueue::KillAllAndStopRoutine();
  stage.Advance(3s);
  EXPECT_EQ(told, "ad");
}

}  // namespace
}  // namespace plazio
