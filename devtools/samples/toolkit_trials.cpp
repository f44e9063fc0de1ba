#include "devtools/samples/toolkit_trials.h"

#include "engine/run/debug_gui.h"
#include "toolkit/logger.h"

namespace plazio::Brovik::FSM {

COMPONENT(ActionQueueTest)
COMPONENT(FSM_Test_Inherit)
COMPONENT(FSM_Test_Instance)

// ---- actions ------------------------------------------------------------------------------------
namespace {

Tween TintFromWhite(Sprite& sprite, Colour to) {
  sprite.colour = {};
  auto mix = [to](Colour from, float part) { return from.Mix(to, part); };
  return StartCustomTween(sprite, sprite.colour, mix, 3s).With(Linear);
}

}  // namespace

void ActionQueueTest::OnFirstFrame() {
  using enum ActionType;
  auto makeTintActions = [this] {
    return std::vector{MakeTintAction(1, FuncSpr1()), MakeTintAction(2, FuncSpr2()), MakeTintAction(3, FuncSpr3()),
                       MakeTintAction(4, FuncSpr4())};
  };
  switch (selectedType) {
    case TestType::SeqQueue:
      return StartQueue<SequentialActionQueue>({MakeCountingAction(1), MakeCountingAction(3), MakeCountingAction(5)});
    case TestType::ConQueue:
      return StartQueue<ConcurrentActionQueue>({MakeCountingAction(1), MakeCountingAction(3), MakeCountingAction(5)});
    case TestType::SeqTree:
      return StartTree(MakeCountingAction(1), {MakeCountingAction(3), MakeCountingAction(5)}, Sequential);
    case TestType::ConTree:
      return StartTree(MakeCountingAction(1), {MakeCountingAction(3), MakeCountingAction(5)}, Concurrent);
    case TestType::MixTree: {
      auto third = MakeCountingAction(3), fifth = MakeCountingAction(5);
      third->AddChild(fifth, Concurrent);
      fifth->AddChild(MakeCountingAction(6), Sequential);
      return StartTree(MakeCountingAction(1), {MakeCountingAction(2), third, MakeCountingAction(4)}, Concurrent);
    }
    case TestType::AnimControl1: {
      auto actions = makeTintActions();
      return StartTree(actions[0], {actions.begin() + 1, actions.end()}, Sequential);
    }
    case TestType::AnimControl2: return StartQueue<ConcurrentActionQueue>(makeTintActions());
  }
}

std::shared_ptr<ActionItem> ActionQueueTest::MakeCountingAction(int actionNumber) {
  return std::make_shared<ActionItem>(Count(actionNumber),
                                      [actionNumber] { Logger::Info(Format("Func{0} Finished", actionNumber)); });
}

std::shared_ptr<ActionItem> ActionQueueTest::MakeTintAction(int spriteNumberInLog, Routine routine) {
  return std::make_shared<ActionItem>(std::move(routine), [spriteNumberInLog] {
    Logger::Info(Format("Spr{0} TweenColor Finished", spriteNumberInLog));
  });
}

template <class Queue> void ActionQueueTest::StartQueue(std::vector<std::shared_ptr<ActionItem>> items) {
  auto queue = std::make_shared<Queue>();
  for (auto& item : items) queue->Enqueue(item);
  queue->ExecuteStart();
  currentAction_ = queue;
}

void ActionQueueTest::StartTree(std::shared_ptr<ActionItem> root, std::vector<std::shared_ptr<ActionItem>> children,
                                ActionType type) {
  for (auto& child : children) root->AddChild(child, type);
  root->ExecuteStart();
  currentAction_ = root;
}

Routine ActionQueueTest::Count(int actionNumber) {
  for (int i = 0; i < loopCount; ++i) {
    Logger::Info(Format("Func{0}:{1}", actionNumber, i));
    co_await NextFrame();
  }
}

Routine ActionQueueTest::FuncSpr1() {
  Logger::Info("Spr1 TweenColor Started");
  auto isFinished = std::make_shared<bool>(false);
  TintFromWhite(*spr1_, {255, 0, 0}).After(3s).Then([isFinished] { *isFinished = true; });
  co_await Until([isFinished] { return *isFinished; });
}

Routine ActionQueueTest::FuncSpr2() {
  Logger::Info("Spr2 TweenAlpha Started");
  Tween tween = TintFromWhite(*spr2_, {255, 235, 4});
  while (!tween.IsOver()) co_await NextFrame();
}

Routine ActionQueueTest::FuncSpr3() {
  Logger::Info("Spr3 TweenAlpha Started");
  co_await TintFromWhite(*spr3_, {0, 0, 255});
}

Routine ActionQueueTest::FuncSpr4() {
  Logger::Info("Spr4 TweenAlpha Started");
  isFinishedFuncSpr4_ = false;
  TintFromWhite(*spr4_, {0, 0, 0}).Then([self = Ref(*this)] { self->isFinishedFuncSpr4_ = true; });
  while (!isFinishedFuncSpr4_) co_await NextFrame();
}

void ActionQueueTest::OnDebugGui() {
  const float top = DebugGui::ScreenSize().y - 134;  // below the developers' console
  if (DebugGui::Button({10, top, 160, 60}, "pause")) {
    Logger::Info("Click Pause GUI Button");
    if (currentAction_) currentAction_->Pause();
  }
  if (DebugGui::Button({10, top + 64, 160, 60}, "resume")) {
    Logger::Info("Click Resume GUI Button");
    if (currentAction_) currentAction_->Resume();
  }
}

// ---- states -------------------------------------------------------------------------------------
void FSM_Test_Inherit::OnFirstFrame() {
  EnterInitialState(fsmTestEnum::Idle);
  Start(ChangeStateAuto());
}

void FSM_Test_Inherit::Idle_Enter() { Logger::Info("Idle_Enter"); }
void FSM_Test_Inherit::Idle_Tick() { Logger::Info("Idle_Tick"); }
void FSM_Test_Inherit::Idle_Exit() { Logger::Info("Idle_Exit"); }
void FSM_Test_Inherit::Action_Enter() { Logger::Info("Action_Enter"); }
void FSM_Test_Inherit::Action_Tick() { Logger::Info("Action_Tick"); }
void FSM_Test_Inherit::Action_Exit() { Logger::Info("Action_Exit"); }

Routine FSM_Test_Inherit::ChangeStateAuto() {
  while (true) {
    co_await 3s;
    SetCurrentState(CurrentState() == fsmTestEnum::Action ? fsmTestEnum::Idle : fsmTestEnum::Action);
  }
}

namespace {

class LoggingState : public State<FSM_Test_Instance> {
 public:
  explicit LoggingState(std::string name) : name_(std::move(name)) {}
  void Enter() override { Logger::Info(name_ + "-Enter"); }
  void Tick(float deltaTime) override {
    char seconds[24];
    std::snprintf(seconds, sizeof seconds, "%g", deltaTime);
    Logger::Info(name_ + "-Tick[" + seconds + "]");
  }
  void Exit() override { Logger::Info(name_ + "-Exit"); }

 private:
  const std::string name_;
};
struct FsmTest_Idle : LoggingState {
  FsmTest_Idle() : LoggingState("FsmTest_Idle") {}
};
struct FsmTest_Action : LoggingState {
  FsmTest_Action() : LoggingState("FsmTest_Action") {}
};

}  // namespace

void FSM_Test_Instance::OnCreated() {
  machine_ = std::make_unique<StateMachine_InstanceType<FSM_Test_Instance>>(*this, std::make_shared<FsmTest_Idle>());
  machine_->addState(std::make_shared<FsmTest_Action>());
  machine_->onStateChanged.Add([] { Logger::Warning("ChangeState"); });
}

Routine FSM_Test_Instance::ChangeStateAuto() {
  while (true) {
    co_await 3s;
    if (dynamic_cast<FsmTest_Idle*>(&machine_->currentState())) {
      machine_->changeState<FsmTest_Action>();
    } else {
      machine_->changeState<FsmTest_Idle>();
    }
  }
}

}  // namespace plazio::Brovik::FSM
