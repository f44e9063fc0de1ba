// Runs a chain of named states, one after the other. Each state calls functions, runs routines, waits for a signal, or
// waits for another state's routines. At most one state begins per frame.
//
//   chain.BindFunction("Load", [this] { Load(); return 0; });
//   chain.WaitForSignal("WaitForLoad", "Loaded");        // ends with chain.AdvanceAndSignal("Loaded")
//   chain.SetStateChain({"Load", "WaitForLoad", "Play"});
//   chain.StartStateChain();
#pragma once
#include <map>

#include "engine/engine.h"

namespace plazio {

enum class FuncType { NORMAL, SYNC_ENUMERATOR, ASYNC_ENUMERATOR, WAITFORSIGNAL, WAITFORCOROUTINE };

class SynchronizedFunc : public Component {
 public:
  // ---- functions that say what the states do; a state gets its FuncType from the first call for it
  using Function = std::function<int()>;  // returns an error code for ErrorHandler(), or 0
  using Coroutine = std::function<Routine()>;
  void SetStateChain(std::vector<std::string> stateNames) { listStateChain_ = std::move(stateNames); }
  void BindFunction(const std::string& state, Function function);
  void BindFunction(const std::string& state, const std::vector<Function>& functions) {
    for (auto& function : functions) BindFunction(state, function);
  }
  // SYNC_ENUMERATOR: the state's routines run one after the other, and the chain waits for them.
  // ASYNC_ENUMERATOR: they run at the same time, and the chain goes on.
  void BindCoroutine(const std::string& state, FuncType funcType, const std::string& name, Coroutine coroutine);
  void BindCoroutine(const std::string& state, FuncType funcType,
                     const std::vector<std::pair<std::string, Coroutine>>& coroutines) {
    for (auto& [name, coroutine] : coroutines) BindCoroutine(state, funcType, name, coroutine);
  }
  void WaitForSignal(const std::string& state, const std::string& signal);
  void WaitForCoroutine(const std::string& state, const std::string& targetState);  // until targetState's routines end

  // ---- moving along the chain
  void StartStateChain() { paused_ = false; }
  void Resume() { paused_ = false; }
  void Pause() { paused_ = true; }
  void MoveToNextState();                      // does nothing while the chain is paused or waits for routines
  void JumpToState(const std::string& state);  // if this is the present state, it begins again
  void OnSignal(const std::string& signal);    // has no effect if the present state does not wait for this signal
  // Moves to the next state first, and then sends the signal. Use it if the signal may come one state too early.
  void AdvanceAndSignal(const std::string& signal);
  void ResetState() { currentState_.clear(); }  // the chain then begins with its first state again
  const std::string& GetCurrentState() const { return currentState_; }
  void InvokeError(int errorType) { ErrorHandler(errorType); }
  virtual void ErrorHandler(int) {}

  // ---- routines by name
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
  RunningRoutine awaitedRoutine_;  // runs the routines of a SYNC_ENUMERATOR state
  std::string currentState_;
  bool paused_ = true;
  FIELDS(SynchronizedFunc, Component)
};

}  // namespace plazio
