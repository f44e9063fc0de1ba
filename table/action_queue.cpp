#include "table/action_queue.h"

#include <sstream>

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ActionQueue)

static void Log(const std::string& text) { Logger::Info(text, "ActManager"); }

void ActionQueue::ActionItem::SetTimeout(float seconds) {
  Log(Format("[{0}] Set Timeout : [{1}]", id, (std::ostringstream() << seconds).str()));
  timeout = seconds;
}

void ActionQueue::ActionItem::SetTotalCountCallback(int count) {
  Log(Format("[{0}] Set Total Count Callback : [{1}]", id, count));
  totalCountCallback = count;
}

std::shared_ptr<ActionQueue::ActionItem> ActionQueue::AddAction(std::function<void(FinishedCallback)> action) {
  auto self = Instance();
  auto item = std::make_shared<ActionItem>();
  item->action = std::move(action);
  item->id = self->countActions_++;
  Log(Format("Add Action [{0}]:", item->id));
  self->queue_.push_back(item);
  return item;
}

// Runs the routine. Releases `endGuard` when the routine ends, fails or is stopped.
static Routine RunWithEndGuard(Routine routine, [[maybe_unused]] std::shared_ptr<void> endGuard) {
  co_await std::move(routine);
}

std::shared_ptr<ActionQueue::ActionItem> ActionQueue::AddAction(Component& host, Routine routine) {
  return AddAction(
      [host = Ref(&host), routine = std::make_shared<Routine>(std::move(routine))](FinishedCallback finished) {
        // Calls `finished` when it is destroyed: at the end of the routine, or immediately if the routine can't start.
        std::shared_ptr<void> endGuard(nullptr, [finished](void*) { finished(); });
        if (!host) return;
        const auto item = Instance()->currentAction_;  // a copy, since the routine may empty the queue
        item->routine = host->Start(RunWithEndGuard(std::move(*routine), std::move(endGuard)));
      });
}

void ActionQueue::OnActive() {
  ListenUntilInactive(Stage::current->onSceneLoaded.Add([](const std::string&) { KillAll(); }));
}

void ActionQueue::KillAll() {
  if (!HasInstance()) return;
  Instance()->queue_.clear();
  Instance()->currentAction_.reset();
}

void ActionQueue::Abort() {
  if (!HasInstance()) return;
  const auto running = Instance()->currentAction_;
  KillAll();
  if (running) running->routine.Stop();
}

void ActionQueue::OnFrame() {
  if (currentAction_) {
    currentAction_->time += DeltaTime();
    if (!currentAction_->IsDone()) return;
    if (currentAction_->countCallback < currentAction_->totalCountCallback) {
      Log(Format("Timeout Action [{0}]:", currentAction_->id));
    }
    currentAction_.reset();
  }
  if (queue_.empty()) return;
  currentAction_ = std::move(queue_.front());
  queue_.pop_front();
  auto finished = [item = std::weak_ptr(currentAction_), id = currentAction_->id] {
    Log(Format("Finish Action [{0}]:", id));
    if (auto action = item.lock()) ++action->countCallback;
  };
  const auto running = currentAction_;  // a copy, since the action may empty the queue
  const bool isStarted = TryOrLog(*this, "action", [&] { running->action(finished); });
  if (!isStarted) running->countCallback = running->totalCountCallback;  // counts as finished
}

}  // namespace plazio
