// Calls the web API and lets a routine wait for the result, which is empty if the call failed:
//   const auto list = co_await WebApiCall<GameFriendList>([=](auto callback) {
//     web->GetGameFriendList(id, page, pageSize, callback);
//   });
// Unlike Ask(), WebApiCall shows no busy overlay. If a new scene cancels the request, the routine never continues.
#pragma once
#include "session/web_api.h"

namespace plazio {

template <class T> class WebApiCall : public Wait {
 public:
  using RequestFunction = std::function<void(WebAPIManager::Callback<T>)>;
  explicit WebApiCall(RequestFunction startRequest) : startRequest_(std::move(startRequest)) {}

  void Begin() override {  // sends the request; called by co_await
    startRequest_([outcome = outcome_](const T* data) {
      outcome->isOver = true;
      if (data) outcome->data = *data;
    });
  }
  bool IsOver() override { return outcome_->isOver; }
  // Returns the data, or nothing if the request failed. Call it only once.
  std::optional<T> Result() { return std::move(outcome_->data); }

 private:
  struct Outcome {
    bool isOver = false;
    std::optional<T> data;
  };
  RequestFunction startRequest_;
  std::shared_ptr<Outcome> outcome_ = std::make_shared<Outcome>();
};

}  // namespace plazio
