// Actions that run over many frames: one after the other, by turns, or as trees. An action is a routine and what is
// called at its end; its children begin when the routine has ended, and it ends when they have.
//
//   auto deal = std::make_shared<ActionItem>(Deal(), [] { … });
//   deal->AddChild(std::make_shared<ActionItem>(ShowHand()), ActionType::Sequential);
//   deal->ExecuteStart();
//
// What is still running keeps itself. A table's own queue of steps is another one, see table/action_queue.h.
#pragma once
#include <deque>

#include "devtools/kit/engine_base.h"

namespace plazio::Brovik {

enum class ActionType { Sequential, Concurrent };

class IActionItem {
 public:
  using Callback = std::function<void()>;
  virtual ~IActionItem() = default;
  virtual Routine Execute(Callback callback = {}) = 0;  // goes on where the last one was left
  virtual void Finish(Callback callback = {}) = 0;      // the callback is called from now on, too
};

class IActionControl {
 public:
  virtual ~IActionControl() = default;
  virtual void Pause(std::function<bool()> pauseDelegate = {}) = 0;  // as long as that answers true; none: until Resume
  virtual void Resume() = 0;
  virtual void Escape() = 0;
};

class ActionQueue : public IActionControl, public std::enable_shared_from_this<ActionQueue> {
 public:
  void Enqueue(std::shared_ptr<IActionItem> item);
  std::shared_ptr<IActionItem> Dequeue();  // the first one; if it runs, it does not go on

  // Asks its item for a new routine at every step. What the item waits for, the whole queue waits for.
  Routine Execute();
  void ExecuteStart();
  void Finish() { onFinished(); }
  Event<> onFinished;

  void Pause(std::function<bool()> pauseDelegate = {}) override;  // nothing when no item runs
  void Resume() override;
  [[noreturn]] void Escape() override;

 protected:
  explicit ActionQueue(bool takesTurns) : takesTurns_(takesTurns) {}

 private:
  IActionControl* First() const;
  void EndRunning(const std::shared_ptr<IActionItem>& item);
  const bool takesTurns_;
  std::deque<std::shared_ptr<IActionItem>> items_;
  std::vector<std::shared_ptr<IActionItem>> running_;  // those that have not ended
};

struct SequentialActionQueue : ActionQueue {  // one after the other
  SequentialActionQueue() : ActionQueue(false) {}
};
struct ConcurrentActionQueue : ActionQueue {  // a step of each in turn
  ConcurrentActionQueue() : ActionQueue(true) {}
};

class ActionItem : public IActionItem, public IActionControl, public std::enable_shared_from_this<ActionItem> {
 public:
  explicit ActionItem(Routine routine, Callback callback = {});
  void AddChild(std::shared_ptr<IActionItem> child, ActionType type);

  Routine Execute(Callback callback = {}) override;
  void ExecuteStart();
  void Finish(Callback callback = {}) override;

  void Pause(std::function<bool()> pauseDelegate = {}) override;  // all actions there are, not this one alone
  void Resume() override;
  void Escape() override { finished_(); }  // its steps go on

 private:
  static Routine TakeTurns(std::vector<Routine*> routines);
  static inline PerRun<std::function<bool()>> isPaused_{[] { return false; }};
  Routine own_;
  Event<> finished_;
  ConcurrentActionQueue concurrent_;
  SequentialActionQueue sequential_;
};

}  // namespace plazio::Brovik

namespace plazio {

struct CheckActionItem {  // its owner asks until the condition holds
  std::function<bool()> predicate;
  std::function<void()> callback;
  bool IsDone() const;
};

}  // namespace plazio
