// Lets the player arrange thirteen cards into three hands. A drag or two taps exchange two cards. The cards change
// places only after the server has confirmed the exchange, so the server always has the same order as the screen. The
// player doesn't have to wait for the reply: further exchanges are queued. If the server refuses one, the queue is
// cleared.
#pragma once
#include <deque>

#include "engine/widgets/drag.h"
#include "games/maubinh/arrange_view.h"

namespace plazio {

class MBArrangeCardController : public Singleton<MBArrangeCardController> {
 public:
  Ref<MBArrangeCardView> view;
  // The argument is the order of the cards to send. The screen shows an exchange only after the server has accepted it.
  Event<const MBCardArrangement&> exchangeRequested, submitRequested;
  Event<> replyTimedOut;  // the order of the cards on the server is now unknown

  // Opens the panel after the actions that are already queued. `time`: milliseconds that are left of `totalTime`. If
  // the panel is open or will open, only updates its timer and returns false.
  bool ShowPanelArrangement(int time, int totalTime);

  // True from the opening of the panel until the server has accepted the cards or the time is over.
  bool IsArrangging() const { return isArrangging_; }
  bool IsDone() const { return isDone_; }  // Done was pressed; the cards stay locked until the reply
  bool IsWaitingForReply() const { return !pendingExchanges_.empty() || isDone_; }

  MBCardArrangement GetCardArranged() const;  // the player's cards in the order on the screen

  // If the server has accepted the exchange, the two cards change places, and the next request is sent. Otherwise all
  // pending requests are cleared.
  void HandleExchangeReply(bool isAccepted);
  // Clears all pending requests, including the one that waits for a reply, and returns their cards to their slots. Also
  // unselects the selected card, but only if a request was pending.
  void CancelPendingRequests();
  // Called when the server has accepted the cards, or when the time is over. Closes the panel with the cards in their
  // present order.
  void OnCardSubmited();
  void ShowCardReview(const MBCardArrangement& cards);  // closes the panel with the cards in this order

  // For players who are not arranging. `time`: milliseconds that are left of `totalTime`.
  void ShowTimer(int time, int totalTime) { view->UpdateTimer(time, totalTime); }
  void HideTimer() { view->HideTimer(); }         // also ends the warning in the last seconds
  void Hide() { view->object.SetActive(false); }  // not used; hides the panel and the timer at once
  // Remembers the selected card. After a reconnect, it is selected again.
  void SaveSelectedCard() { savedSelectedCard_ = selectedCard_ ? std::optional(selectedCard_->Model) : std::nullopt; }

  // ---- called by the cards
  void SelectCard(MBCardView& card);   // a tap: selects the card, or exchanges it with the selected one
  void DragCard(MBCardView& card);     // the player begins to drag the card
  void DropCard(MBCardView& target);   // the dragged card was dropped on `target`
  void EndDragCard(MBCardView& card);  // the drag ends, after DropCard if the card was dropped on another one

  void OnActive() override;  // subscribes to the Done button

 private:
  using Exchange = std::array<Ref<MBCardView>, 2>;
  MBSeatView& MySeat() const { return *view->mySeat; }
  void EnableTapsAndDrags();  // also selects the card again that was selected before a reconnect
  void SwapCard(MBCardView& card1, MBCardView& card2);  // requests the exchange; the cards stay until the reply
  // Sends the next exchange, which stays in `pendingExchanges_` until the reply. After the last one, submits the cards
  // if the player has pressed Done. If the hands are in a wrong order by then, cancels Done instead.
  void SendNextRequest();
  void OnReplyTimeout();  // clears all pending requests; the table then reconnects
  void OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2);  // exchanges the cards on the screen
  void OnChangeArrangement();                      // updates the panel and the marks on the cards
  void RequestSubmitCards();                       // sent after the pending exchanges
  void ReturnToSlot(MBCardView& card);             // also shows the card as not selected
  void UnSelectCard();                             // also ends a drag
  void SortCards(const MBCardArrangement& cards);  // moves the player's cards into this order
  int SlotOf(const MBCardView& card) const;        // `card` has to be one of the player's own cards
  bool IsInPendingExchange(const MBCardView& card) const;

  bool isArrangging_ = false;                   // see IsArrangging
  bool isOpeningQueued_ = false;                // the panel opens after the actions that are already queued
  Ref<MBCardView> selectedCard_, draggedCard_;  // null if there is none
  static inline PerRun<std::optional<Card>> savedSelectedCard_;  // a reconnect creates the scene and its cards again
  std::deque<Exchange> pendingExchanges_;                        // the first one has been sent to the server
  bool isDone_ = false;  // the player has pressed Done; sent after the pending exchanges
  FIELDS(MBArrangeCardController, Component, view)
};

// Handles taps and drags on a card while the player is arranging.
class MBCardSelectAble : public Drag {
 public:
  bool HandlesPresses() const override { return true; }       // the card reacts to taps, not only to drags
  void OnPress(const Finger& finger) override;                // the card looks pressed until the finger is lifted
  void OnRelease(const Finger& finger, bool click) override;  // a tap selects the card; drags end in OnDragEnded
  float DistanceDraggedBy(Vec2 movement) override;            // 0 after the player has pressed Done, so the card stays
  void OnDragFrame(const Finger& finger) override;            // also marks the card under the finger
  // Returns the card to its slot, unless it was dropped on another one.
  void OnDragEnded(const Finger& finger, bool lifted) override;
  void OnActive() override;    // sets the touch area, and subscribes to drags and drops
  void OnInactive() override;  // ends the pressed look

 private:
  MBCardView& Card() const { return *Ref(object.Get<MBCardView>()); }
  void OnCardDragBegan();
  void OnOtherCardDropped(Drag& dragged);
  void UpdateDropTarget(Object* touchedObject);  // null: removes the mark
  Ref<MBCardView> target_;                       // the card with which the dragged one would be exchanged
  Object* slotAtPress_ = nullptr;                // only for comparison, as it may no longer exist
  FIELDS(MBCardSelectAble, Drag)
};

}  // namespace plazio
