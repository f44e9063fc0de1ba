// Runs slow work on a background thread, one task after the other:
//
//   auto decode = [bytes] { return Image::Decode(bytes); };
//   Image photo = co_await Background(decode);
//
// The work must own copies of everything it uses, because it may outlive the object that started it.
#pragma once
#include <functional>
#include <future>

#include "engine/stage/routine.h"

namespace engine {

void RunInBackground(std::function<void()> task);  // an exception of the task would end the program
void WaitForBackgroundWork();  // blocks until all tasks are done; for tests, whose frames take no real time

template <class Call> class Background : public Wait {
 public:
  using Value = std::invoke_result_t<Call>;
  // Accepts no temporary, because g++ 12 would destroy its captures twice.
  explicit Background(Call& work)
      : work_(std::make_shared<std::packaged_task<Value()>>(work)), value_(work_->get_future()) {}

  void Begin() override {
    RunInBackground([work = std::move(work_)] { (*work)(); });
  }
  bool IsOver() override { return value_.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
  Value Result() { return value_.get(); }  // call it once; rethrows the work's exception

 private:
  std::shared_ptr<std::packaged_task<Value()>> work_;
  std::future<Value> value_;
};

}  // namespace engine
