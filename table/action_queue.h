// Runs actions one after the other. Each action calls its FinishedCallback when it is done. The next one starts in a
// later frame. Loading another scene drops all actions.
#pragma once
#include <deque>

#include "toolkit/singleton.h"

namespace plazio {

class ActionQueue : public MonoSingleton<ActionQueue> {
 public:
  using FinishedCallback = std::function<void()>;
  struct ActionItem {
    void SetTimeout(float seconds);         // sets timeout, below
    void SetTotalCountCallback(int count);  // sets totalCountCallback, below

    std::function<void(FinishedCallback)> action;
    float timeout = -1;          // seconds after which the next action starts anyway; below 0: never
    int totalCountCallback = 1;  // how often the action has to call its FinishedCallback
    int countCallback = 0;       // how often it has done so
    float time = 0;              // seconds since the action started
    int id = 0;                  // for the log
    RunningRoutine routine;      // set if the action is a routine
    // Also returns true after the timeout.
    bool IsDone() const { return countCallback >= totalCountCallback || (timeout >= 0 && time >= timeout); }
  };
  // Adds the action to the end of the queue; it starts in a later frame. The next one waits until this action has
  // called its argument.
  static std::shared_ptr<ActionItem> AddAction(std::function<void(FinishedCallback)> action);
  // Runs the routine on the host. The action counts as finished however the routine ends, also if it throws, or if the
  // host is destroyed or inactive.
  static std::shared_ptr<ActionItem> AddAction(Component& host, Routine routine);
  // Removes all actions, the running one too. A running routine continues to its end.
  static void KillAll();
  static void KillAllAndStopRoutine();  // also stops the running routine where it is
  // Returns the number of all actions that were ever added, not of those that still wait.
  static int AddedActionCount() { return Instance()->countActions_; }
  void OnActive() override;  // from now on, loading another scene drops all actions
  void OnFrame() override;   // starts the next action when the running one is done

 private:
  std::deque<std::shared_ptr<ActionItem>> queue_;  // without the running action
  std::shared_ptr<ActionItem> currentAction_;      // null: none runs
  int countActions_ = 0;                           // all that were ever added; also the id of the next action
  FIELDS(ActionQueue, Component)
};

}  // namespace plazio
