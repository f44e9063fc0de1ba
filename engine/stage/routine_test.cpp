// Routines that are stopped, destroyed or fail: in their own step, in another routine's step, or while they wait.
#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;
Lines steps;
constexpr Seconds severalFrames = 0.3s;
void AddStep(std::string line) { steps.push_back(std::move(line)); }
Lines TakeRecordedSteps() { return std::exchange(steps, {}); }

struct Local {  // counts its instances; none may be left when a routine ends
  static inline int alive = 0;
  Local() { ++alive; }
  Local(const Local&) = delete;
  ~Local() { --alive; }
};

class RoutineOwner : public Component {
 public:
  std::string longText = "long enough to live on the heap, so that the sanitizers notice when it is gone";
  std::function<void()> action;

  Routine Deal(std::vector<int> cards) {
    Local local;
    for (int card : cards) {
      AddStep("card " + std::to_string(card));
      co_await 0.1s;
    }
  }
  Routine DealRounds(int count) {
    Local local;
    for (int i = 0; i < count; ++i) {
      std::vector<int> cards{i, i + 1};
      co_await Deal(cards);
    }
    AddStep("rounds are over");
  }
  // Runs `action` in the middle of a step. The step reads `longText` afterwards, even if this component is destroyed.
  Routine RunAction() {
    Local local;
    co_await NextFrame();
    action();
    AddStep("the rest of the step: " + longText.substr(0, 4));
    co_await NextFrame();
    AddStep("the next step");
  }
  Routine AwaitRunAction() {
    Local local;
    co_await RunAction();
    AddStep("after RunAction");
  }
  Routine RunActionThenDeal() {
    co_await NextFrame();
    action();
    std::vector<int> cards{1};
    co_await Deal(cards);
    AddStep("never");
  }
  Routine FailAtDepth(int depth) {
    Local local;
    co_await NextFrame();
    if (depth) co_await FailAtDepth(depth - 1);
    throw std::runtime_error("bad card");
  }
  Routine CatchErrors() {  // from an awaited routine, then from a wait's condition
    try {
      co_await FailAtDepth(2);
    } catch (const std::exception& error) {
      AddStep(std::string("caught: ") + error.what());
    }
    try {
      Ref<RoutineOwner> nobody;
      co_await Until([nobody] { return nobody->longText.empty(); });
    } catch (const EmptyReference& error) {
      AddStep(std::string("caught: ") + error.what());
    }
    co_await NextFrame();
    AddStep("goes on");
  }
  Routine WaitFor(RunningRoutine other) {
    co_await other;
    AddStep("the other routine is over");
  }
  Routine EndImmediately() { co_return; }
  Routine AwaitManyRoutines(int count) {
    while (count--) co_await EndImmediately();
    AddStep("all have ended");
  }
  FIELDS(RoutineOwner, Component)
};
COMPONENT(RoutineOwner)

class Routines : public StageTest {
 public:
  ~Routines() override {
    EXPECT_EQ(Local::alive, 0);
    steps.clear();
  }
  RoutineOwner& Add(const char* name) { return NewObject(stage.SceneRoot(), name).Add<RoutineOwner>(); }
  void SetUp() override {  // tests call it again for each of `waysToEnd`, because these can destroy the components
    starter = &Add("starter");
    methodOwner = &Add("methodOwner");
  }
  RoutineOwner *starter, *methodOwner;
  RunningRoutine running;  // a method of `methodOwner`, started by `starter`

  const std::vector<std::pair<const char*, std::function<void()>>> waysToEnd{
      {"stopped", [&] { running.Stop(); }},
      {"all routines of the starter stopped", [&] { starter->StopRoutines(); }},
      {"starter inactive", [&] { starter->object.SetActive(false); }},
      {"starter destroyed", [&] { starter->object.DestroyNow(); }},
      {"starter removed", [&] { starter->DestroyComponentNow(); }},
      {"methodOwner destroyed", [&] { methodOwner->object.DestroyNow(); }},
      {"methodOwner removed", [&] { methodOwner->DestroyComponentNow(); }},
  };
};

TEST_F(Routines, RunImmediatelyToTheirFirstWait) {
  running = starter->Start(starter->DealRounds(2));
  EXPECT_EQ(TakeRecordedSteps(), Lines{"card 0"});
  RunUntil([&] { return running.IsOver(); });
  EXPECT_EQ(TakeRecordedSteps(), (Lines{"card 1", "card 1", "card 2", "rounds are over"}));
}

TEST_F(Routines, CanWaitForAnotherRunningRoutine) {
  running = starter->Start(starter->DealRounds(1));
  RunningRoutine waiting = starter->Start(methodOwner->WaitFor(running));
  RunUntil([&] { return waiting.IsOver(); });
  EXPECT_EQ(TakeRecordedSteps(), (Lines{"card 0", "card 1", "rounds are over", "the other routine is over"}));
}

TEST_F(Routines, CanAwaitManyOthersWithoutStackOverflow) {
  constexpr int enoughToOverflowTheStack = 100000;
  starter->Start(starter->AwaitManyRoutines(enoughToOverflowTheStack));
  EXPECT_EQ(TakeRecordedSteps(), Lines{"all have ended"});
}

TEST_F(Routines, CanBeStoppedWhileTheyWait) {
  for (auto& [what, end] : waysToEnd) {
    SCOPED_TRACE(what);
    SetUp();
    constexpr int moreRoundsThanTheTestRuns = 9;
    running = starter->Start(methodOwner->DealRounds(moreRoundsThanTheTestRuns));
    stage.RunFor(0.15s);  // to the middle of a wait
    TakeRecordedSteps();
    end();
    EXPECT_EQ(Local::alive, 0);
    EXPECT_TRUE(running.IsOver());
    stage.RunFor(0.3s);  // enough for three more cards
    EXPECT_EQ(TakeRecordedSteps(), Lines{});
  }
}

TEST_F(Routines, EndAtTheNextWaitIfStoppedInTheirOwnStep) {
  for (auto& [what, end] : waysToEnd) {
    SCOPED_TRACE(what);
    SetUp();
    methodOwner->action = end;
    running = starter->Start(methodOwner->AwaitRunAction());
    stage.RunFor(severalFrames);
    EXPECT_EQ(TakeRecordedSteps(), Lines{"the rest of the step: long"});
    EXPECT_EQ(Local::alive, 0);
  }
}

TEST_F(Routines, StartNoOtherRoutineIfStoppedInTheirOwnStep) {
  for (auto& [what, end] : waysToEnd) {
    SCOPED_TRACE(what);
    SetUp();
    methodOwner->action = end;
    running = starter->Start(methodOwner->RunActionThenDeal());  // ends before Deal begins
    stage.RunFor(severalFrames);
    EXPECT_EQ(TakeRecordedSteps(), Lines{});
  }
}

TEST_F(Routines, AnExceptionThatNoRoutineCatchesIsLogged) {
  ExpectError("starter/RoutineOwner routine: bad card");
  starter->Start(methodOwner->FailAtDepth(1));
  stage.RunFor(severalFrames);
}

TEST_F(Routines, AnExceptionReachesTheWaitingRoutine) {
  starter->Start(starter->CatchErrors());
  stage.RunFor(severalFrames);
  EXPECT_EQ(TakeRecordedSteps(),
            (Lines{"caught: bad card", "caught: missing engine::(anonymous namespace)::RoutineOwner", "goes on"}));
}

TEST_F(Routines, AnExceptionIsLoggedEvenIfItsRoutineWasStopped) {
  methodOwner->action = [&] {
    running.Stop();
    throw std::runtime_error("stopped and failed");
  };
  ExpectError("stopped and failed");
  running = starter->Start(methodOwner->AwaitRunAction());
  stage.RunFor(severalFrames);
}

TEST_F(Routines, CanBeAdvancedManually) {
  Routine dealing = starter->Deal({5, 6});
  EXPECT_EQ(TakeRecordedSteps(), Lines{});
  EXPECT_TRUE(dealing.RunToNextWait());   // deals the 5
  EXPECT_TRUE(dealing.RunToNextWait());   // deals the 6
  EXPECT_FALSE(dealing.RunToNextWait());  // ends
  EXPECT_FALSE(dealing.RunToNextWait());  // does nothing
  EXPECT_EQ(TakeRecordedSteps(), (Lines{"card 5", "card 6"}));
}

TEST_F(Routines, CanBeStartedAfterTheirFirstStep) {
  Routine rounds = starter->DealRounds(1);
  rounds.RunToNextWait();
  running = starter->Start(std::move(rounds));
  RunUntil([&] { return running.IsOver(); });
  EXPECT_EQ(TakeRecordedSteps(), (Lines{"card 0", "card 1", "rounds are over"}));
}

TEST_F(Routines, CanBeDestroyedInTheirOwnStep) {
  Routine replaced = starter->RunAction();
  starter->action = [&] { replaced = {}; };
  replaced.RunToNextWait();
  replaced.RunToNextWait();
  EXPECT_EQ(TakeRecordedSteps(), Lines{"the rest of the step: long"});
  EXPECT_FALSE(replaced.RunToNextWait()) << "the empty routine did something";
}

TEST_F(Routines, CannotContinueWithoutTheirComponent) {
  Routine orphan = methodOwner->Deal({5, 6});
  orphan.RunToNextWait();
  methodOwner->object.DestroyNow();
  EXPECT_FALSE(orphan.RunToNextWait());
}

TEST_F(Routines, LocalsCanStartRoutinesWhileTheyAreDestroyed) {
  struct StartRoutinesOnExit {
    RoutineOwner& component;
    ~StartRoutinesOnExit() {
      constexpr int enoughToReallocateTheList = 50;
      for (int i = 0; i < enoughToReallocateTheList; ++i) component.Start(component.EndImmediately());
    }
  };
  struct RoutineStarterOnStop : Component {
    Routine StartRoutinesWhenStopped(RoutineOwner* component) {
      StartRoutinesOnExit startRoutines{*component};
      while (true) co_await NextFrame();
    }
  };
  RoutineStarterOnStop& routineStarter = NewObject(stage.SceneRoot()).Add<RoutineStarterOnStop>();
  for (int i = 0; i < 3; ++i) routineStarter.Start(routineStarter.StartRoutinesWhenStopped(starter));
  routineStarter.object.DestroyNow();  // the sanitizers notice if the stage still uses the old list of routines
  stage.Step();
}

}  // namespace
}  // namespace engine
