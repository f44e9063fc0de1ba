#include "devtools/samples/toolkit_trials.h"

#include "engine/run/testing.h"
#include "toolkit/logger.h"

namespace plazio::Brovik::FSM {
namespace {

struct ToolkitTrialsTest : SceneTest {
  // Returns the lines that were logged since the last call, such as "a, b | c". The bar means that the next line came
  // in a later frame.
  std::string TakeLines() { return std::exchange(loggedLines, ""); }

  std::string loggedLines;
  uint64_t lastLoggedFrame = 0;
  ScopedSubscription logSubscription = Logger::OnLog().Add([this](const LogMessage& line) {
    if (!line.categoryName.empty()) return;  // a line of other code
    const bool isSameFrame = lastLoggedFrame == FrameNumber();
    lastLoggedFrame = FrameNumber();
    if (!loggedLines.empty()) loggedLines += isSameFrame ? ", " : " | ";
    loggedLines += line.text;
  });

  // Destroys the previous trial. The new one begins in the next frame. Only counting actions use `loopCount`.
  ActionQueueTest& StartTrial(TestType type, int loopCount = 50) {
    if (ActionQueueTest::HasInstance()) ActionQueueTest::Instance()->object.DestroyNow();
    auto& test = stage.Create<ActionQueueTest>();
    test.selectedType = type;
    test.loopCount = loopCount;
    return test;
  }
};

TEST_F(ToolkitTrialsTest, TheTrialTypeDecidesTheOrderOfActions) {
  struct Case {
    TestType type;
    int loopCount;
    std::string lines;
  };
  using enum TestType;
  // When a concurrent action ends, the next action can lose its turn, so Func5 sometimes ends before Func3.
  // In MixTree, 2, 3 and 4 are children of 1, 5 is a child of 3, and 6 a child of 5.
  const Case cases[] = {
      {SeqQueue, 2,
       "Func1:0 | Func1:1 | Func1 Finished, Func3:0 | Func3:1 | Func3 Finished, Func5:0 | Func5:1 | Func5 Finished"},
      {ConQueue, 2,
       "Func1:0 | Func3:0 | Func5:0 | Func1:1 | Func3:1 | Func5:1 | Func1 Finished, Func3 Finished, Func5 Finished"},
      {ConQueue, 1, "Func1:0 | Func3:0 | Func5:0 | Func1 Finished, Func5 Finished, Func3 Finished"},
      {SeqTree, 2,
       "Func1:0 | Func1:1 | Func3:0 | Func3:1 | Func3 Finished, Func5:0 | Func5:1 | Func5 Finished, Func1 Finished"},
      {ConTree, 2,
       "Func1:0 | Func1:1 | Func3:0 | Func5:0 | Func3:1 | Func5:1 | Func3 Finished, Func5 Finished, Func1 Finished"},
      {MixTree, 2,
       "Func1:0 | Func1:1 | Func2:0 | Func3:0 | Func4:0 | Func2:1 | Func3:1 | Func4:1 | Func2 Finished, Func5:0 | "
       "Func4 Finished, Func5:1 | Func6:0 | Func6:1 | Func6 Finished, Func5 Finished, Func3 Finished, Func1 Finished"},
      {MixTree, 1,
       "Func1:0 | Func2:0 | Func3:0 | Func4:0 | Func2 Finished, Func4 Finished, Func5:0 | Func6:0 | "
       "Func6 Finished, Func5 Finished, Func3 Finished, Func1 Finished"},
      {SeqQueue, 0, "Func1 Finished, Func3 Finished, Func5 Finished"},
      {MixTree, 0, "Func2 Finished, Func6 Finished, Func5 Finished, Func3 Finished, Func4 Finished, Func1 Finished"},
  };
  for (const Case& testCase : cases) {
    StartTrial(testCase.type, testCase.loopCount);
    stage.RunFor(0.5s);
    EXPECT_EQ(TakeLines(), testCase.lines) << ToString(testCase.type) << " with " << testCase.loopCount;
  }
}

// The first action takes 6 seconds, because it begins with a pause. The others take 3 seconds each. All four change
// the colour, although some log lines say TweenAlpha.
TEST_F(ToolkitTrialsTest, AWaitingActionDelaysAllOthers) {
  StartTrial(TestType::AnimControl1);  // The first action is the root. The others are its children.
  stage.RunFor(6.2s);
  EXPECT_EQ(TakeLines(), "Spr1 TweenColor Started | Spr2 TweenAlpha Started");
  stage.RunFor(9.2s);  // 3 * 3 s for the children
  EXPECT_EQ(TakeLines(),
            "Spr2 TweenColor Finished, Spr3 TweenAlpha Started | Spr3 TweenColor Finished, Spr4 TweenAlpha Started | "
            "Spr4 TweenColor Finished, Spr1 TweenColor Finished");

  StartTrial(TestType::AnimControl2);  // The actions run one step each in turn.
  stage.RunFor(5.9s);
  EXPECT_EQ(TakeLines(), "Spr1 TweenColor Started") << "another action ran while the first one waited";
  stage.RunFor(7s);  // tweens 2 and 3 run together for 3 s, then tween 4 for 3 s
  EXPECT_EQ(TakeLines(),
            "Spr2 TweenAlpha Started | Spr3 TweenAlpha Started | Spr4 TweenAlpha Started | "
            "Spr1 TweenColor Finished, Spr3 TweenColor Finished, Spr2 TweenColor Finished | Spr4 TweenColor Finished");
}

TEST_F(ToolkitTrialsTest, PausingAQueuePausesAllActions) {
  StartTrial(TestType::ConQueue, /*loopCount=*/3);
  auto actionOutsideQueue = std::make_shared<ActionItem>(Routine(), [] { Logger::Info("other"); });
  auto press = [&](const char* button) {
    gui.Tap(button);
    stage.Step();
  };
  stage.Step();
  stage.Step();
  press("pause");  // The actions of this frame still run, because buttons are handled after them.
  press("pause");  // changes nothing
  actionOutsideQueue->ExecuteStart();
  stage.RunFor(1s);
  EXPECT_EQ(TakeLines(), "Func1:0 | Func3:0 | Func5:0, Click Pause GUI Button | Click Pause GUI Button");
  press("resume");
  stage.RunFor(1s);
  const std::string lines = TakeLines();
  EXPECT_TRUE(lines.starts_with("Click Resume GUI Button | ")) << lines;
  for (const char* line : {"Func1:1", "Func3:2", "Func5 Finished", "other"}) {
    EXPECT_NE(lines.find(line), std::string::npos) << line << " in " << lines;
  }
  press("pause");  // has no effect after the end of the queue
  actionOutsideQueue->ExecuteStart();
  EXPECT_EQ(TakeLines(), "Click Pause GUI Button, other");
}

TEST_F(ToolkitTrialsTest, AQueueContinuesAfterRemovedAndFailedActions) {
  auto waitOneSecond = []() -> Routine { co_await 1s; };
  auto fail = []() -> Routine {
    throw std::runtime_error("broken step");
    co_return;
  };
  auto makeAction = [](const char* name, Routine routine) {
    return std::make_shared<ActionItem>(std::move(routine), [name] { Logger::Info(name); });
  };
  auto queue = std::make_shared<SequentialActionQueue>();
  queue->onFinished.Add([] { Logger::Info("end"); });
  auto first = makeAction("first", waitOneSecond());
  queue->Enqueue(first);
  queue->Enqueue(makeAction("second", fail()));
  queue->Enqueue(makeAction("third", waitOneSecond()));
  queue->ExecuteStart();
  EXPECT_EQ(queue->Dequeue(), first);
  ExpectError("broken step");
  stage.RunFor(1.1s);  // The removed action's wait of one second still delays the queue.
  EXPECT_EQ(TakeLines(), "second") << "the removed action reached its end, or the failed one did not";
  stage.RunFor(1.1s);
  EXPECT_EQ(TakeLines(), "third, end");
}

TEST_F(ToolkitTrialsTest, ARunningQueueNeedsNoOwner) {
  auto waitOneSecond = []() -> Routine { co_await 1s; };
  auto queue = std::make_shared<SequentialActionQueue>();
  queue->Enqueue(std::make_shared<ActionItem>(waitOneSecond(), [] { Logger::Info("end"); }));
  queue->ExecuteStart();
  std::weak_ptr weakQueue = queue;
  queue.reset();
  stage.RunFor(1.1s);
  EXPECT_EQ(TakeLines(), "end") << "the running queue stopped without an owner";
  EXPECT_TRUE(weakQueue.expired()) << "the finished queue was not destroyed";
}

TEST_F(ToolkitTrialsTest, TheCallbacksOfAnActionCanBeCalledBeforeItsEnd) {
  auto action = std::make_shared<ActionItem>(Routine(), [] { Logger::Info("first callback"); });
  action->Finish([] { Logger::Info("second callback"); });  // adds this callback, and calls both
  EXPECT_EQ(TakeLines(), "first callback, second callback");
  action->Escape();  // calls both callbacks again
  EXPECT_EQ(TakeLines(), "first callback, second callback");
  EXPECT_THROW(SequentialActionQueue().Escape(), std::logic_error) << "a queue accepted Escape";
}

// In the next two tests, the state changes every 3 seconds after the first step.
TEST_F(ToolkitTrialsTest, AStateMachineCallsTheMethodsOfItsStates) {
  auto& machine = stage.Create<FSM_Test_Inherit>();
  stage.Step(1s);
  EXPECT_EQ(TakeLines(), "Idle_Enter, Idle_Tick");
  stage.Step(1s);
  EXPECT_EQ(machine.elapsedTimeInState, 2);
  stage.Step(1s);
  stage.Step(1s);
  EXPECT_EQ(TakeLines(), "Idle_Tick | Idle_Tick | Idle_Tick, Idle_Exit, Action_Enter");
  EXPECT_EQ(machine.CurrentState(), fsmTestEnum::Action);
  EXPECT_EQ(machine.previousState, fsmTestEnum::Idle);
  EXPECT_EQ(machine.elapsedTimeInState, 0);
  for (int i = 0; i < 3; ++i) stage.Step(1s);
  EXPECT_EQ(TakeLines(), "Action_Tick | Action_Tick | Action_Tick, Action_Exit, Idle_Enter");
}

TEST_F(ToolkitTrialsTest, AStateMachineCallsItsStateObjects) {
  stage.Create<FSM_Test_Instance>();
  EXPECT_EQ(TakeLines(), "FsmTest_Idle-Enter");
  for (int i = 0; i < 4; ++i) stage.Step(1s);
  EXPECT_EQ(TakeLines(),
            "FsmTest_Idle-Tick[1] | FsmTest_Idle-Tick[1] | FsmTest_Idle-Tick[1] | "
            "FsmTest_Idle-Tick[1], FsmTest_Idle-Exit, FsmTest_Action-Enter, ChangeState");
  for (int i = 0; i < 3; ++i) stage.Step(1s);
  EXPECT_TRUE(TakeLines().ends_with("FsmTest_Action-Exit, FsmTest_Idle-Enter, ChangeState"));
}

}  // namespace
}  // namespace plazio::Brovik::FSM
