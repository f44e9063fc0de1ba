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
  Event<const MBCardArrangement&> exchangeRequested, submitRequested;
  Event<> replyTimedOut;  // the order of the cards on the server is now unknown

  // Times are in milliseconds. If the panel is already open, only updates its timer and returns false.
  bool ShowPanelArrangement(int time, int totalTime);
  bool IsArrangging() const { return isArrangging_; }
  bool IsDone() const { return isDone_; }  // the cards are locked until the server has replied
  bool IsWaitingForReply() const { return !pendingExchanges_.empty() || isDone_; }

  MBCardArrangement GetCardArranged() const;  // the player's cards in their present order

  // If the server has accepted the exchange, the two cards change places, and the next request is sent. Otherwise all
  // pending requests are cleared.
  void HandleExchangeReply(bool isAccepted);
  // Clears all pending requests, including the one that waits for a reply. Their cards return to their slots.
  void ClearRequests();
  // Called when the server has accepted the cards, or when the time is over. Closes the panel with the cards in their
  // present order.
  void OnCardSubmited();
  void ShowCardReview(const MBCardArrangement& cards);  // closes the panel with the cards in this order

  void ShowTimer(int time, int totalTime) { view->UpdateTimer(time, totalTime); }  // for players who are not arranging
  void HideTimer() { view->HideTimer(); }
  void Hide() { view->object.SetActive(false); }  // hides the panel and the timer at once
  // Remembers the selected card. After a reconnect, it is selected again.
  void SaveSelectedCard() { savedSelectedCard_ = selectedCard_ ? std::optional(selectedCard_->Model) : std::nullopt; }

  // ---- called by the cards
  void SelectCard(MBCardView& card);   // a tap: selects the card, or exchanges it with the selected one
  void DragCard(MBCardView& card);     // the player begins to drag the card
  void DropCard(MBCardView& target);   // the dragged card was dropped on `target`
  void EndDragCard(MBCardView& card);  // the drag ends, after DropCard if the card was dropped on another one

  void OnActive() override;

 private:
  using Exchange = std::array<Ref<MBCardView>, 2>;
  MBSeatView& MySeat() const { return *view->mySeat; }
  void StartArranging();
  void SwapCard(MBCardView& card1, MBCardView& card2);  // requests the exchange; the cards stay until the reply
  void SendNextRequest();
  void OnReplyTimeout();  // clears all pending requests; the table then reconnects
  void OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2);  // exchanges the cards on the screen
  void OnChangeArrangement();  // updates the panel and the marks on the cards
  void RequestSubmitCards();   // sent after the pending exchanges
  void ReturnToSlot(MBCardView& card);
  void UnSelectCard();                             // also ends a drag
  void SortCards(const MBCardArrangement& cards);  // moves the player's cards into this order
  int SlotOf(const MBCardView& card) const;        // `card` has to be one of the player's own cards
  bool IsInPendingExchange(const MBCardView& card) const;

  bool isArrangging_ = false;
  bool isOpening_ = false;  // the panel opens after the actions that are already queued
  Ref<MBCardView> selectedCard_, draggedCard_;
  static inline PerRun<std::optional<Card>> savedSelectedCard_;  // a reconnect creates the scene and its cards again
  std::deque<Exchange> pendingExchanges_;                        // the first one has been sent to the server
  bool isDone_ = false;  // the player has pressed Done; sent after the pending exchanges
  FIELDS(MBArrangeCardController, Component, view)
};

// Handles taps and drags on a card while the player is arranging.
class MBCardSelectAble : public Drag {
 public:
  bool CanBePressed() const override { return true; }
  void OnPress(const Finger& finger) override;
  void OnRelease(const Finger& finger, bool click) override;
  float DragDistance(Vec2 movement) override;  // 0 after the player has pressed Done, so the card stays
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;
  void OnActive() override;
  void OnInactive() override;

 private:
  MBCardView& Card() const { return *Ref(object.Get<MBCardView>()); }
  void OnCardDragBegan();
  void OnCardDropped(Drag& dragged);
  void UpdateDropTarget(Object* touchedObject);
  Ref<MBCardView> target_;         // the card with which the dragged one would be exchanged
  Object* slotAtPress_ = nullptr;  // only for comparison, as it may no longer exist
  FIELDS(MBCardSelectAble, Drag)
};

}  // namespace plazio
