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
  explicit Asked(int number) : question_(std::make_shared<Question>(number)) { busy_.Begin(); }
  Asked(Asked&&) = default;  // before it begins
  // Called when the line takes the answer with it. If the question has no number, that may be after he has stopped
  // waiting, and who asked is gone.
  Asked OrLost(std::function<void()> then) && {
    question_->onLost = std::move(then);
    return std::move(*this);
  }
  // Called with an answer that comes after he has stopped waiting, when who asked may be gone.
  Asked OrLate(std::function<void(const Reply&)> then) && {
    question_->onLate = std::move(then);
    return std::move(*this);
  }
  ~Asked() override {
    if (question_) question_->GiveUp();
  }

  void Begin() override {
    auto lose = [asked = question_](bool isLineGone) {
      return [asked, isLineGone](auto&&...) { asked->Lose(isLineGone); };
    };
    if (UserAgent* user = Util::GetUser()) {
      question_->Listen(user->AddListener<Reply>(
          [asked = question_](UserAgent& user, const Reply& reply) { asked->Hear(user, reply); }));
      question_->Listen(user->onErrorCustomCommandListeners.Add([asked = question_](UserAgent& user, auto&&...) {
        if (user.TakeAnswer(asked->number)) asked->Lose(false);  // the server has left it unanswered
      }));
    }
    if (SessionAgent* session = BrovikCoreInspector::Instance()->connector.GetSession()) {
      question_->Listen(session->onDisconnectListeners.Add(lose(true)));
    }
    if (auto reconnect = ReconnectManager::Instance()) {
      question_->Listen(reconnect->onConnectResult.Add([asked = question_](ConnectResult result) {
        if (result != ConnectResult::OK) asked->Lose(false);  // else the line has held, and still brings the answer
      }));
    }
  }
  bool IsOver() override { return question_->IsOver() || !busy_.IsOn(); }
  std::optional<Reply> Result() { return question_->IsOver() ? std::move(question_->reply) : std::nullopt; }

 private:
  // Of a question without a number that was given up, the answer may still come. So it goes on listening, and keeps
  // that answer from the next question of its kind. That one takes it all the same if no other follows: then the server
  // has left the first one unanswered.
  struct Question {
    static constexpr double patience = 1;  // seconds, until none follows

    explicit Question(int number) : number(number) {}
    void Listen(Subscription subscription) { listening.push_back(std::move(subscription)); }
    void Hear(UserAgent& user, const Reply& answer) {
      if (isAnswered) return;
      isAnswered = user.TakeAnswer(number, isWanted);
      const bool mayBeOurs = !number && user.IsDoubtful();  // one that was given up has taken it
      if (!isAnswered && !mayBeOurs) return;
      reply = answer;
      certainAt = RealTime() + (isAnswered ? 0 : patience);
      if (!isAnswered || isWanted) return;
      if (onLate) onLate(answer);
      End();
    }
    void Lose(bool isLineGone) {
      isLost = true;
      if (!isAnswered) {
        reply.reset();
        if (isWanted || isLineGone) std::exchange(onLost, [] {})();
      }
      if (!isWanted) End();
    }
    void GiveUp() {
      isWanted = false;
      if ((number && !onLate) || IsOver()) End();
    }
    void End() {
      for (auto& one : std::exchange(listening, {})) one.end();
    }
    bool IsOver() const { return isLost || (reply && RealTime() >= certainAt); }

    const int number;  // of the request; 0: it has none
    bool isWanted = true, isAnswered = false, isLost = false;
    std::optional<Reply> reply;
    std::function<void()> onLost = [] {};
    std::function<void(const Reply&)> onLate;
    double certainAt = 0;  // until then a better one may replace it
    std::vector<Subscription> listening;
  };

  std::shared_ptr<Question> question_;
  Busy busy_;
};

template <class Reply> Asked<Reply> Ask(const Message& request, Travels travels) {  // for those that go both ways
  return Asked<Reply>(BrovikNetworkSender::Send(request, travels));
}
template <class Reply> Asked<Reply> Ask(const Message& request) { return Ask<Reply>(request, HowItTravels(request)); }

// The same, for whoever has nothing to do with the answer: it is heard where it opens something.
template <class Reply> Routine Await(Asked<Reply> asked) { co_await std::move(asked); }
template <class Reply> void AskFor(Component& host, const Message& request) { host.Start(Await(Ask<Reply>(request))); }

// Else whoever has no answer did not want to wait for it any longer.
inline bool IsLineLost() { return !ReconnectManager::Instance()->IsRestoreComplete() || !Util::GetUser()->IsLogind(); }

// Until the player is logged in again: whoever has lost an answer then looks at what the server has made of his
// request.
inline Routine Reconnected() {
  while (IsLineLost()) co_await 0.3s;
}

}  // namespace plazio
