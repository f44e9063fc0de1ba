// A request whose answer a routine waits for, below the busy overlay:
//   auto safe = co_await Ask<Common::EnterSafeMoneyServiceReply>(request);
//   if (!safe) co_return;  // the line was lost, or the player did not want to wait any longer: he has been told
// Request and overlay end with the component whose routine it is. Others who listen for that message hear it, too.
// Each answer is for one question: by its number, or for the one that was asked first.
#pragma once
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

template <class Reply> class PendingRequest : public Wait {
 public:
  explicit PendingRequest(int number) : shared_(std::make_shared<SharedState>(number)) { busy_.Begin(); }
  PendingRequest(PendingRequest&&) = default;  // before it begins
  // Called when the line takes the answer with it. If the question has no number, that may be after he has stopped
  // waiting, and who asked is gone.
  PendingRequest OnLost(std::function<void()> then) && {
    shared_->onLost = std::move(then);
    return std::move(*this);
  }
  // Called with an answer that comes after he has stopped waiting, when who asked may be gone.
  PendingRequest OnLate(std::function<void(const Reply&)> then) && {
    shared_->onLate = std::move(then);
    return std::move(*this);
  }
  ~PendingRequest() override {
    if (shared_) shared_->Cancel();
  }

  void Begin() override {
    auto lose = [asked = shared_](bool isLineGone) {
      return [asked, isLineGone](auto&&...) { asked->Lose(isLineGone); };
    };
    if (UserAgent* user = Util::GetUser()) {
      shared_->AddSubscription(user->AddListener<Reply>(
          [asked = shared_](UserAgent& user, const Reply& reply) { asked->HandleReply(user, reply); }));
      shared_->AddSubscription(user->onErrorCustomCommandListeners.Add([asked = shared_](UserAgent& user, auto&&...) {
        if (user.ClaimReply(asked->number)) asked->Lose(false);  // the server has left it unanswered
      }));
    }
    if (SessionAgent* session = BrovikCoreInspector::Instance()->connector.GetSession()) {
      shared_->AddSubscription(session->onDisconnectListeners.Add(lose(true)));
    }
    if (auto reconnect = ReconnectManager::Instance()) {
      shared_->AddSubscription(reconnect->onConnectResult.Add([asked = shared_](ConnectResult result) {
        if (result != ConnectResult::OK) asked->Lose(false);  // else the line has held, and still brings the answer
      }));
    }
  }
  bool IsOver() override { return shared_->IsOver() || !busy_.IsOn(); }
  std::optional<Reply> Result() { return shared_->IsOver() ? std::move(shared_->reply) : std::nullopt; }

 private:
  // Of a question without a number that was given up, the answer may still come. So it goes on listening, and keeps
  // that answer from the next question of its kind. That one takes it all the same if no other follows: then the server
  // has left the first one unanswered.
  struct SharedState {
    static constexpr double replaceableSeconds = 1;  // seconds, until none follows

    explicit SharedState(int number) : number(number) {}
    void AddSubscription(Subscription subscription) { subscriptions.push_back(std::move(subscription)); }
    void HandleReply(UserAgent& user, const Reply& answer) {
      if (isAnswered) return;
      isAnswered = user.ClaimReply(number, isAwaited);
      const bool mayBeOurs = !number && user.IsReplyAmbiguous();  // one that was given up has taken it
      if (!isAnswered && !mayBeOurs) return;
      reply = answer;
      replaceableUntil = RealTime() + (isAnswered ? 0 : replaceableSeconds);
      if (!isAnswered || isAwaited) return;
      if (onLate) onLate(answer);
      Unsubscribe();
    }
    void Lose(bool isLineGone) {
      isLost = true;
      if (!isAnswered) {
        reply.reset();
        if (isAwaited || isLineGone) std::exchange(onLost, [] {})();
      }
      if (!isAwaited) Unsubscribe();
    }
    void Cancel() {
      isAwaited = false;
      if ((number && !onLate) || IsOver()) Unsubscribe();
    }
    void Unsubscribe() {
      for (auto& one : std::exchange(subscriptions, {})) one.end();
    }
    bool IsOver() const { return isLost || (reply && RealTime() >= replaceableUntil); }

    const int number;  // of the request; 0: it has none
    bool isAwaited = true, isAnswered = false, isLost = false;
    std::optional<Reply> reply;
    std::function<void()> onLost = [] {};
    std::function<void(const Reply&)> onLate;
    double replaceableUntil = 0;  // until then a better one may replace it
    std::vector<Subscription> subscriptions;
  };

  std::shared_ptr<SharedState> shared_;
  BusyIndicator busy_;
};

template <class Reply>
PendingRequest<Reply> Ask(const Message& request, SendMode sendMode) {  // for those that go both ways
  return PendingRequest<Reply>(BrovikNetworkSender::Send(request, sendMode));
}
template <class Reply> PendingRequest<Reply> Ask(const Message& request) {
  return Ask<Reply>(request, SendModeOf(request));
}

// The same, for whoever has nothing to do with the answer: it is heard where it opens something.
template <class Reply> Routine DiscardReply(PendingRequest<Reply> asked) { co_await std::move(asked); }
template <class Reply> void SendWithBusyOverlay(Component& host, const Message& request) {
  host.Start(DiscardReply(Ask<Reply>(request)));
}

// Else whoever has no answer did not want to wait for it any longer.
inline bool IsConnectionLost() {
  return !ReconnectManager::Instance()->IsRestoreComplete() || !Util::GetUser()->IsLogind();
}

// Until the player is logged in again: whoever has lost an answer then looks at what the server has made of his
// request.
inline Routine WaitUntilReconnected() {
  while (IsConnectionLost()) co_await 0.3s;
}

}  // namespace plazio
