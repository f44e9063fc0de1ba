#pragma once
#include <deque>

#include "engine/widgets/drag.h"
#include "games/maubinh/arrange_view.h"

namespace plazio {

// Lets the local player arrange thirteen cards into three rows. A drag or two taps exchange two cards. The cards change
// places only after the server confirms the exchange, so the server always has the same order as the screen. More
// exchanges are queued until the reply. If the server refuses one, the queue is cleared.
class MBArrangeCardController : public Singleton<MBArrangeCardController> {
 public:
  Ref<MBArrangeCardView> view;
  // The argument is the order of the cards to send.
  Event<const MBCardArrangement&> exchangeRequested, submitRequested;
  Event<> replyTimedOut;  // the order of the cards on the server is now unknown

  // Opens the panel after the actions in the ActionQueue. `time` is what remains of `totalTime`, in milliseconds. If
  // the panel is already open or queued, only updates its timer and returns false.
  bool ShowPanelArrangement(int time, int totalTime);

  // True from the opening of the panel until the server accepts the cards or time runs out.
  bool IsArrangging() const { return isArrangging_; }
  // True from the tap on Done until the server replies. The cards are locked in this time.
  bool IsDone() const { return isDone_; }
  bool HasPendingRequests() const { return !pendingExchanges_.empty() || isDone_; }

  MBCardArrangement GetCardArranged() const;  // in the order on the screen; throws if a slot is empty

  // Called when the server accepts the first pending exchange. Exchanges the two cards on the screen and sends the next
  // request.
  void ApplyAcceptedExchange();
  // Cancels the queued requests and the one that waits for a reply. Returns the cards to their slots and unselects the
  // selected card. Does nothing if no request is pending.
  void CancelPendingRequests();
  // Closes the panel and puts the cards that make a row's ranking, such as a pair, first in the row. Called when the
  // server accepts the cards, and when time runs out.
  void OnCardSubmited();
  void ShowCardReview(const MBCardArrangement& cards);  // closes the panel and puts the cards into these rows

  // Shows the timer without the panel, for players who are not arranging. Times are in milliseconds.
  void ShowTimer(int time, int totalTime) { view->UpdateTimer(time, totalTime); }
  void HideTimer() { view->HideTimer(); }
  void Hide() { view->object.SetActive(false); }  // unused
  // The card is selected again after a reconnect.
  void SaveSelectedCard() { savedSelectedCard_ = selectedCard_ ? std::optional(selectedCard_->Model) : std::nullopt; }

  // ---- called by the cards
  // Selects the card, or unselects it if it was selected. If another card is selected, exchanges the two.
  void SelectCard(MBCardView& card);
  void DragCard(MBCardView& card);     // when a drag begins; also unselects the selected card
  void DropCard(MBCardView& target);   // exchanges the dragged card with `target`
  void EndDragCard(MBCardView& card);  // returns the card to its slot, unless DropCard was called

  void OnActive() override;

 private:
  using Exchange = std::array<Ref<MBCardView>, 2>;
  MBSeatView& MySeat() const { return *view->mySeat; }
  void EnableInput();                                   // also restores the selection from before a reconnect
  void SwapCard(MBCardView& card1, MBCardView& card2);  // requests the exchange
  // Sends the next exchange. After the last one, submits the cards if Done was pressed. Cancels Done instead if the
  // cards are a foul (a row does not beat the one above it).
  void SendNextRequest();
  void OnReplyTimeout();
  void OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2);  // exchanges the cards on the screen
  void OnChangeArrangement();                      // updates the panel and the marks on the cards
  void RequestSubmitCards();                       // sent after the pending exchanges
  void ReturnToSlot(MBCardView& card);             // also shows the card as not selected
  void UnSelectCard();                             // also ends a drag
  void SortCards(const MBCardArrangement& cards);  // puts the cards into these rows, in the order of SortEachRow
  int SlotOf(const MBCardView& card) const;        // `card` must be one of the local player's cards
  bool IsInPendingExchange(const MBCardView& card) const;

  bool isArrangging_ = false;
  bool isOpeningQueued_ = false;
  Ref<MBCardView> selectedCard_, draggedCard_;
  static inline PerRun<std::optional<Card>> savedSelectedCard_;  // static, because a reconnect loads the scene again
  std::deque<Exchange> pendingExchanges_;                        // the first one is sent and waits for its reply
  bool isDone_ = false;
  FIELDS(MBArrangeCardController, Component, view)
};

// Handles taps and drags on a card while the local player arranges.
class MBCardSelectAble : public Drag {
 public:
  bool HandlesPresses() const override { return true; }
  void OnPress(const Finger& finger) override;
  void OnPressEnded(const Finger& finger, bool isClick) override;
  float DistanceDraggedBy(Vec2 movement) override;  // 0 after Done was pressed, so the card can't be dragged
  void OnDragFrame(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool isLifted) override;
  void OnActive() override;
  void OnInactive() override;

 private:
  MBCardView& Card() const { return *Ref(object.Get<MBCardView>()); }  // throws if it is missing
  void OnCardDragBegan();
  void OnOtherCardDropped(Drag& dragged);
  void UpdateDropTarget(Object* touchedObject);  // null removes the mark
  Ref<MBCardView> target_;                       // while this card is dragged, the card on which a drop would land
  Object* slotAtPress_ = nullptr;                // only compared, because the object may no longer exist
  FIELDS(MBCardSelectAble, Drag)
};

}  // namespace plazio
