// Two small state machines.
//
// StateMachine_InheritType is a component with methods that are named after its states. Missing methods are skipped:
//   BOOST_DEFINE_ENUM_CLASS(DoorState, Open, Shut)
//   class Door : public StateMachine_InheritType<DoorState> {
//     void Open_Enter();
//     void Shut_Tick();
//     FIELDS(Door, Component, Open_Enter, Shut_Tick)
//   };
// StateMachine_InstanceType switches between state objects, one of each class. Its owner calls update() in each frame.
#pragma once
#include <map>
#include <typeindex>

#include "engine/engine.h"
#include "toolkit/logger.h"

namespace plazio::Brovik::FSM {

// `T` is the enum of the states. Each state can have the methods _Enter, _Tick and _Exit, which FIELDS must list.
template <class T> class StateMachine_InheritType : public Component {
  static_assert(std::is_enum_v<T>, "Check declaring enum type.");

 public:
  T CurrentState() const { return currentState_; }
  T previousState{};             // the first value of `T` until the state changes
  float elapsedTimeInState = 0;  // seconds

  void OnFrame() override {
    elapsedTimeInState += DeltaTime();
    Run(currentStateMethods_.tick);
  }

 protected:
  void EnterInitialState(T state) {  // call this before the first frame
    currentState_ = state;
    Enter();
  }
  void SetCurrentState(T state) {  // CurrentState() already returns the new state when the old one's Exit method runs
    if (state == currentState_) return;
    previousState = std::exchange(currentState_, state);
    Run(currentStateMethods_.exit);
    elapsedTimeInState = 0;
    Enter();
  }

 private:
  struct StateMethodSet {  // null if the state has no such method
    const Method *enter = nullptr, *tick = nullptr, *exit = nullptr;
  };
  const Method* FindMethod(const char* step) const {
    const std::string name = ToString(currentState_) + step;
    const auto& all = Info().methods;
    const auto found = std::ranges::find(all, name, &Method::name);
    return found == all.end() ? nullptr : &*found;
  }
  void Run(const Method* method) {
    if (method) method->call(*this);
  }
  void Enter() {
    currentStateMethods_ = {FindMethod("_Enter"), FindMethod("_Tick"), FindMethod("_Exit")};
    Run(currentStateMethods_.enter);
  }
  T currentState_{};
  StateMethodSet currentStateMethods_;  // what the current state runs
};

template <class T> class StateMachine_InstanceType;

template <class T> class State {
 public:
  virtual ~State() = default;
  void setMachineAndContext(StateMachine_InstanceType<T>& machine, T& context) {  // called by addState
    machine_ = &machine;
    context_ = &context;
    onInitialized();
  }
  virtual void onInitialized() {}          // called when `machine_` and `context_` are set
  virtual void Enter() = 0;                // the machine's elapsedTimeInState is only reset after this call
  virtual void Tick(float deltaTime) = 0;  // seconds since the last frame
  virtual void Exit() = 0;

 protected:
  StateMachine_InstanceType<T>* machine_ = nullptr;  // null until addState
  T* context_ = nullptr;                             // shared by all states of the machine; null until addState
};

template <class T> class StateMachine_InstanceType {
 public:
  StateMachine_InstanceType(T& context, std::shared_ptr<State<T>> initialState)
      : context_(context), currentState_(initialState) {
    addState(std::move(initialState));
    currentState_->Enter();
  }
  StateMachine_InstanceType(const StateMachine_InstanceType&) = delete;  // the states point to this machine

  void addState(std::shared_ptr<State<T>> state) {  // replaces a state of the same class
    state->setMachineAndContext(*this, context_);
    const State<T>& object = *state;  // typeid of a reference to a base class gives the derived class
    states_[typeid(object)] = std::move(state);
  }
  void update(float deltaTime) {
    elapsedTimeInState += deltaTime;
    currentState_->Tick(deltaTime);
  }
  template <class R> R& changeState() {  // `R` must be the class of an added state
    const State<T>& current = *currentState_;
    if (typeid(current) != typeid(R)) {
      auto next = states_.at(typeid(R));
      currentState_->Exit();
      previousState = std::exchange(currentState_, std::move(next));
      currentState_->Enter();
      elapsedTimeInState = 0;
      onStateChanged();
    }
    return static_cast<R&>(*currentState_);
  }
  State<T>& currentState() const { return *currentState_; }

  std::shared_ptr<State<T>> previousState;  // null until the first change
  float elapsedTimeInState = 0;             // seconds
  Event<> onStateChanged;                   // raised after the Enter of the new state

 private:
  T& context_;
  std::map<std::type_index, std::shared_ptr<State<T>>> states_;  // by their class
  std::shared_ptr<State<T>> currentState_;                       // never null
};

}  // namespace plazio::Brovik::FSM
