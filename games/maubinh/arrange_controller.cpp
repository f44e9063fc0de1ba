#include "games/maubinh/arrange_controller.h"

#include <limits>

#include "core/sound_manager.h"
#include "games/maubinh/constants.h"
#include "table/action_queue.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MBArrangeCardController)
COMPONENT(MBCardSelectAble)

static constexpr Seconds replyTimeout = 12s;  // without a reply by then, the client reconnects
static constexpr int draggedCardDepth = 40;   // above all other cards

void MBArrangeCardController::OnActive() {
  ListenUntilInactive(view->doneBtn->clicked, &MBArrangeCardController::RequestSubmitCards);
}

// ---- opening and closing ------------------------------------------------------------------------
bool MBArrangeCardController::ShowPanelArrangement(int time, int totalTime) {
  if (isArrangging_ || isOpeningQueued_) {
    view->UpdateTimer(time, totalTime);
    return false;
  }
  isOpeningQueued_ = true;
  ActionQueue::AddAction(WhileAlive([this, time, totalTime, receivedAt = GameTime()](auto finished) {
    const bool wasOpening = std::exchange(isOpeningQueued_, false);
    if (!wasOpening) return finished();  // the hand is already over
    isArrangging_ = true;
    // The action may wait in the queue while the previous result is shown.
    const int waitedMilliseconds = static_cast<int>((GameTime() - receivedAt) * 1000);
    view->ShowPanelArrangement(time - waitedMilliseconds, totalTime, finished);
  }));
  ActionQueue::AddAction(WhileAlive([this](auto finished) {
    if (isArrangging_) EnableInput();
    finished();
  }));
  return true;
}

void MBArrangeCardController::EnableInput() {
  const auto savedCard = std::exchange(*savedSelectedCard_, {});
  for (auto& card : MySeat().GetCards()) {
    card->object.Add<MBCardSelectAble>();
    // The player may not notice the reconnect. Their next tap must exchange two cards, not select one.
    if (savedCard && card->Model == *savedCard) SelectCard(*card);
  }
  OnChangeArrangement();
}

void MBArrangeCardController::OnCardSubmited() {
  isOpeningQueued_ = false;
  const bool wasArranging = std::exchange(isArrangging_, false);
  if (!wasArranging) return;
  CancelPendingRequests();
  ShowCardReview(GetCardArranged());
}

void MBArrangeCardController::ShowCardReview(const MBCardArrangement& cards) {
  UnSelectCard();
  for (auto& card : MySeat().GetCards()) {
    if (auto* input = card->object.Get<MBCardSelectAble>()) input->DestroyComponentNow();
  }
  SortCards(cards);
  view->OnCardSubmited();
}

void MBArrangeCardController::SortCards(const MBCardArrangement& cards) {
  const auto views = MySeat().GetCards();
  const auto models = SortEachRow(cards).GetListCard();
  // If `cards` are not the cards on the screen, the order does not change.
  if (!std::ranges::is_permutation(views, models, {}, [](auto& card) { return card->Model; })) return;
  int slot = 0;
  for (const Card& model : models) {
    MBCardView& card = **std::ranges::find(views, model, [](auto& other) { return other->Model; });
    MySeat().PutIntoSlot(card, slot++, KeepWorldTransform);
    card.MoveTo({}, 0.1s).With(OutQuad);
  }
}

// ---- the arrangement ----------------------------------------------------------------------------
MBCardArrangement MBArrangeCardController::GetCardArranged() const {
  CardList cards;
  std::string names;
  for (auto& card : MySeat().GetCards()) {
    cards.push_back(card->Model);
    names += ' ' + card->Model.GetName();
  }
  Logger::Info("MBCardArrangement===>" + names);
  return MBCardArrangement(cards);
}

int MBArrangeCardController::SlotOf(const MBCardView& card) const {
  const auto cards = MySeat().GetCards();
  return static_cast<int>(std::ranges::find(cards, &card, &Ref<MBCardView>::Get) - cards.begin());
}

bool MBArrangeCardController::IsInPendingExchange(const MBCardView& card) const {
  return std::ranges::any_of(pendingExchanges_, [&](auto& cards) { return cards[0] == &card || cards[1] == &card; });
}

void MBArrangeCardController::OnChangeArrangement() {
  const CardList rankingCards = view->OnChangeArrangement(GetCardArranged());
  for (auto& card : MySeat().GetCards()) card->MarkCard(std::ranges::count(rankingCards, card->Model));
}

// ---- requests to the server ---------------------------------------------------------------------
void MBArrangeCardController::SwapCard(MBCardView& card1, MBCardView& card2) {
  card1.ShowHighlight(true);  // card2 was selected or dragged, so it is already highlighted
  pendingExchanges_.push_back({card1, card2});
  if (pendingExchanges_.size() == 1) SendNextRequest();
}

void MBArrangeCardController::RequestSubmitCards() {
  if (!isArrangging_ || isDone_) return;
  UnSelectCard();
  isDone_ = true;
  if (pendingExchanges_.empty()) SendNextRequest();
}

void MBArrangeCardController::SendNextRequest() {
  // The last exchanges before Done may have made a foul, which is not submitted.
  const bool isFoul = view->doneBtn->GetState() != PopupButton::State::Normal;
  if (pendingExchanges_.empty() && isFoul) isDone_ = false;
  if (!HasPendingRequests()) return;
  CallLater(replyTimeout, &MBArrangeCardController::OnReplyTimeout);
  if (pendingExchanges_.empty()) return submitRequested(GetCardArranged());
  CardList cards = GetCardArranged().GetListCard();
  const auto& [card1, card2] = pendingExchanges_.front();
  std::swap(cards[SlotOf(*card1)], cards[SlotOf(*card2)]);
  exchangeRequested(MBCardArrangement(cards));
}

void MBArrangeCardController::OnReplyTimeout() {
  CancelPendingRequests();
  replyTimedOut();
}

void MBArrangeCardController::ApplyAcceptedExchange() {
  const auto [card1, card2] = pendingExchanges_.empty() ? Exchange{} : pendingExchanges_.front();
  const bool canExchange = isArrangging_ && card1 && card2;
  if (!canExchange) return CancelPendingRequests();
  CancelCalls(&MBArrangeCardController::OnReplyTimeout);
  pendingExchanges_.pop_front();
  AcceptTapsOnLastTapResult();  // if this exchange enables Done, the player may tap it immediately
  OnChangeArrangementSuccess(*card1, *card2);
  SendNextRequest();
}

void MBArrangeCardController::CancelPendingRequests() {
  if (!HasPendingRequests()) return;
  CancelCalls(&MBArrangeCardController::OnReplyTimeout);
  isDone_ = false;
  for (auto& cards : std::exchange(pendingExchanges_, {})) {
    for (auto& card : cards) {
      if (card) ReturnToSlot(*card);
    }
  }
  UnSelectCard();
}

void MBArrangeCardController::OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2) {
  const int slot1 = SlotOf(card1), slot2 = SlotOf(card2);
  for (auto [card, slot] : {std::pair{&card1, slot2}, {&card2, slot1}}) {
    const Vec2 from = card->VisibleWorldPosition();
    MySeat().PutIntoSlot(*card, slot, KeepWorldTransform);
    if (draggedCard_ == card) {  // dragged again by now, so it stays under the finger
      card->SetDepth(draggedCardDepth);
      continue;
    }
    card->FlyFrom(from);
    card->ShowHighlight(IsInPendingExchange(*card));
    if (selectedCard_ == card) card->Selected();
  }
  OnChangeArrangement();
  AcceptTapsAtNewPositions(MBConstant::timeSwapCard.count());  // the player knows where the two cards go
  SoundManager::PlaySound("e_card");
}

// ---- called by the cards ------------------------------------------------------------------------
void MBArrangeCardController::SelectCard(MBCardView& card) {
  if (isDone_) return;
  MBCardView* selected = std::exchange(selectedCard_, {}).Get();
  if (selected == &card) {
    ReturnToSlot(card);
  } else if (selected) {
    SwapCard(card, *selected);
  } else {
    selectedCard_ = card;
    card.Selected();
  }
}

void MBArrangeCardController::DragCard(MBCardView& card) {
  UnSelectCard();  // also ends the drag of another finger
  draggedCard_ = card;
  // Stops the card's movement by replacing its tween. The card continues to turn over.
  StartTween(
      card.object, &card.object.position.x, [](float) {}, 0s);
  card.ShowHighlight(true);
  card.SetDepth(draggedCardDepth);
}

// The card stays where it was dropped until the server replies.
void MBArrangeCardController::DropCard(MBCardView& target) {
  const Ref<MBCardView> dragged = std::exchange(draggedCard_, {});
  if (dragged) SwapCard(target, *dragged);
}

void MBArrangeCardController::EndDragCard(MBCardView& card) {
  if (draggedCard_ != &card) return;
  draggedCard_ = {};
  card.ShowHighlight(IsInPendingExchange(card));
  card.MoveTo({}, MBConstant::timeSwapCard).With(OutQuad).Then([this, &card] {
    MySeat().PutIntoSlot(card, SlotOf(card), KeepWorldTransform);
  });
}

void MBArrangeCardController::ReturnToSlot(MBCardView& card) {
  MySeat().PutIntoSlot(card, SlotOf(card), KeepWorldTransform);
  card.UnSelected();
  card.ShowHighlight(IsInPendingExchange(card));
}

void MBArrangeCardController::UnSelectCard() {
  if (draggedCard_) draggedCard_->object.Get<MBCardSelectAble>()->CancelTouch();
  const Ref<MBCardView> card = std::exchange(selectedCard_, {});
  if (card) ReturnToSlot(*card);
}

// ---- taps and drags -----------------------------------------------------------------------------
static MBArrangeCardController& Controller() { return *MBArrangeCardController::Instance(); }
static void Log(const char* event, const MBCardView& card) { Logger::Info(event + (' ' + card.CardID)); }

void MBCardSelectAble::OnActive() {
  area = {126, 172};  // reaches to the next card
  ListenUntilInactive(began, &MBCardSelectAble::OnCardDragBegan);
  ListenUntilInactive(receivedDrop, &MBCardSelectAble::OnOtherCardDropped);
}

// Ends the pressed look, because the finger may still be on the card.
void MBCardSelectAble::OnInactive() { MainWidgetInTree(object)->looksPressedUntil = 0; }

void MBCardSelectAble::OnPress(const Finger&) {
  slotAtPress_ = object.Parent();
  MainWidgetInTree(object)->looksPressedUntil = std::numeric_limits<double>::infinity();
}

void MBCardSelectAble::OnPressEnded(const Finger& finger, bool isClick) {
  MainWidgetInTree(object)->looksPressedUntil = RealTime() + 0.1;  // so that a quick tap is visible
  // If an exchange moves the card away during the tap, the engine doesn't count the tap as a click.
  const bool hasChangedSlot = object.Parent() != slotAtPress_;
  const bool isTap = isClick || (hasChangedSlot && (finger.position - finger.start).Length() <= maxIgnoredMovement);
  if (!isTap) return;
  Logger::Info("OnPointerClick");
  Controller().SelectCard(Card());
}

float MBCardSelectAble::DistanceDraggedBy(Vec2 movement) {
  return Controller().IsDone() ? 0 : Drag::DistanceDraggedBy(movement);
}

void MBCardSelectAble::OnCardDragBegan() {
  Log("OnBeginDrag", Card());
  Controller().DragCard(Card());
}

void MBCardSelectAble::OnOtherCardDropped(Drag&) {
  Log("OnDrop", Card());
  Controller().DropCard(Card());
}

void MBCardSelectAble::OnDragFrame(const Finger& finger) {
  Log("OnDrag", Card());
  Drag::OnDragFrame(finger);
  UpdateDropTarget(Input::current->FindTopmostTouchable(finger.position, &object));
}

void MBCardSelectAble::OnDragEnded(const Finger& finger, bool isLifted) {
  Log("OnEndDrag", Card());
  UpdateDropTarget(nullptr);
  Drag::OnDragEnded(finger, isLifted);
  Controller().EndDragCard(Card());
}

void MBCardSelectAble::UpdateDropTarget(Object* touchedObject) {
  const bool isCard = touchedObject && touchedObject->Get<MBCardSelectAble>();
  MBCardView* target = isCard ? touchedObject->Get<MBCardView>() : nullptr;
  if (target_ == target) return;
  if (target_) target_->ShowDropTarget(false);
  target_ = target;
  if (target_) target_->ShowDropTarget(true);
}

}  // namespace plazio
