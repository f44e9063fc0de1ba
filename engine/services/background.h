// Work that would hold up a frame, done on a thread of its own, one piece after the other:
//
//   auto decode = [bytes] { return Image::Decode(bytes); };
//   Image photo = co_await Background(decode);
//
// The work holds copies of all it needs: the stage goes on meanwhile, and whoever asked may be gone before it is done.
#pragma once
#include <functional>
#include <future>

#include "engine/stage/routine.h"

namespace engine {

void RunInBackground(std::function<void()> work);
void WaitForBackgroundWork();  // for tests, whose frames take no time: waits until nothing is left to do

template <class Call> class Background : public Wait {
 public:
  using Value = std::invoke_result_t<Call>;
  explicit Background(Call& work)  // one that has a name: g++ 12 frees the captures of others twice
      : work_(std::make_shared<std::packaged_task<Value()>>(work)), value_(work_->get_future()) {}

  void Begin() override {
    RunInBackground([work = std::move(work_)] { (*work)(); });
  }
  bool IsOver() override { return value_.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
  Value Result() { return value_.get(); }  // or throws what the work has thrown

 private:
  std::shared_ptr<std::packaged_task<Value()>> work_;
  std::future<Value> value_;
};

}  // namespace engine
