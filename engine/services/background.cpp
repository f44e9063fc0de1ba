#include "engine/services/background.h"

#include <condition_variable>
#include <deque>
#include <thread>

namespace engine {

namespace {

class Worker {
 public:
  void Add(std::function<void()> work) {
    std::lock_guard lock(mutex_);
    work_.push_back(std::move(work));
    changed_.notify_all();
  }
  void Finish() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return work_.empty(); });
  }

 private:
  void Run(const std::stop_token& end) {
    std::unique_lock lock(mutex_);
    while (changed_.wait(lock, end, [this] { return !work_.empty(); }) && !end.stop_requested()) {
      auto& next = work_.front();
      lock.unlock();
      next();
      lock.lock();
      work_.pop_front();
      changed_.notify_all();
    }
  }

  std::mutex mutex_;
  std::condition_variable_any changed_;
  std::deque<std::function<void()>> work_;  // the first one is running
  std::jthread thread_{[this](const std::stop_token& end) { Run(end); }};
};

Worker& GetWorker() {
  static Worker worker;
  return worker;
}

}  // namespace

void RunInBackground(std::function<void()> work) { GetWorker().Add(std::move(work)); }
void WaitForBackgroundWork() { GetWorker().Finish(); }

}  // namespace engine
