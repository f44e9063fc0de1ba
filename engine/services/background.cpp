#include "engine/services/background.h"

#include <condition_variable>
#include <deque>
#include <thread>

namespace engine {

namespace {

class Worker {
 public:
  void Add(std::function<void()> task) {
    std::lock_guard lock(mutex_);
    tasks_.push_back(std::move(task));
    tasksChanged_.notify_all();
  }
  void WaitUntilDone() {
    std::unique_lock lock(mutex_);
    tasksChanged_.wait(lock, [this] { return tasks_.empty(); });
  }

 private:
  void Run(const std::stop_token& stopToken) {
    std::unique_lock lock(mutex_);
    while (tasksChanged_.wait(lock, stopToken, [this] { return !tasks_.empty(); }) && !stopToken.stop_requested()) {
      auto& next = tasks_.front();
      lock.unlock();
      next();
      lock.lock();
      tasks_.pop_front();
      tasksChanged_.notify_all();
    }
  }

  std::mutex mutex_;
  std::condition_variable_any tasksChanged_;
  std::deque<std::function<void()>> tasks_;  // the first one is running
  std::jthread thread_{[this](const std::stop_token& stopToken) { Run(stopToken); }};
};

Worker& GetWorker() {
  static Worker worker;
  return worker;
}

}  // namespace

void RunInBackground(std::function<void()> task) { GetWorker().Add(std::move(task)); }
void WaitForBackgroundWork() { GetWorker().WaitUntilDone(); }

}  // namespace engine
