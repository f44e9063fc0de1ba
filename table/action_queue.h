// Runs actions one after the other. Each action calls its FinishedCallback when it is done. Then OnFrame starts the
// next one. Loading another scene drops all actions.
#pragma once
#include <deque>

#include "toolkit/singleton.h"

namespace plazio {

class ActionQueue : public MonoSingleton<ActionQueue> {
 public:
  using FinishedCallback = std::function<void()>;
  struct ActionItem {
    std::function<void(FinishedCallback)> action;
    float timeout = -1;          // seconds until the next action starts anyway; negative means never
    int totalCountCallback = 1;  // how often the action has to call its FinishedCallback
    int countCallback = 0;       // how often the FinishedCallback was called so far
    float time = 0;              // seconds since the action started
    int id = 0;                  // for the log
    RunningRoutine routine;      // set when the action starts, if it is a routine
    // Also returns true after the timeout.
    bool IsDone() const { return countCallback >= totalCountCallback || (timeout >= 0 && time >= timeout); }

    // ---- not used by the app
    void SetTimeout(float seconds);
    void SetTotalCountCallback(int count);
  };
  // The action starts in OnFrame and has to call its argument when it is done.
  static std::shared_ptr<ActionItem> AddAction(std::function<void(FinishedCallback)> action);
  // Runs the routine on the host, after the earlier actions. The action is done when the routine ends or throws, or if
  // the host is destroyed or inactive.
  static std::shared_ptr<ActionItem> AddAction(Component& host, Routine routine);
  // Removes all actions, including the running one. A running routine continues to its end.
  static void KillAll();
  // Like KillAll, but also stops the running routine.
  static void Abort();
  static int AddedActionCount() { return Instance()->countActions_; }
  void OnActive() override;
  void OnFrame() override;

 private:
  std::deque<std::shared_ptr<ActionItem>> queue_;  // without the running action
  std::shared_ptr<ActionItem> currentAction_;      // null if no action is running
  int countActions_ = 0;                           // also the id of the next action
  FIELDS(ActionQueue, Component)
};

}  // namespace plazio
