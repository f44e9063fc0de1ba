// Sends a request and lets a routine wait for the reply, while the busy overlay shows:
//   auto safe = co_await Ask<Common::EnterSafeMoneyServiceReply>(request);
//   if (!safe) co_return;  // the connection was lost or the player cancelled; no alert is needed
// When the routine's component is destroyed, the wait and the overlay end. Other listeners for the reply's type
// also receive the reply. Each reply belongs to one request: the one with the same number or, without a number, the
// oldest.
#pragma once
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

template <class Reply> class PendingReply : public Wait {
 public:
  // `requestNumber` is 0 if the request has no number. The busy overlay appears immediately.
  explicit PendingReply(int requestNumber) : shared_(std::make_shared<SharedState>(requestNumber)) { busy_.Begin(); }
  PendingReply(PendingReply&&) = default;
  // Sets what is called if the reply is lost, usually with the connection. The player may have cancelled before, so
  // the caller may no longer exist.
  PendingReply OnLost(std::function<void()> callback) && {
    shared_->onLost = std::move(callback);
    return std::move(*this);
  }
  // Sets what is called if the reply arrives after the player cancelled. The caller may no longer exist then.
  PendingReply OnReplyAfterCancel(std::function<void(const Reply&)> callback) && {
    shared_->onReplyAfterCancel = std::move(callback);
    return std::move(*this);
  }
  ~PendingReply() override {
    if (shared_) shared_->Cancel();
  }

  void Begin() override {  // begins to listen for the reply; the request was sent before
    if (UserAgent* user = Util::GetUser()) {
      shared_->AddSubscription(user->AddListener<Reply>(
          [shared = shared_](UserAgent& agent, const Reply& reply) { shared->HandleReplyIfOwn(agent, reply); }));
      shared_->AddSubscription(user->onErrorCustomCommandListeners.Add([shared = shared_](UserAgent& agent, auto&&...) {
        const bool isOwnError = agent.ClaimMessageAsReplyTo(shared->requestNumber);
        if (isOwnError) shared->HandleReplyLoss(/*isConnectionLost=*/false);
      }));
    }
    if (SessionAgent* session = BrovikCoreInspector::Instance()->connector.GetSession()) {
      shared_->AddSubscription(session->onDisconnectListeners.Add(
          [shared = shared_](auto&&...) { shared->HandleReplyLoss(/*isConnectionLost=*/true); }));
    }
    if (auto reconnect = ReconnectManager::Instance()) {
      shared_->AddSubscription(reconnect->reconnectEnded.Add([shared = shared_](ConnectResult result) {
        // OK can mean that the connection was never lost. In that case, the reply may still arrive.
        if (result != ConnectResult::OK) shared->HandleReplyLoss(/*isConnectionLost=*/false);
      }));
    }
  }
  // Also returns true after the player cancelled.
  bool IsOver() override { return shared_->IsOutcomeFinal() || !busy_.IsWaiting(); }
  // Call it only once. Returns nothing if the reply was lost or the player cancelled.
  std::optional<Reply> Result() { return shared_->IsOutcomeFinal() ? std::move(shared_->reply) : std::nullopt; }

 private:
  // What a PendingReply shares with its listeners, which may exist longer than the PendingReply.
  //
  // Replies without a number come in the order of their requests. So a cancelled request still claims the next reply.
  // But the server may have ignored the cancelled request. So the next request keeps a copy of the claimed reply, and
  // uses the copy if no other reply follows in `replyReplaceableSeconds`.
  struct SharedState {
    static constexpr double replyReplaceableSeconds = 1;

    explicit SharedState(int requestNumber) : requestNumber(requestNumber) {}
    void AddSubscription(Subscription subscription) { subscriptions.push_back(std::move(subscription)); }
    void HandleReplyIfOwn(UserAgent& user, const Reply& newReply) {
      if (isOwnReplyCertain) return;
      isOwnReplyCertain = user.ClaimMessageAsReplyTo(requestNumber, isAwaited);
      // If the server never replied to the cancelled request, this reply belongs to the current request.
      const bool mayBeOwnReply = !requestNumber && user.IsReplyClaimedByCancelledRequest();
      if (!isOwnReplyCertain && !mayBeOwnReply) return;
      reply = newReply;
      replyReplaceableUntil = RealTime() + (isOwnReplyCertain ? 0 : replyReplaceableSeconds);
      const bool wasCancelled = !isAwaited;
      if (isOwnReplyCertain && wasCancelled) {
        if (onReplyAfterCancel) onReplyAfterCancel(newReply);
        Unsubscribe();
      }
    }
    // Called when no reply can arrive any more. After a cancellation, only a lost connection still calls `onLost`.
    void HandleReplyLoss(bool isConnectionLost) {
      canReplyStillArrive = false;
      if (!isOwnReplyCertain) {
        reply.reset();
        if (isAwaited || isConnectionLost) {
          const std::function<void()> callback = std::exchange(onLost, [] {});  // so that it is called only once
          callback();
        }
      }
      if (!isAwaited) Unsubscribe();
    }
    void Cancel() {
      isAwaited = false;
      const bool needsLateReply = !requestNumber || onReplyAfterCancel;
      if (!needsLateReply || IsOutcomeFinal()) Unsubscribe();
    }
    void Unsubscribe() {
      std::vector<Subscription> ended = std::exchange(subscriptions, {});
      for (auto& subscription : ended) subscription.end();
    }
    // Returns true if the reply is final or lost. A cancellation alone is not final.
    bool IsOutcomeFinal() const { return !canReplyStillArrive || (reply && RealTime() >= replyReplaceableUntil); }

    const int requestNumber;
    bool isAwaited = true;           // until the player cancels or the routine is destroyed
    bool isOwnReplyCertain = false;  // `reply` certainly belongs to this request
    bool canReplyStillArrive = true;
    std::optional<Reply> reply;
    std::function<void()> onLost = [] {};
    std::function<void(const Reply&)> onReplyAfterCancel;
    double replyReplaceableUntil = 0;  // until this RealTime(), another reply may replace `reply`
    std::vector<Subscription> subscriptions;
  };

  std::shared_ptr<SharedState> shared_;
  BusyIndicator busy_;
};

// Sends the request and shows the busy overlay until the reply arrives. `sendMode` is only for types that are sent in
// both modes.
template <class Reply> PendingReply<Reply> Ask(const Message& request, SendMode sendMode) {
  return PendingReply<Reply>(BrovikNetworkSender::Send(request, sendMode));
}
template <class Reply> PendingReply<Reply> Ask(const Message& request) {
  return Ask<Reply>(request, DefaultSendMode(request));
}

// For callers that don't use the reply, because a listener elsewhere handles it.
template <class Reply> Routine DiscardReply(PendingReply<Reply> pendingReply) { co_await std::move(pendingReply); }
template <class Reply> void SendWithBusyOverlay(Component& host, const Message& request) {
  host.Start(DiscardReply(Ask<Reply>(request)));
}

// Returns false while the client is logging in again, which it also does after a lost reply. So if a request got no
// reply and this function returns true, the player cancelled the request.
inline bool IsLoggedInToGameServer() {
  return ReconnectManager::Instance()->IsRestoreComplete() && Util::GetUser()->IsLogind();
}

// After this, the caller can check what the server did with a request whose reply was lost.
inline Routine WaitUntilReconnected() {
  while (!IsLoggedInToGameServer()) co_await 0.3s;
}

}  // namespace plazio
