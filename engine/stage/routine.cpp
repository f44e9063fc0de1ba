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
bool Routine::Resume(Handle handle) {
  if (!CanEverResume(handle)) return false;
  promise_type& root = handle.promise();
  if (!root.innermost) root.innermost = handle;
  root.wait = nullptr;
  root.isRunning = true;
  do {
    root.resumesAgain = false;
    root.innermost.resume();
  } while (root.resumesAgain);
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
  const Handle innermost = handle.promise().innermost;
  for (Handle routine = innermost ? innermost : handle; routine; routine = routine.promise().parent) {
    if (routine.promise().isComponentMethod && !routine.promise().component) return false;
  }
  return true;
}

bool Routine::HasUnfinishedWait() const {
  if (!handle_ || !handle_.promise().wait) return false;
  try {
    return !handle_.promise().wait->IsOver();
  } catch (...) {  // the co_await that called IsOver throws this exception again
    handle_.promise().innermost.promise().error = std::current_exception();
    return false;
  }
}

}  // namespace engine
