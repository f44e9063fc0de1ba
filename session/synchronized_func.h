// A chain of named states, one after the other: each calls functions, runs routines, or waits for a signal. At most one
// state is entered in a frame.
//
//   chain.BindFunction("Load", [this] { Load(); return 0; });
//   chain.WaitForSignal("WaitForLoad", "Loaded");        // whoever has loaded says chain.Done("Loaded")
//   chain.SetStateChain({"Load", "WaitForLoad", "Play"});
//   chain.StartStateChain();
#pragma once
#include <map>

#include "engine/engine.h"

namespace plazio {

enum class FuncType { NORMAL, SYNC_ENUMERATOR, ASYNC_ENUMERATOR, WAITFORSIGNAL, WAITFORCOROUTINE };

class SynchronizedFunc : public Component {
 public:
  // ---- what the states do. The first binding of a state says what kind it is.
  using Function = std::function<int()>;  // 0: no error
  using Coroutine = std::function<Routine()>;
  void SetStateChain(std::vector<std::string> stateNames) { listStateChain_ = std::move(stateNames); }
  void BindFunction(const std::string& state, Function function);
  void BindFunction(const std::string& state, const std::vector<Function>& functions) {
    for (auto& function : functions) BindFunction(state, function);
  }
  // One after the other, and the chain waits for them; or ASYNC_ENUMERATOR: side by side, and it goes on.
  void BindCoroutine(const std::string& state, FuncType funcType, const std::string& name, Coroutine coroutine);
  void BindCoroutine(const std::string& state, FuncType funcType,
                     const std::vector<std::pair<std::string, Coroutine>>& coroutines) {
    for (auto& [name, coroutine] : coroutines) BindCoroutine(state, funcType, name, coroutine);
  }
  void WaitForSignal(const std::string& state, const std::string& signal);
  void WaitForCoroutine(const std::string& state, const std::string& targetState);  // until those of that state end

  // ---- the way along them
  void StartStateChain() { paused_ = false; }
  void Resume() { paused_ = false; }
  void Pause() { paused_ = true; }
  void MoveToNextState();
  void JumpToState(const std::string& state);        // its work begins anew, also when the chain is there already
  void OnSignal(const std::string& signal);          // heard only by the state that waits for it
  void AdvanceAndSignal(const std::string& signal);  // by whoever may end before the chain waits for him
  void ResetState() { currentState_.clear(); }
  const std::string& GetCurrentState() const { return currentState_; }
  void InvokeError(int errorType) { ErrorHandler(errorType); }
  virtual void ErrorHandler(int) {}

  // ---- routines by their names
  RunningRoutine StartCustomCoroutine(const std::string& name, FuncType funcType);
  void StopCustomCoroutine(const std::string& name, FuncType funcType);
  bool IsCustomCoroutineRunning(FuncType funcType);
  bool IsCustomCoroutineRunning(const std::string& name) { return IsRunning(name, FuncType::SYNC_ENUMERATOR); }
  bool IsASyncCoroutineFinished(const std::string& name) { return !IsRunning(name, FuncType::ASYNC_ENUMERATOR); }
  bool IsASyncStateFinished(const std::string& state);

  void OnFrame() override { MoveToNextState(); }

 private:
  struct FuncElement {
    FuncType funcType;
    std::vector<Function> funcList = {};
    std::vector<std::string> coroutineList = {};
    std::string signal = {}, targetState = {};
  };
  struct NamedRoutine {
    std::string name;
    FuncType funcType;
    RunningRoutine running;
  };
  FuncElement& GetOrAddState(const std::string& state, FuncType funcType);
  const FuncElement* FindState(const std::string& state) const;
  void Enter(const std::string& state);
  Routine RunInSequence(std::vector<std::string> names);
  bool IsRunning(const std::string& name, FuncType funcType);

  std::map<std::string, FuncElement> dicFunctionWithState_;
  std::map<std::string, Coroutine> coroutines_;
  std::vector<std::string> listStateChain_;
  std::vector<NamedRoutine> runningRoutines_;
  RunningRoutine awaitedRoutine_;  // those of a state that the chain waits for
  std::string currentState_;
  bool paused_ = true;
  FIELDS(SynchronizedFunc, Component)
};

}  // namespace plazio
