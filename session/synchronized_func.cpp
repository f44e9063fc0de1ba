#include "session/synchronized_func.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(SynchronizedFunc)

// ---- binding -------------------------------------------------------------------------------------
auto SynchronizedFunc::GetOrAddState(const std::string& state, FuncType typeIfNew) -> FuncElement& {
  return dicFunctionWithState_.try_emplace(state, FuncElement{typeIfNew}).first->second;
}

auto SynchronizedFunc::FindState(const std::string& state) const -> const FuncElement* {
  const auto found = dicFunctionWithState_.find(state);
  return found == dicFunctionWithState_.end() ? nullptr : &found->second;
}

void SynchronizedFunc::BindFunction(const std::string& state, Function function) {
  if (!state.empty() && function) GetOrAddState(state, FuncType::NORMAL).funcList.push_back(std::move(function));
}

void SynchronizedFunc::BindCoroutine(const std::string& state, FuncType funcType, const std::string& name,
                                     Coroutine coroutine) {
  if (state.empty() || !coroutine) return;
  coroutines_[name] = std::move(coroutine);
  GetOrAddState(state, funcType).coroutineList.push_back(name);
}

void SynchronizedFunc::WaitForSignal(const std::string& state, const std::string& signal) {
  if (!state.empty() && !signal.empty()) GetOrAddState(state, FuncType::WAITFORSIGNAL).signal = signal;
}

void SynchronizedFunc::WaitForCoroutine(const std::string& state, const std::string& targetState) {
  if (!state.empty() && !targetState.empty())
    GetOrAddState(state, FuncType::WAITFORCOROUTINE).targetState = targetState;
}

// ---- moving along the chain ----------------------------------------------------------------------
void SynchronizedFunc::MoveToNextState() {
  if (paused_ || !awaitedRoutine_.IsOver() || IsCustomCoroutineRunning(FuncType::SYNC_ENUMERATOR)) return;
  const FuncElement* current = FindState(currentState_);
  const bool waitsForRoutines = current && current->funcType == FuncType::WAITFORCOROUTINE;
  if (waitsForRoutines && !IsASyncStateFinished(current->targetState)) return;
  auto next = listStateChain_.begin();
  if (!currentState_.empty()) {
    next = std::ranges::find(listStateChain_, currentState_);
    if (next != listStateChain_.end()) ++next;
  }
  if (next == listStateChain_.end()) return;
  if (!currentState_.empty()) Logger::Log("[MoveToNextState] : " + *next);
  Enter(*next);
}

void SynchronizedFunc::JumpToState(const std::string& state) {
  paused_ = false;
  if (!awaitedRoutine_.IsOver() || IsCustomCoroutineRunning(FuncType::SYNC_ENUMERATOR)) return;
  if (std::ranges::find(listStateChain_, state) == listStateChain_.end()) return;
  Logger::Log("[JumpToState] : " + state);
  Enter(state);
}

void SynchronizedFunc::Enter(const std::string& state) {
  currentState_ = state;
  Logger::Log("[InvokeFunction] : " + state);
  const FuncElement* found = FindState(state);
  if (!found) return;
  const FuncElement element = *found;  // a copy, because the functions may add more functions to this state
  switch (element.funcType) {
    case FuncType::NORMAL:
      for (const Function& function : element.funcList) {
        const int error = function();
        if (error) ErrorHandler(error);
      }
      return;
    case FuncType::SYNC_ENUMERATOR: awaitedRoutine_ = Start(RunInSequence(element.coroutineList)); return;
    case FuncType::ASYNC_ENUMERATOR:
      for (const std::string& name : element.coroutineList) StopCustomCoroutine(name, element.funcType);
      for (const std::string& name : element.coroutineList) StartCustomCoroutine(name, element.funcType);
      return;
    case FuncType::WAITFORSIGNAL: paused_ = true; return;
    case FuncType::WAITFORCOROUTINE: return;  // MoveToNextState() waits for the routines
  }
}

void SynchronizedFunc::OnSignal(const std::string& signal) {
  const FuncElement* current = FindState(currentState_);
  if (current && current->funcType == FuncType::WAITFORSIGNAL && current->signal == signal) paused_ = false;
}

void SynchronizedFunc::EndWaitForSignal(const std::string& signal) {
  MoveToNextState();  // this may begin the state that waits for the signal
  OnSignal(signal);
}

// ---- routines by name ----------------------------------------------------------------------------
Routine SynchronizedFunc::RunInSequence(std::vector<std::string> routineNames) {
  for (const std::string& name : routineNames) {
    StartCustomCoroutine(name, FuncType::SYNC_ENUMERATOR);
    while (IsCustomCoroutineRunning(name)) co_await NextFrame();
  }
}

RunningRoutine SynchronizedFunc::StartCustomCoroutine(const std::string& name, FuncType funcType) {
  startedRoutines_.push_back({name, funcType, Start(coroutines_.at(name)())});
  return startedRoutines_.back().running;
}

void SynchronizedFunc::StopCustomCoroutine(const std::string& name, FuncType funcType) {
  std::erase_if(startedRoutines_, [](StartedRoutine& routine) { return routine.running.IsOver(); });
  const auto found = std::ranges::find_if(startedRoutines_, [&](const StartedRoutine& routine) {
    return routine.name == name && routine.funcType == funcType;
  });
  if (found == startedRoutines_.end()) return;
  found->running.Stop();
  startedRoutines_.erase(found);
}

bool SynchronizedFunc::IsCustomCoroutineRunning(FuncType funcType) {
  std::erase_if(startedRoutines_, [](StartedRoutine& routine) { return routine.running.IsOver(); });
  return std::ranges::find(startedRoutines_, funcType, &StartedRoutine::funcType) != startedRoutines_.end();
}

bool SynchronizedFunc::IsRoutineRunning(const std::string& name, FuncType funcType) {
  return std::ranges::any_of(startedRoutines_, [&](StartedRoutine& routine) {
    return routine.name == name && routine.funcType == funcType && !routine.running.IsOver();
  });
}

bool SynchronizedFunc::IsASyncStateFinished(const std::string& state) {
  const FuncElement* element = FindState(state);
  return element && element->funcType == FuncType::ASYNC_ENUMERATOR &&
         std::ranges::all_of(element->coroutineList, [&](auto& name) { return IsASyncCoroutineFinished(name); });
}

}  // namespace plazio
