// Two small state machines.
//
// One is a component with methods that are named after its states. Methods that do not exist are skipped:
//   BOOST_DEFINE_ENUM_CLASS(DoorState, Open, Shut)
//   class Door : public StateMachine_InheritType<DoorState> {
//     void Open_Enter();
//     void Shut_Tick();
//     FIELDS(Door, Component, Open_Enter, Shut_Tick)
//   };
// The other one switches between state objects, one of each class, that share a context. Its owner calls update().
#pragma once
#include <map>
#include <typeindex>

#include "engine/engine.h"
#include "toolkit/logger.h"

namespace plazio::Brovik::FSM {

// Calls methods of its subclass that are named after the states in the enum `T`, such as Open_Enter, Open_Tick and
// Open_Exit. FIELDS must list these methods.
template <class T> class StateMachine_InheritType : public Component {
  static_assert(std::is_enum_v<T>, "Check declaring enum type.");

 public:
  T CurrentState() const { return currentState_; }
  T previousState{};             // the first value of `T` until the state changes
  float elapsedTimeInState = 0;  // seconds

  void OnFrame() override {  // calls the Tick method of the current state
    elapsedTimeInState += DeltaTime();
    Run(methods_.tick);
  }

 protected:
  void SetInitialState(T state) {  // also calls its Enter method; call it before the first frame
    currentState_ = state;
    Enter();
  }
  void SetCurrentState(T state) {  // CurrentState() is already the new one when the old one's Exit method runs
    if (state == currentState_) return;
    previousState = std::exchange(currentState_, state);
    Run(methods_.exit);
    elapsedTimeInState = 0;
    Enter();
  }

 private:
  struct StateMethodSet {  // null: the state has no such method
    const Method *enter = nullptr, *tick = nullptr, *exit = nullptr;
  };
  const Method* FindMethod(const char* step) const {
    const std::string name = ToString(currentState_) + step;
    const auto& all = Info().methods;
    const auto found = std::ranges::find(all, name, &Method::name);
    return found == all.end() ? nullptr : &*found;
  }
  void Run(const Method* method) {  // does nothing for null
    if (method) method->call(*this);
  }
  void Enter() {  // finds the methods of the current state, and calls its Enter method
    methods_ = {FindMethod("_Enter"), FindMethod("_Tick"), FindMethod("_Exit")};
    Run(methods_.enter);
  }
  T currentState_{};
  StateMethodSet methods_;  // of the current state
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
  virtual void onInitialized() {}          // called once `machine_` and `context_` are set
  virtual void Enter() = 0;                // the machine's elapsedTimeInState is only reset after this call
  virtual void Tick(float deltaTime) = 0;  // seconds since the last frame
  virtual void Exit() = 0;

 protected:
  StateMachine_InstanceType<T>* machine_ = nullptr;  // null until addState
  T* context_ = nullptr;  // an object that all states of the machine share; null until addState
};

// Switches between state objects, one of each class, that share a context. Its owner calls update() in each frame.
template <class T> class StateMachine_InstanceType {
 public:
  StateMachine_InstanceType(T& context, std::shared_ptr<State<T>> initialState)
      : context_(context), currentState_(initialState) {
    addState(std::move(initialState));
    currentState_->Enter();
  }
  StateMachine_InstanceType(const StateMachine_InstanceType&) = delete;  // its states point to it

  void addState(std::shared_ptr<State<T>> state) {  // replaces a state of the same class
    state->setMachineAndContext(*this, context_);
    const State<T>& object = *state;  // typeid of a reference to a base class gives the derived class
    states_[typeid(object)] = std::move(state);
  }
  void update(float deltaTime) {  // seconds since the last frame
    elapsedTimeInState += deltaTime;
    currentState_->Tick(deltaTime);
  }
  template <class R> R& changeState() {  // `R` must have been added; does nothing if it is the current state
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
  T& context_;                                                   // shared by the states
  std::map<std::type_index, std::shared_ptr<State<T>>> states_;  // by their class
  std::shared_ptr<State<T>> currentState_;
};

}  // namespace plazio::Brovik::FSM
