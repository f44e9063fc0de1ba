// Actions that run over many frames: one after the other, in turns, or as trees. An action is a routine with a callback
// for its end. Its children start when the routine has ended, and the action ends when they have ended.
//
//   auto deal = std::make_shared<ActionItem>(Deal(), [] { … });
//   deal->AddChild(std::make_shared<ActionItem>(ShowHand()), ActionType::Sequential);
//   deal->ExecuteStart();
//
// A running action keeps itself alive. Game tables have another queue, see table/action_queue.h.
#pragma once
#include <deque>

#include "devtools/kit/engine_base.h"

namespace plazio::Brovik {

enum class ActionType { Sequential, Concurrent };

class IActionItem {
 public:
  using Callback = std::function<void()>;
  virtual ~IActionItem() = default;
  // Returns a routine that runs the action. If an earlier routine was stopped, the new one continues from there.
  virtual Routine Execute(Callback callback = {}) = 0;
  virtual void Finish(Callback callback = {}) = 0;  // adds this callback, and calls all; does not stop the action
};

class IActionControl {
 public:
  virtual ~IActionControl() = default;
  // Pauses while the function returns true, or until Resume if there is none.
  virtual void Pause(std::function<bool()> pauseDelegate = {}) = 0;
  virtual void Resume() = 0;  // ends a pause of either kind
  virtual void Escape() = 0;  // calls the callbacks before the action has ended
};

class ActionQueue : public IActionControl, public std::enable_shared_from_this<ActionQueue> {
 public:
  void Enqueue(std::shared_ptr<IActionItem> item);
  std::shared_ptr<IActionItem> Dequeue();  // Removes the first item, even if it has ended. If it is running, it stops.

  // Returns a routine that runs the items. While an item waits, the whole queue waits.
  Routine Execute();
  void ExecuteStart();             // runs them in the background
  void Finish() { onFinished(); }  // only notifies; the items go on
  Event<> onFinished;              // all items have ended, or Finish was called

  // These two affect all actions of the app, not only this queue. They do nothing if all items have ended.
  void Pause(std::function<bool()> pauseDelegate = {}) override;
  void Resume() override;
  [[noreturn]] void Escape() override;  // always throws, because only a single action can be escaped

 protected:
  explicit ActionQueue(bool takesTurns) : takesTurns_(takesTurns) {}

 private:
  IActionControl* First() const;  // the first item that has not ended; null if there is none
  void RemoveUnfinished(const std::shared_ptr<IActionItem>& item);
  const bool takesTurns_;
  std::deque<std::shared_ptr<IActionItem>> items_;  // also those that have ended
  std::vector<std::shared_ptr<IActionItem>> unfinished_;
};

struct SequentialActionQueue : ActionQueue {  // one after the other
  SequentialActionQueue() : ActionQueue(false) {}
};
struct ConcurrentActionQueue : ActionQueue {  // one step of each item in turn
  ConcurrentActionQueue() : ActionQueue(true) {}
};

class ActionItem : public IActionItem, public IActionControl, public std::enable_shared_from_this<ActionItem> {
 public:
  explicit ActionItem(Routine routine, Callback callback = {});
  void AddChild(std::shared_ptr<IActionItem> child, ActionType type);  // starts when this action's routine has ended

  Routine Execute(Callback callback = {}) override;
  void ExecuteStart();                           // runs the action in the background
  void Finish(Callback callback = {}) override;  // adds this callback, and calls all; the routine goes on

  // These two affect all actions of the app, not only this one.
  void Pause(std::function<bool()> pauseDelegate = {}) override;
  void Resume() override;
  void Escape() override { finished_(); }  // calls the callbacks, but the routine goes on

 private:
  static Routine TakeTurns(std::vector<Routine*> routines);
  static inline PerRun<std::function<bool()>> isPaused_{[] { return false; }};
  Routine routine_;
  Event<> finished_;
  ConcurrentActionQueue concurrent_;  // children, by their type
  SequentialActionQueue sequential_;
};

}  // namespace plazio::Brovik

namespace plazio {

struct CheckActionItem {  // A condition to wait for. Its owner calls IsDone in each frame until it returns true.
  std::function<bool()> predicate;
  std::function<void()> callback;
  bool IsDone() const;  // also runs `callback` if the condition is true
};

}  // namespace plazio
