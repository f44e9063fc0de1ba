// A request whose answer a routine waits for, below the busy overlay:
//   auto safe = co_await Ask<Common::EnterSafeMoneyServiceReply>(request);
//   if (!safe) co_return;  // the line was lost, or the player did not want to wait any longer: he has been told
// Request and overlay end with the component whose routine it is. Others who listen for that message hear it, too.
// Each answer is for one question: by its number, or for the one that was asked first.
#pragma once
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

template <class Reply> class Asked : public Wait {
 public:
  explicit Asked(int number) : number_(number) { busy_.Begin(); }
  Asked(Asked&&) = default;  // before it begins
  ~Asked() override {
    for (auto& one : listening_) one.end();
  }

  void Begin() override {
    if (UserAgent* user = Util::GetUser()) {
      listening_.push_back(user->AddListener<Reply>([this](UserAgent& user, const Reply& reply) {
        if (!reply_ && user.TakeAnswer(number_)) reply_ = reply;
      }));
    }
    if (SessionAgent* session = BrovikCoreInspector::Instance()->connector.GetSession()) {
      listening_.push_back(session->onDisconnectListeners.Add([this](auto&...) { isLost_ = true; }));
    }
    if (auto reconnect = ReconnectManager::Instance()) {  // its queue was emptied
      listening_.push_back(reconnect->onConnectResult.Add([this](ConnectResult) { isLost_ = true; }));
    }
  }
  bool IsOver() override { return reply_ || isLost_ || !busy_.IsOn(); }
  std::optional<Reply> Result() { return std::move(reply_); }

 private:
  int number_;  // of the request; 0: it has none
  Busy busy_;
  bool isLost_ = false;
  std::optional<Reply> reply_;
  std::vector<Subscription> listening_;
};

enum class By { Request, Send };  // Send: one of those messages whose answer has no number

template <class Reply> Asked<Reply> Ask(const Message& request, By by = By::Request) {
  int number = 0;
  if (*isTestMode) return Asked<Reply>(number);
  if (by == By::Request) {
    number = BrovikNetworkSender::Request(request);
  } else {
    BrovikNetworkSender::Send(request);
  }
  return Asked<Reply>(number);
}

// The same, for whoever has nothing to do with the answer: it is heard where it opens something.
template <class Reply> Routine Await(Asked<Reply> asked) { co_await std::move(asked); }
template <class Reply> void AskFor(Component& host, const Message& request, By by = By::Request) {
  host.Start(Await(Ask<Reply>(request, by)));
}

// Until the player is logged in again: whoever has lost an answer then looks at what the server has made of his
// request.
inline Routine Reconnected() {
  while (!ReconnectManager::Instance()->IsRestoreComplete() || !Util::GetUser()->IsLogind()) co_await 0.3s;
}

}  // namespace plazio
