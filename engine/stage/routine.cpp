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

// One routine of the chain after the other gets its turn here, not each from within the last: a loop that awaits
// thousands of short ones needs no more stack than a single one.
bool Routine::Advance(Handle handle) {
  if (!CanResume(handle)) return false;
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

bool Routine::CanResume(Handle handle) {
  if (!handle || handle.done()) return false;
  const promise_type* step = handle.promise().innermost ? &handle.promise().innermost.promise() : &handle.promise();
  while (step) {
    if (step->isComponentMethod && !step->component) return false;
    step = step->parent ? &step->parent.promise() : nullptr;
  }
  return true;
}

bool Routine::IsWaiting() const {
  if (!handle_ || !handle_.promise().wait) return false;
  try {
    return !handle_.promise().wait->IsOver();
  } catch (...) {  // what a condition throws comes out of its co_await
    handle_.promise().innermost.promise().error = std::current_exception();
    return false;
  }
}

}  // namespace engine
