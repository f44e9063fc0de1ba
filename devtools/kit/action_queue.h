// Actions that run over many frames: one after the other, concurrently, or as trees. An action is a routine with a
// callback for its end. Its children start after the routine, and the action ends after its last child.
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
  using Callback = std::function<void()>;  // called when the action ends; may be empty
  virtual ~IActionItem() = default;
  // Returns a routine that runs the action, or the rest of the action if an earlier routine was stopped.
  virtual Routine Execute(Callback callback = {}) = 0;
  // Adds this callback and calls all callbacks. The action continues, and calls the callbacks again at its end.
  virtual void Finish(Callback callback = {}) = 0;
};

class IActionControl {  // pauses an action or a queue
 public:
  virtual ~IActionControl() = default;
  // Pauses while `pauseDelegate` returns true, or until Resume if `pauseDelegate` is empty.
  virtual void Pause(std::function<bool()> pauseDelegate = {}) = 0;
  virtual void Resume() = 0;  // ends a pause of either kind
  virtual void Escape() = 0;  // calls the callbacks now, but does not stop the action
};

// Runs each of its items once. ExecuteStart only works for a queue that was created with std::make_shared.
class ActionQueue : public IActionControl, public std::enable_shared_from_this<ActionQueue> {
 public:
  void Enqueue(std::shared_ptr<IActionItem> item);  // does not start the queue
  std::shared_ptr<IActionItem> Dequeue();           // removes the first item, finished or not; a running item stops

  // Returns a routine that runs the items. While an item waits, the whole queue waits.
  Routine Execute();
  void ExecuteStart();             // runs the items in the background
  void Finish() { onFinished(); }  // only raises the event; the items continue
  Event<> onFinished;              // raised after the last item, and by Finish

  // Pauses all actions of the app, not only this queue. Does nothing after the last item.
  void Pause(std::function<bool()> pauseDelegate = {}) override;
  void Resume() override;               // resumes all actions of the app; does nothing after the last item
  [[noreturn]] void Escape() override;  // always throws, because only a single action can be escaped

 protected:
  explicit ActionQueue(bool isInterleaved) : isInterleaved_(isInterleaved) {}

 private:
  IActionControl* First() const;  // the first unfinished item, or null
  void RemoveFromUnfinished(const std::shared_ptr<IActionItem>& item);
  const bool isInterleaved_;                        // if false, each item starts after the previous one ends
  std::deque<std::shared_ptr<IActionItem>> items_;  // also finished ones
  std::vector<std::shared_ptr<IActionItem>> unfinished_;
};

struct SequentialActionQueue : ActionQueue {
  SequentialActionQueue() : ActionQueue(/*isInterleaved=*/false) {}
};
struct ConcurrentActionQueue : ActionQueue {  // runs one step of each item in turn
  ConcurrentActionQueue() : ActionQueue(/*isInterleaved=*/true) {}
};

// A routine with callbacks for its end, and with children. Create it with std::make_shared.
class ActionItem : public IActionItem, public IActionControl, public std::enable_shared_from_this<ActionItem> {
 public:
  explicit ActionItem(Routine routine, Callback callback = {});
  void AddChild(std::shared_ptr<IActionItem> child, ActionType type);  // the child starts after this action's routine

  Routine Execute(Callback callback = {}) override;
  void ExecuteStart();  // runs the action in the background
  void Finish(Callback callback = {}) override;

  void Pause(std::function<bool()> pauseDelegate = {}) override;  // pauses all actions of the app, not only this one
  void Resume() override;                                         // resumes all actions of the app
  void Escape() override { finished_(); }

 private:
  // Runs one step of each routine in turn. Waits while the actions are paused.
  static Routine RunInterleaved(std::vector<Routine*> routines);
  static inline PerRun<std::function<bool()>> isPaused_{[] { return false; }};
  Routine routine_;
  Event<> finished_;
  ConcurrentActionQueue concurrentChildren_;
  SequentialActionQueue sequentialChildren_;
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
