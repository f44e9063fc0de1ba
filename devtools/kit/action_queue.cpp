#include "devtools/kit/action_queue.h"

#include "toolkit/logger.h"

namespace plazio::Brovik {

namespace {

// Returns false if the routine ended. A routine that throws counts as ended, so that later actions still run.
bool RunNextStep(Routine& routine) {
  bool isRunning = false;
  TryOrLog("ActionItem", "routine", [&] { isRunning = routine.RunToNextWait(); });
  return isRunning;
}

// Waits until the routine can continue, or until it never can, for example because its component was destroyed.
auto UntilResumable(const Routine& routine) {
  return Until([&routine] { return !routine.CanEverResume() || !routine.IsWaiting(); });
}

// The routine owns the action or queue, which therefore lives at least as long as the routine.
template <class T> Routine RunToEnd(std::shared_ptr<T> running) { co_await running->Execute(); }

}  // namespace

// ---- queues -------------------------------------------------------------------------------------
void ActionQueue::Enqueue(std::shared_ptr<IActionItem> item) {
  unfinished_.push_back(item);
  items_.push_back(std::move(item));
}

std::shared_ptr<IActionItem> ActionQueue::Dequeue() {
  auto item = items_.at(0);
  items_.pop_front();
  RemoveFromUnfinished(item);
  return item;
}

Routine ActionQueue::Execute() {
  size_t turn = 0;
  while (!unfinished_.empty()) {
    const auto item = unfinished_[turn % unfinished_.size()];
    Routine rest = item->Execute();  // without the steps that already ran
    if (RunNextStep(rest)) {
      if (isInterleaved_) ++turn;
      co_await UntilResumable(rest);
    } else {
      RemoveFromUnfinished(item);
    }
  }
  Finish();
}

void ActionQueue::ExecuteStart() { EngineBase::Instance()->Start(RunToEnd(shared_from_this())); }

void ActionQueue::Pause(std::function<bool()> pauseDelegate) {
  if (auto* first = First()) first->Pause(std::move(pauseDelegate));
}

void ActionQueue::Resume() {
  if (auto* first = First()) first->Resume();
}

void ActionQueue::Escape() { throw std::logic_error("a queue cannot be escaped, only its actions can"); }

IActionControl* ActionQueue::First() const {
  return unfinished_.empty() ? nullptr : &dynamic_cast<IActionControl&>(*unfinished_.front());
}

void ActionQueue::RemoveFromUnfinished(const std::shared_ptr<IActionItem>& item) {
  const auto found = std::ranges::find(unfinished_, item);
  if (found != unfinished_.end()) unfinished_.erase(found);
}

// ---- actions ------------------------------------------------------------------------------------
ActionItem::ActionItem(Routine routine, Callback callback) : routine_(std::move(routine)) {
  if (callback) finished_.Add(std::move(callback));
}

void ActionItem::AddChild(std::shared_ptr<IActionItem> child, ActionType type) {
  if (type == ActionType::Concurrent) {
    concurrentChildren_.Enqueue(std::move(child));
  } else {
    sequentialChildren_.Enqueue(std::move(child));
  }
}

Routine ActionItem::Execute(Callback callback) {
  // These lists have names because g++ 12 cannot compile RunInterleaved({&routine_}) after co_await.
  std::vector<Routine*> ownRoutine{&routine_};
  co_await RunInterleaved(std::move(ownRoutine));
  Routine concurrent = concurrentChildren_.Execute(), sequential = sequentialChildren_.Execute();
  std::vector<Routine*> childRoutines{&concurrent, &sequential};
  co_await RunInterleaved(std::move(childRoutines));
  Finish(std::move(callback));
}

Routine ActionItem::RunInterleaved(std::vector<Routine*> routines) {
  size_t turn = 0;
  while (!routines.empty()) {
    if ((*isPaused_)()) {
      co_await NextFrame();
      continue;
    }
    const size_t index = turn % routines.size();
    if (RunNextStep(*routines[index])) {
      ++turn;
      co_await UntilResumable(*routines[index]);
    } else {
      routines.erase(routines.begin() + index);
    }
  }
}

void ActionItem::ExecuteStart() { EngineBase::Instance()->Start(RunToEnd(shared_from_this())); }

void ActionItem::Finish(Callback callback) {
  if (callback) finished_.Add(std::move(callback));
  finished_();
}

void ActionItem::Pause(std::function<bool()> pauseDelegate) {
  isPaused_ = pauseDelegate ? std::move(pauseDelegate) : [] { return true; };
}

void ActionItem::Resume() {
  isPaused_ = [] { return false; };
}

}  // namespace plazio::Brovik

bool plazio::CheckActionItem::IsDone() const {
  if (!predicate()) return false;
  Logger::Info("[CheckActionItem]: IsDone true", "ActManager");
  callback();
  return true;
}
