// Samples for the action queues and state machines of devtools/kit. The log shows the order of their steps.
#pragma once
#include "devtools/kit/action_queue.h"
#include "devtools/kit/state_machine.h"

namespace plazio::Brovik::FSM {

// AnimControl1 is a tree and AnimControl2 a queue of actions that tint sprites. All other actions count frames.
BOOST_DEFINE_ENUM_CLASS(TestType, SeqQueue, ConQueue, SeqTree, ConTree, MixTree, AnimControl1, AnimControl2)

// Runs a queue or a tree of actions.
class ActionQueueTest : public SingletonLazyLoad<ActionQueueTest> {
 public:
  TestType selectedType = TestType::SeqQueue;  // started by OnFirstFrame
  int loopCount = 50;                          // frames for which each counting action runs
  void OnFirstFrame() override;

 private:
  void OnDebugGui() override;
  std::shared_ptr<ActionItem> MakeCountingAction(int actionNumber);
  // The routine tints the sprite.
  std::shared_ptr<ActionItem> MakeTintAction(int spriteNumberInLog, Routine routine);
  template <class Queue> void StartQueue(std::vector<std::shared_ptr<ActionItem>> items);
  void StartTree(std::shared_ptr<ActionItem> root, std::vector<std::shared_ptr<ActionItem>> children, ActionType type);
  Routine Count(int actionNumber);  // logs one line per frame
  Routine FuncSpr1();               // after 3 seconds, tints `spr1_` for 3 seconds; waits with Until
  Routine FuncSpr2();               // tints `spr2_` for 3 seconds; checks the tween in each frame
  Routine FuncSpr3();               // tints `spr3_` for 3 seconds; waits for the tween itself
  Routine FuncSpr4();               // tints `spr4_` for 3 seconds; checks `isFinishedFuncSpr4_` in each frame

  std::shared_ptr<IActionControl> currentAction_;  // the queue or tree that the buttons pause and resume
  Ref<Sprite> spr1_, spr2_, spr3_, spr4_;
  bool isFinishedFuncSpr4_ = false;
  FIELDS(ActionQueueTest, Component, selectedType, loopCount, spr1_, spr2_, spr3_, spr4_)
};

BOOST_DEFINE_ENUM_CLASS(fsmTestEnum, Idle, Action)

// Tries out a state machine whose states are methods, which it calls by their names.
class FSM_Test_Inherit : public StateMachine_InheritType<fsmTestEnum> {
 public:
  void OnFirstFrame() override;

 private:
  void Idle_Enter();
  void Idle_Tick();
  void Idle_Exit();
  void Action_Enter();
  void Action_Tick();
  void Action_Exit();

  Routine ChangeStateAuto();  // changes to the other state every three seconds
  FIELDS(FSM_Test_Inherit, Component, Idle_Enter, Idle_Tick, Idle_Exit, Action_Enter, Action_Tick, Action_Exit)
};

class FSM_Test_Instance : public Component {  // tries out a state machine whose states are objects
 public:
  void OnCreated() override;
  void OnFirstFrame() override { Start(ChangeStateAuto()); }
  void OnFrame() override { machine_->update(DeltaTime()); }

 private:
  Routine ChangeStateAuto();  // changes to the other state every three seconds
  std::unique_ptr<StateMachine_InstanceType<FSM_Test_Instance>> machine_;
  FIELDS(FSM_Test_Instance, Component)
};

}  // namespace plazio::Brovik::FSM
