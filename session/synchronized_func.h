// Runs a chain of named states, one after the other. Each state calls functions, runs routines, waits for a signal, or
// waits for another state's routines. OnFrame() begins at most one state.
//
//   chain.BindFunction("Load", [this] { Load(); return 0; });
//   chain.WaitForSignal("WaitForLoad", "Loaded");        // ends with chain.EndWaitForSignal("Loaded")
//   chain.SetStateChain({"Load", "WaitForLoad", "Play"});
//   chain.StartStateChain();
#pragma once
#include <map>

#include "engine/engine.h"

namespace plazio {

enum class FuncType {  // what a state does when it begins
  NORMAL,              // calls functions
  SYNC_ENUMERATOR,     // runs routines one after the other; the chain waits for them
  ASYNC_ENUMERATOR,    // starts routines that run at the same time; the chain does not wait for them
  WAITFORSIGNAL,       // pauses the chain until OnSignal() is called
  WAITFORCOROUTINE     // waits until the routines of an ASYNC_ENUMERATOR state end
};

class SynchronizedFunc : public Component {
 public:
  // ---- Definition of the states. The first call for a state sets its FuncType, and later calls cannot change it.
  using Function = std::function<int()>;       // returns 0 or an error code for ErrorHandler(); the chain continues
  using Coroutine = std::function<Routine()>;  // creates a routine; called each time the routine is started
  // Sets which states run, and in which order. Does not start the chain.
  void SetStateChain(std::vector<std::string> stateNames) { listStateChain_ = std::move(stateNames); }
  // Adds a function to the state. The state calls all its functions in one frame.
  void BindFunction(const std::string& state, Function function);
  void BindFunction(const std::string& state, const std::vector<Function>& functions) {
    for (auto& function : functions) BindFunction(state, function);
  }
  // Adds a routine to the state. `funcType` is SYNC_ENUMERATOR or ASYNC_ENUMERATOR. `name` must be unique in the chain.
  void BindCoroutine(const std::string& state, FuncType funcType, const std::string& name, Coroutine coroutine);
  void BindCoroutine(const std::string& state, FuncType funcType,
                     const std::vector<std::pair<std::string, Coroutine>>& coroutines) {
    for (auto& [name, coroutine] : coroutines) BindCoroutine(state, funcType, name, coroutine);
  }
  // Defines a state that waits for this signal.
  void WaitForSignal(const std::string& state, const std::string& signal);
  // Defines a state that waits until the routines of `targetState`, an ASYNC_ENUMERATOR state, end.
  void WaitForCoroutine(const std::string& state, const std::string& targetState);

  // ---- moving along the chain
  void StartStateChain() { paused_ = false; }  // the same as Resume(); a chain that has begun does not begin again
  void Resume() { paused_ = false; }           // also ends a wait for a signal
  void Pause() { paused_ = true; }             // routines that are running continue
  void MoveToNextState();                      // does nothing while the chain is paused or waits for routines
  // Resumes the chain and begins this state, even if it is the current one. While SYNC_ENUMERATOR routines run, the
  // chain only resumes and does not jump.
  void JumpToState(const std::string& state);
  void OnSignal(const std::string& signal);  // has no effect if the current state does not wait for this signal
  // Calls MoveToNextState(), then OnSignal(). So a state can send the signal for which the next state waits.
  void EndWaitForSignal(const std::string& signal);
  void ResetState() { currentState_.clear(); }  // the chain then begins with its first state again
  const std::string& GetCurrentState() const { return currentState_; }  // empty before the first state
  void InvokeError(int errorType) { ErrorHandler(errorType); }          // unused; does not stop the chain
  // Called with each error code that a function returns. No subclass handles them yet.
  virtual void ErrorHandler(int /*errorCode*/) {}

  // ---- routines by name
  // Starts a routine that BindCoroutine() added. The chain waits for it if funcType is SYNC_ENUMERATOR.
  RunningRoutine StartCustomCoroutine(const std::string& name, FuncType funcType);
  // Stops the routine. `funcType` must be the same as at its start.
  void StopCustomCoroutine(const std::string& name, FuncType funcType);
  bool IsCustomCoroutineRunning(FuncType funcType);  // whether any routine runs that was started with this funcType
  // Returns false for routines that were started as ASYNC_ENUMERATOR.
  bool IsCustomCoroutineRunning(const std::string& name) { return IsRoutineRunning(name, FuncType::SYNC_ENUMERATOR); }
  // Returns true if no ASYNC_ENUMERATOR routine with this name is running, even if none was started.
  bool IsASyncCoroutineFinished(const std::string& name) { return !IsRoutineRunning(name, FuncType::ASYNC_ENUMERATOR); }
  bool IsASyncStateFinished(const std::string& state);  // false if `state` is no ASYNC_ENUMERATOR state

  void OnFrame() override { MoveToNextState(); }

 private:
  struct FuncElement {  // what one state does
    FuncType funcType;
    std::vector<Function> funcList = {};          // only for NORMAL
    std::vector<std::string> coroutineList = {};  // names of its routines
    std::string signal = {};                      // what a WAITFORSIGNAL state waits for
    std::string targetState = {};                 // the state whose routines a WAITFORCOROUTINE state waits for
  };
  struct StartedRoutine {
    std::string name;
    FuncType funcType;       // with SYNC_ENUMERATOR, the chain waits for the routine
    RunningRoutine running;  // may have ended already
  };
  FuncElement& GetOrAddState(const std::string& state, FuncType typeIfNew);
  const FuncElement* FindState(const std::string& state) const;
  void Enter(const std::string& state);  // makes this state current, and calls its functions or starts its routines
  Routine RunInSequence(std::vector<std::string> routineNames);
  bool IsRoutineRunning(const std::string& name, FuncType funcType);

  std::map<std::string, FuncElement> dicFunctionWithState_;  // all defined states, by name
  std::map<std::string, Coroutine> coroutines_;              // by the routine's name
  std::vector<std::string> listStateChain_;                  // states in the order in which they run
  std::vector<StartedRoutine> startedRoutines_;              // may include routines that have ended
  RunningRoutine awaitedRoutine_;                            // runs the routines of a SYNC_ENUMERATOR state
  std::string currentState_;
  bool paused_ = true;  // also before the start, and while the chain waits for a signal
  FIELDS(SynchronizedFunc, Component)
};

}  // namespace plazio
