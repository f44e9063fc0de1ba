// A question to the web API that a routine waits for; nothing comes back when it failed:
//   const auto list = co_await WebAnswer<GameFriendList>([=](auto answer) {
//     web->GetGameFriendList(id, 1, 20, answer);
//   });
#pragma once
#include "session/web_api.h"

namespace plazio {

template <class T> class WebAnswer : public Wait {
 public:
  using Ask = std::function<void(WebAPIManager::Answer<T>)>;
  explicit WebAnswer(Ask ask) : ask_(std::move(ask)) {}

  void Begin() override {
    ask_([come = come_](const T* data) {
      come->isOver = true;
      if (data) come->data = *data;
    });
  }
  bool IsOver() override { return come_->isOver; }
  std::optional<T> Result() { return std::move(come_->data); }

 private:
  struct Come {
    bool isOver = false;
    std::optional<T> data;
  };
  Ask ask_;
  std::shared_ptr<Come> come_ = std::make_shared<Come>();
};

}  // namespace plazio
