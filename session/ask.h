// Sends a request and lets a routine wait for the reply, while the busy overlay shows:
//   auto safe = co_await Ask<Common::EnterSafeMoneyServiceReply>(request);
//   if (!safe) co_return;  // the connection was lost or the player cancelled; no further message is needed
// When the routine's component is destroyed, the request and the overlay end. Other listeners for the reply's type
// receive it, too. Each reply belongs to one request: the one with the same number or, without a number, the oldest.
#pragma once
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

template <class Reply> class PendingRequest : public Wait {
 public:
  explicit PendingRequest(int number) : shared_(std::make_shared<SharedState>(number)) { busy_.Begin(); }
  PendingRequest(PendingRequest&&) = default;  // only before Begin()
  // Sets what is called if the reply is lost, usually with the connection. A request without a number keeps listening
  // after the player has cancelled, so the call may come when the caller no longer exists.
  PendingRequest OnLost(std::function<void()> then) && {
    shared_->onLost = std::move(then);
    return std::move(*this);
  }
  // Sets what is called if the reply arrives after the player has cancelled. The caller may no longer exist then.
  PendingRequest OnLate(std::function<void(const Reply&)> then) && {
    shared_->onLate = std::move(then);
    return std::move(*this);
  }
  ~PendingRequest() override {
    if (shared_) shared_->Cancel();
  }

  void Begin() override {
    auto lose = [asked = shared_](bool isLineGone) {
      return [asked, isLineGone](auto&&...) { asked->HandleLoss(isLineGone); };
    };
    if (UserAgent* user = Util::GetUser()) {
      shared_->AddSubscription(user->AddListener<Reply>(
          [asked = shared_](UserAgent& user, const Reply& reply) { asked->HandleReply(user, reply); }));
      shared_->AddSubscription(user->onErrorCustomCommandListeners.Add([asked = shared_](UserAgent& user, auto&&...) {
        if (user.ClaimReply(asked->number)) asked->HandleLoss(false);  // the server has not replied
      }));
    }
    if (SessionAgent* session = BrovikCoreInspector::Instance()->connector.GetSession()) {
      shared_->AddSubscription(session->onDisconnectListeners.Add(lose(true)));
    }
    if (auto reconnect = ReconnectManager::Instance()) {
      shared_->AddSubscription(reconnect->onConnectResult.Add([asked = shared_](ConnectResult result) {
        if (result != ConnectResult::OK) asked->HandleLoss(false);  // OK: same connection, the reply can still arrive
      }));
    }
  }
  bool IsOver() override { return shared_->IsOver() || !busy_.IsOn(); }
  std::optional<Reply> Result() { return shared_->IsOver() ? std::move(shared_->reply) : std::nullopt; }

 private:
  // What the request shares with its listeners. If a request without a number is cancelled, its reply may still arrive,
  // and the next request of the same type would mistake it for its own. So the cancelled request keeps listening and
  // claims that reply. The next request keeps a copy, and uses it if no other reply follows within
  // `replaceableSeconds`: then the server has never replied to the cancelled one.
  struct SharedState {
    static constexpr double replaceableSeconds = 1;

    explicit SharedState(int number) : number(number) {}
    void AddSubscription(Subscription subscription) { subscriptions.push_back(std::move(subscription)); }
    void HandleReply(UserAgent& user, const Reply& answer) {
      if (hasOwnReply) return;
      hasOwnReply = user.ClaimReply(number, isAwaited);
      const bool mayBeOurs = !number && user.IsReplyAmbiguous();  // claimed by a cancelled request
      if (!hasOwnReply && !mayBeOurs) return;
      reply = answer;
      replaceableUntil = RealTime() + (hasOwnReply ? 0 : replaceableSeconds);
      if (!hasOwnReply || isAwaited) return;
      if (onLate) onLate(answer);
      Unsubscribe();
    }
    void HandleLoss(bool isLineGone) {
      isReplyLost = true;
      if (!hasOwnReply) {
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
    bool IsOver() const { return isReplyLost || (reply && RealTime() >= replaceableUntil); }

    const int number;  // the request's number; 0: it has none
    bool isAwaited = true, hasOwnReply = false, isReplyLost = false;
    std::optional<Reply> reply;
    std::function<void()> onLost = [] {};
    std::function<void(const Reply&)> onLate;
    double replaceableUntil = 0;  // until this RealTime() another reply may replace this one
    std::vector<Subscription> subscriptions;
  };

  std::shared_ptr<SharedState> shared_;
  BusyIndicator busy_;
};

template <class Reply>
PendingRequest<Reply> Ask(const Message& request, SendMode sendMode) {  // for types that are sent in both modes
  return PendingRequest<Reply>(BrovikNetworkSender::Send(request, sendMode));
}
template <class Reply> PendingRequest<Reply> Ask(const Message& request) {
  return Ask<Reply>(request, SendModeOf(request));
}

// For callers that don't use the reply, because a listener elsewhere handles it.
template <class Reply> Routine DiscardReply(PendingRequest<Reply> asked) { co_await std::move(asked); }
template <class Reply> void SendWithBusyOverlay(Component& host, const Message& request) {
  host.Start(DiscardReply(Ask<Reply>(request)));
}

// If a request got no reply and the connection is not lost, the player has cancelled it.
inline bool IsConnectionLost() {
  return !ReconnectManager::Instance()->IsRestoreComplete() || !Util::GetUser()->IsLogind();
}

// Waits until the player is logged in again. Then the caller can check what the server has done with a request whose
// reply was lost.
inline Routine WaitUntilReconnected() {
  while (IsConnectionLost()) co_await 0.3s;
}

}  // namespace plazio
