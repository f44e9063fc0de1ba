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

// How an action runs its children: one after the other, or one step of each in turn. Children of both types begin at
// the same time.
enum class ActionType { Sequential, Concurrent };

class IActionItem {  // an action that can be in a queue
 public:
  using Callback = std::function<void()>;  // called when the action has ended; may be empty
  virtual ~IActionItem() = default;
  // Returns a routine that runs the action. If an earlier routine was stopped, the new one continues from there.
  virtual Routine Execute(Callback callback = {}) = 0;
  // Adds this callback, and calls all. Does not stop the action, which calls them again at its end.
  virtual void Finish(Callback callback = {}) = 0;
};

class IActionControl {  // pauses an action or a queue
 public:
  virtual ~IActionControl() = default;
  // Pauses while the function returns true, or until Resume if there is none.
  virtual void Pause(std::function<bool()> pauseDelegate = {}) = 0;
  virtual void Resume() = 0;  // ends a pause of either kind
  virtual void Escape() = 0;  // calls the callbacks now, and does not stop the action
};

// Runs each of its items once. ExecuteStart only works for a queue that std::make_shared has created.
class ActionQueue : public IActionControl, public std::enable_shared_from_this<ActionQueue> {
 public:
  void Enqueue(std::shared_ptr<IActionItem> item);  // adds it at the end; does not start the queue
  std::shared_ptr<IActionItem> Dequeue();  // Removes the first item, even if it has ended. If it is running, it stops.

  // Returns a routine that runs the items. While an item waits, the whole queue waits.
  Routine Execute();
  void ExecuteStart();             // runs them in the background
  void Finish() { onFinished(); }  // only raises the event; the items go on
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
  const bool takesTurns_;                           // false: an item only starts when the one before it has ended
  std::deque<std::shared_ptr<IActionItem>> items_;  // also those that have ended
  std::vector<std::shared_ptr<IActionItem>> unfinished_;
};

struct SequentialActionQueue : ActionQueue {  // one after the other
  SequentialActionQueue() : ActionQueue(false) {}
};
struct ConcurrentActionQueue : ActionQueue {  // one step of each item in turn
  ConcurrentActionQueue() : ActionQueue(true) {}
};

// A routine with callbacks for its end, and with children. Create it with std::make_shared.
class ActionItem : public IActionItem, public IActionControl, public std::enable_shared_from_this<ActionItem> {
 public:
  explicit ActionItem(Routine routine, Callback callback = {});
  void AddChild(std::shared_ptr<IActionItem> child, ActionType type);  // starts when this action's routine has ended

  Routine Execute(Callback callback = {}) override;  // runs the routine, then the children, then calls the callbacks
  void ExecuteStart();                               // runs the action in the background
  // Adds this callback, and calls all. The action goes on, and calls them again at its end.
  void Finish(Callback callback = {}) override;

  // These two affect all actions of the app, not only this one.
  void Pause(std::function<bool()> pauseDelegate = {}) override;
  void Resume() override;
  // Calls the callbacks. The action goes on, and calls them again at its end.
  void Escape() override { finished_(); }

 private:
  static Routine TakeTurnsUnlessPaused(std::vector<Routine*> routines);
  static inline PerRun<std::function<bool()>> isPaused_{[] { return false; }};
  Routine routine_;
  Event<> finished_;
  ConcurrentActionQueue concurrent_;  // children of the type Concurrent
  SequentialActionQueue sequential_;  // children of the type Sequential
};

}  // namespace plazio::Brovik

namespace plazio {

// Not used by the app. A condition to wait for. The owner calls IsDone in each frame until it returns true.
struct CheckActionItem {
  std::function<bool()> predicate;
  std::function<void()> callback;  // must not be empty
  bool IsDone() const;             // also runs `callback` if the condition is true
};

}  // namespace plazio
