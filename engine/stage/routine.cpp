#include "engine/stage/routine.h"

namespace engine {

bool Routine::Advance(Handle handle) {
  if (!handle || handle.done()) return false;
  promise_type& root = handle.promise();
  if (!root.leaf) root.leaf = handle;
  root.wait = nullptr;
  root.stepping = true;
  root.leaf.resume();
  root.stepping = false;
  if (handle.done() && root.error) std::rethrow_exception(std::exchange(root.error, {}));
  return !handle.done();
}

bool Routine::IsStepping() const { return handle_ && handle_.promise().stepping; }

bool Routine::MayGoOn() const {
  if (HasEnded()) return false;
  const promise_type* step = handle_.promise().leaf ? &handle_.promise().leaf.promise() : &handle_.promise();
  while (step) {
    if (step->hasSelf && !step->self) return false;
    step = step->parent ? &step->parent.promise() : nullptr;
  }
  return true;
}

bool Routine::IsWaiting() const {
  Wait* wait = handle_ ? handle_.promise().wait : nullptr;
  return wait && !wait->IsOver();
}

void Routine::StopAfterStep() { handle_.promise().stopped = true; }

}  // namespace engine
