#include "engine/stage/routine.h"

namespace engine {

Routine::~Routine() {
  if (!handle_) return;
  if (handle_.promise().isRunning) {
    handle_.promise().destroyAfterStep = true;
  } else {
    handle_.destroy();
  }
}

// This loop resumes all routines of the chain, so that none of them resumes another. Otherwise a routine that awaits
// thousands of short ones in a loop could use up the stack.
bool Routine::RunToNextWait(Handle handle) {
  if (!CanEverResume(handle)) return false;
  promise_type& root = handle.promise();
  if (!root.innermostRoutine) root.innermostRoutine = handle;
  root.innermostWait = nullptr;
  root.isRunning = true;
  do {
    root.stepContinues = false;
    root.innermostRoutine.resume();
  } while (root.stepContinues);
  root.isRunning = false;

  bool ended = handle.done();
  auto error = ended ? std::exchange(root.error, {}) : nullptr;
  bool stopped = root.destroyAfterStep;
  if (stopped) handle.destroy();
  if (error) std::rethrow_exception(error);
  return !ended && !stopped;
}

bool Routine::CanEverResume(Handle handle) {
  if (!handle || handle.done()) return false;
  const Handle innermost = handle.promise().innermostRoutine;
  for (Handle routine = innermost ? innermost : handle; routine; routine = routine.promise().awaitingRoutine) {
    if (routine.promise().isComponentMethod && !routine.promise().methodOwner) return false;
  }
  return true;
}

bool Routine::IsWaiting() const {
  if (!handle_ || !handle_.promise().innermostWait) return false;
  try {
    return !handle_.promise().innermostWait->IsOver();
  } catch (...) {  // thrown again by the routine's co_await, when the routine resumes
    handle_.promise().innermostRoutine.promise().error = std::current_exception();
    return false;
  }
}

}  // namespace engine
