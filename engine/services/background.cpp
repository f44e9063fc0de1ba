#include "engine/services/background.h"

#include <condition_variable>
#include <deque>
#include <thread>

namespace engine {

namespace {

class BackgroundThread {
 public:
  void Add(std::function<void()> task) {
    std::lock_guard lock(mutex_);
    unfinishedTasks_.push_back(std::move(task));
    taskAddedOrDone_.notify_all();
  }
  void WaitUntilDone() {
    std::unique_lock lock(mutex_);
    taskAddedOrDone_.wait(lock, [this] { return unfinishedTasks_.empty(); });
  }

 private:
  void Run(const std::stop_token& stopToken) {
    std::unique_lock lock(mutex_);
    while (taskAddedOrDone_.wait(lock, stopToken, [this] { return !unfinishedTasks_.empty(); }) &&
           !stopToken.stop_requested()) {
      auto& next = unfinishedTasks_.front();  // stays valid while other tasks are added
      lock.unlock();
      next();
      lock.lock();
      unfinishedTasks_.pop_front();
      taskAddedOrDone_.notify_all();
    }
  }

  std::mutex mutex_;
  std::condition_variable_any taskAddedOrDone_;
  std::deque<std::function<void()>> unfinishedTasks_;  // the first one is running
  std::jthread thread_{[this](const std::stop_token& stopToken) { Run(stopToken); }};
};

BackgroundThread& GetBackgroundThread() {
  static BackgroundThread worker;
  return worker;
}

}  // namespace

void RunInBackground(std::function<void()> task) { GetBackgroundThread().Add(std::move(task)); }
void WaitForBackgroundWork() { GetBackgroundThread().WaitUntilDone(); }

}  // namespace engine
