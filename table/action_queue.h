// Runs actions one after the other. Each tells when it has finished; the next one begins in a later frame. What a scene
// has left undone goes with it.
#pragma once
#include <deque>

#include "toolkit/singleton.h"

namespace plazio {

class ActionQueue : public MonoSingleton<ActionQueue> {
 public:
  using Finished = std::function<void()>;
  struct ActionItem {
    void SetTimeout(float seconds);
    void SetTotalCountCallback(int count);

    std::function<void(Finished)> action;
    float timeout = -1;          // seconds, then the next one begins anyway; below 0: never
    int totalCountCallback = 1;  // how often it has to tell
    int id = 0, countCallback = 0;
    float time = 0;
    RunningRoutine routine;  // of an action that is one
    bool IsDone() const { return countCallback >= totalCountCallback || (timeout >= 0 && time >= timeout); }
  };
  static std::shared_ptr<ActionItem> AddAction(std::function<void(Finished)> action);
  // A routine that its host runs. It has finished however it ends: also when it fails, or its host is gone or inactive.
  static std::shared_ptr<ActionItem> AddAction(Component& host, Routine routine);
  static void KillAll();  // the one that runs is forgotten, too: a routine goes on to its end
  static void StopAll();  // a routine that runs ends here
  static int AddedActionCount() { return Instance()->addedActionCount_; }  // that were ever added
  void OnActive() override;
  void OnFrame() override;

 private:
  std::deque<std::shared_ptr<ActionItem>> queue_;
  std::shared_ptr<ActionItem> currentAction_;
  int addedActionCount_ = 0;
  FIELDS(ActionQueue, Component)
};

}  // namespace plazio
