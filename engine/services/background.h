// Runs work that would delay a frame on a background thread, one task after the other:
//
//   auto decode = [bytes] { return Image::Decode(bytes); };
//   Image photo = co_await Background(decode);
//
// The work has to own copies of everything it uses. The stage goes on meanwhile, and the object that started the work
// may be destroyed before it is done.
#pragma once
#include <functional>
#include <future>

#include "engine/stage/routine.h"

namespace engine {

void RunInBackground(std::function<void()> task);
void WaitForBackgroundWork();  // for tests, whose frames take no real time: blocks until all is done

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
  Value Result() { return value_.get(); }  // call it once; rethrows what the work has thrown

 private:
  std::shared_ptr<std::packaged_task<Value()>> work_;
  std::future<Value> value_;
};

}  // namespace engine
