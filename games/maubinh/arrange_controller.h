// The minute in which the player lays his thirteen cards into three hands. Two cards change places with one drag or two
// taps, once the server has agreed, so that it always holds what the screen shows. On a slow line he goes on all the
// same: what he wishes follows in its order, and if anything is refused, what comes after it is forgotten.
#pragma once
#include <deque>

#include "engine/widgets/drag.h"
#include "games/maubinh/arrange_view.h"

namespace plazio {

class MBArrangeCardController : public Singleton<MBArrangeCardController> {
 public:
  Ref<MBArrangeCardView> view;
  Event<const MBCardArrangement&> exchangeRequested, submitRequested;
  Event<> replyTimedOut;  // the server says nothing: what it holds is unknown

  bool ShowPanelArrangement(int time, int totalTime);  // milliseconds; false: it was open, and only its clock changes
  bool IsArrangging() const { return isArrangging_; }
  bool IsDone() const { return isDone_; }  // his hands are being taken: no card can be touched
  bool IsWaitingForReply() const { return !pendingExchanges_.empty() || isDone_; }  // for an answer

  MBCardArrangement GetCardArranged() const;  // as they lie

  void HandleReply(bool isExchanged = false);           // the two cards change places, or all stay where they are
  void OnCardSubmited();                                // accepted, or the time is over: the cards stay as they lie
  void ShowCardReview(const MBCardArrangement& cards);  // closes, with the cards in this order

  void ShowTimer(int time, int totalTime) { view->UpdateTimer(time, totalTime); }  // for whoever only watches
  void HideTimer() { view->HideTimer(); }
  void Hide() { view->object.SetActive(false); }
  void KeepChosen() { kept_ = selectedCard_ ? std::optional(selectedCard_->Model) : std::nullopt; }  // for after a drop

  // ---- from the cards
  void SelectCard(MBCardView& card);
  void DragCard(MBCardView& card);
  void DropCard(MBCardView& target);
  void EndDragCard(MBCardView& card);

  void OnActive() override;

 private:
  using Exchange = std::array<Ref<MBCardView>, 2>;
  MBSeatView& MySeat() const { return *view->mySeat; }
  void StartArranging();
  void SwapCard(MBCardView& card1, MBCardView& card2);
  void SendNextRequest();
  void OnReplyTimeout();
  void OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2);
  void OnChangeArrangement();
  void RequestSubmitCards();
  void ReturnToSlot(MBCardView& card);
  void UnSelectCard();
  void SortCards(const MBCardArrangement& cards);
  int SlotOf(const MBCardView& card) const;
  bool IsInPendingExchange(const MBCardView& card) const;

  bool isArrangging_ = false, isOpening_ = false;
  Ref<MBCardView> selectedCard_, draggedCard_;
  static inline PerRun<std::optional<Card>> kept_;  // the table opens anew, and its cards with it
  std::deque<Exchange> pendingExchanges_;           // the server is asked for the first one
  bool isDone_ = false;                             // and, after them, to take his hands
  FIELDS(MBArrangeCardController, Component, view)
};

class MBCardSelectAble : public Drag {  // stands on a card while the player arranges
 public:
  bool CanBePressed() const override { return true; }
  void OnPress(const Finger& finger) override;
  void OnRelease(const Finger& finger, bool click) override;
  float DragDistance(Vec2 way) override;
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;
  void OnActive() override;
  void OnInactive() override;

 private:
  MBCardView& Card() const { return *Ref(object.Get<MBCardView>()); }
  void OnCardDragBegan();
  void OnCardDropped(Drag& dragged);
  void ShowTarget(Object* below);
  Ref<MBCardView> target_;         // the card that would change places with this one
  Object* slotAtPress_ = nullptr;  // the slot, to be compared only
  FIELDS(MBCardSelectAble, Drag)
};

}  // namespace plazio
