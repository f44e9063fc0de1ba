// Routines that are stopped, destroyed or fail: in their own step, in another routine's step, or while they wait.
#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;
Lines steps;
void AddStep(std::string line) { steps.push_back(std::move(line)); }
Lines TakeSteps() { return std::exchange(steps, {}); }

struct Local {  // Counts its instances. None may be left, however a routine ends.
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
  Routine Rounds(int count) {
    Local local;
    for (int i = 0; i < count; ++i) {
      std::vector<int> cards{i, i + 1};
      co_await Deal(cards);
    }
    AddStep("rounds are over");
  }
  Routine RunAction() {  // Runs `action` in the middle of its step.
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
    AddStep("after it");
  }
  Routine RunActionThenDeal() {
    co_await NextFrame();
    action();
    std::vector<int> cards{1};
    co_await Deal(cards);
    AddStep("never");
  }
  Routine Fail(int depth) {
    Local local;
    co_await NextFrame();
    if (depth) co_await Fail(depth - 1);
    throw std::runtime_error("bad card");
  }
  Routine Catch() {
    try {
      co_await Fail(2);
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
    AddStep("the other one is over");
  }
  Routine EndAtOnce() { co_return; }
  Routine AwaitManyRoutines(int count) {  // The stack must not grow with each awaited routine.
    while (count--) co_await EndAtOnce();
    AddStep("no deeper than one");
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
  void SetUp() override {
    host = &Add("host");
    guest = &Add("guest");
  }
  RoutineOwner *host, *guest;
  RunningRoutine running;  // a method of the guest that runs as a routine of the host

  // Each way to end `running`, with its name.
  const std::vector<std::pair<const char*, std::function<void()>>> ends{
      {"stopped", [&] { running.Stop(); }},
      {"all of the host stopped", [&] { host->StopRoutines(); }},
      {"host inactive", [&] { host->object.SetActive(false); }},
      {"host destroyed", [&] { host->object.DestroyNow(); }},
      {"host removed", [&] { host->Remove(); }},
      {"guest destroyed", [&] { guest->object.DestroyNow(); }},
      {"guest removed", [&] { guest->Remove(); }},
  };
};

TEST_F(Routines, RunAtOnceToTheirFirstWait) {
  running = host->Start(host->Rounds(2));
  EXPECT_EQ(TakeSteps(), Lines{"card 0"});
  host->Start(guest->WaitFor(running));
  clock.Advance(0.5s);
  EXPECT_EQ(TakeSteps(), (Lines{"card 1", "card 1", "card 2", "rounds are over", "the other one is over"}));
  host->Start(host->AwaitManyRoutines(100000));
  EXPECT_EQ(TakeSteps(), Lines{"no deeper than one"});
}

TEST_F(Routines, CanBeStoppedWhileTheyWait) {
  for (auto& [what, end] : ends) {
    SCOPED_TRACE(what);
    SetUp();
    running = host->Start(guest->Rounds(9));
    clock.Advance(0.15s);
    TakeSteps();
    end();
    EXPECT_EQ(Local::alive, 0);
    EXPECT_TRUE(running.IsOver());
    clock.Advance(0.3s);
    EXPECT_EQ(TakeSteps(), Lines{});
  }
}

TEST_F(Routines, StoppedInTheirOwnStepEndAtTheNextWait) {
  for (auto& [what, end] : ends) {
    SCOPED_TRACE(what);
    SetUp();
    guest->action = end;
    running = host->Start(guest->AwaitRunAction());
    clock.Advance(0.1s);
    EXPECT_EQ(TakeSteps(), Lines{"the rest of the step: long"});
    EXPECT_EQ(Local::alive, 0);

    SetUp();
    guest->action = end;
    running = host->Start(guest->RunActionThenDeal());  // ends before the inner routine begins
    clock.Advance(0.3s);
    EXPECT_EQ(TakeSteps(), Lines{});
  }
}

TEST_F(Routines, AnExceptionReachesTheWaitingRoutine) {
  host->Start(host->Catch());
  ExpectError("host/RoutineOwner routine: bad card");
  host->Start(guest->Fail(1));
  clock.Advance(0.2s);
  EXPECT_EQ(TakeSteps(),
            (Lines{"caught: bad card", "caught: missing engine::(anonymous namespace)::RoutineOwner", "goes on"}));

  guest->action = [&] {
    running.Stop();
    throw std::runtime_error("stopped and failed");
  };
  ExpectError("stopped and failed");
  running = host->Start(guest->AwaitRunAction());
  clock.Advance(0.1s);
}

TEST_F(Routines, CanBeAdvancedManually) {
  std::vector<int> cards{5, 6};
  Routine hand = host->Deal(cards);
  EXPECT_EQ(TakeSteps(), Lines{});
  EXPECT_TRUE(hand.Resume());
  EXPECT_TRUE(hand.Resume());
  EXPECT_FALSE(hand.Resume());
  EXPECT_FALSE(hand.Resume());
  EXPECT_EQ(TakeSteps(), (Lines{"card 5", "card 6"}));

  Routine rounds = host->Rounds(1);  // Start continues a routine that has already begun
  rounds.Resume();
  host->Start(std::move(rounds));
  clock.Advance(0.3s);
  EXPECT_EQ(TakeSteps(), (Lines{"card 0", "card 1", "rounds are over"}));

  Routine replaced = host->RunAction();  // destroyed in its own step
  host->action = [&] { replaced = {}; };
  replaced.Resume();
  replaced.Resume();
  EXPECT_EQ(TakeSteps(), Lines{"the rest of the step: long"});
  EXPECT_FALSE(replaced.Resume());

  Routine orphan = guest->Deal(cards);
  orphan.Resume();
  guest->object.DestroyNow();
  EXPECT_FALSE(orphan.Resume());
}

TEST_F(Routines, LocalsCanStartRoutinesWhileTheyAreDestroyed) {
  struct Guard {
    RoutineOwner& player;
    ~Guard() {
      for (int i = 0; i < 50; ++i) player.Start(player.EndAtOnce());
    }
  };
  struct Busy : Component {
    Routine Work(RoutineOwner* player) {
      Guard guard{*player};
      while (true) co_await NextFrame();
    }
  };
  Busy& busy = NewObject(stage.SceneRoot()).Add<Busy>();
  for (int i = 0; i < 3; ++i) busy.Start(busy.Work(host));
  busy.object.DestroyNow();
  stage.Step();
}

}  // namespace
}  // namespace engine
