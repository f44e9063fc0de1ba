#include "games/maubinh/arrange_controller.h"

#include <limits>

#include "core/sound_manager.h"
#include "games/maubinh/constants.h"
#include "table/countdowns.h"
#include "toolkit/logger.h"
#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(MBArrangeCardController)
COMPONENT(MBCardSelectAble)

static constexpr Seconds answerTime = 12s;  // then the line is restored
static constexpr int heldDepth = 40;        // of a card in the finger: above all others

void MBArrangeCardController::OnActive() {
  Listen(view->doneBtn->clicked, &MBArrangeCardController::RequestSubmitCards);
}

// ---- opening and closing ------------------------------------------------------------------------
bool MBArrangeCardController::ShowPanelArrangement(int time, int totalTime) {
  if (isArrangging_ || isOpening_) {
    view->UpdateTimer(time, totalTime);
    return false;
  }
  isOpening_ = true;
  ActionQueue::AddAction(WhileAlive([this, time, totalTime](auto finished) {
    if (!std::exchange(isOpening_, false)) return finished();  // the game is over already
    isArrangging_ = true;
    view->ShowPanelArrangement(time, totalTime, finished);
  }));
  ActionQueue::AddAction(WhileAlive([this](auto finished) {
    if (isArrangging_) Begin();
    finished();
  }));
  return true;
}

void MBArrangeCardController::Begin() {
  for (auto& card : MySeat().GetCards()) card->object.Add<MBCardSelectAble>();
  OnChangeArrangement();
}

void MBArrangeCardController::OnCardSubmited() {
  isOpening_ = false;
  if (!std::exchange(isArrangging_, false)) return;
  AnswerCame();
  ShowCardReview(GetCardArranged());
}

void MBArrangeCardController::ShowCardReview(const MBCardArrangement& cards) {
  UnSelectCard();
  for (auto& card : MySeat().GetCards()) {
    if (auto* input = card->object.Get<MBCardSelectAble>()) input->Remove();
  }
  SortCards(cards);
  view->OnCardSubmited();
}

void MBArrangeCardController::SortCards(const MBCardArrangement& cards) {
  const auto views = MySeat().GetCards();
  const auto models = LayOut(cards).GetListCard();
  if (!std::ranges::is_permutation(views, models, {}, [](auto& view) { return view->Model; })) return;  // not his
  int slot = 0;
  for (const Card& model : models) {
    MBCardView& card = **std::ranges::find(views, model, [](auto& view) { return view->Model; });
    MySeat().Put(card, slot++, KeepPlace);
    card.MoveTo({}, 0.1s).With(OutQuad);
  }
}

// ---- what the cards are -------------------------------------------------------------------------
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

void MBArrangeCardController::OnChangeArrangement() {
  const CardList best = view->OnChangeArrangement(GetCardArranged());
  for (auto& card : MySeat().GetCards()) card->MarkCard(std::ranges::count(best, card->Model));
}

// ---- asking the server --------------------------------------------------------------------------
void MBArrangeCardController::Await() {
  isWaiting_ = true;
  CallLater(answerTime, &MBArrangeCardController::OnNoAnswer);
}

void MBArrangeCardController::OnNoAnswer() {
  AnswerCame();
  unanswered();
}

void MBArrangeCardController::AnswerCame(bool isExchanged) {
  if (!std::exchange(isWaiting_, false)) return;
  CancelCalls(&MBArrangeCardController::OnNoAnswer);
  const auto tapped = std::exchange(tapped_, {});
  const bool isDone = std::exchange(isDoneTapped_, false);
  for (auto& card : {card1_, card2_}) {
    if (card) Lower(*card);
  }
  for (auto& card : tapped) Lower(*card);
  if (!isExchanged || !isArrangging_ || !card1_) return;
  OnChangeArrangementSuccess();
  for (auto& card : tapped) SelectCard(*card);
  if (isDone) RequestSubmitCards();
}

void MBArrangeCardController::SwapCard(MBCardView& card1, MBCardView& card2) {
  CardList cards = GetCardArranged().GetListCard();
  std::swap(cards[SlotOf(card1)], cards[SlotOf(card2)]);
  card1_ = card1;
  card2_ = card2;
  card1.ShowChosen(true);
  Await();
  exchangeAsked(MBCardArrangement(cards));
}

void MBArrangeCardController::OnChangeArrangementSuccess() {
  const int slot1 = SlotOf(*card1_), slot2 = SlotOf(*card2_);
  for (auto [card, slot] : {std::pair{card1_, slot2}, {card2_, slot1}}) {
    const Vec2 from = card->SeenAt();
    MySeat().Put(*card, slot, KeepPlace);
    card->FlyFrom(from);
  }
  card1_ = card2_ = {};
  OnChangeArrangement();
  SoundManager::PlaySound("e_card");
}

void MBArrangeCardController::RequestSubmitCards() {
  if (!isArrangging_) return;
  if (isWaiting_) {
    isDoneTapped_ = bool(card1_);  // else his hands are being taken already
    return;
  }
  if (view->doneBtn->GetState() != PopupButton::State::Normal) return;  // no more, after an exchange
  UnSelectCard();
  card1_ = card2_ = {};
  Await();
  submitAsked(GetCardArranged());
}

// ---- from the cards -----------------------------------------------------------------------------
void MBArrangeCardController::SelectCard(MBCardView& card) {
  if (isWaiting_) {
    if (!card1_ || isDoneTapped_) return;  // his hands are being taken
    card.ShowChosen(true);
    return tapped_.push_back(card);
  }
  MBCardView* selected = std::exchange(selectedCard_, {}).Get();
  if (selected == &card) {
    card.UnSelected();
  } else if (selected) {
    KeepTaps();  // the other card is about to lie there
    SwapCard(card, *selected);
  } else {
    selectedCard_ = card;
    card.Selected();
  }
}

void MBArrangeCardController::DragCard(MBCardView& card) {
  if (draggedCard_) draggedCard_->object.Get<MBCardSelectAble>()->LetGo();  // by another finger
  UnSelectCard();
  draggedCard_ = card;
  card.MoveTo({}, 1s).Stop();  // wherever it was going; a turn goes on
  card.ShowChosen(true);
  card.SetDepth(heldDepth);
}

void MBArrangeCardController::DropCard(MBCardView& target) {  // the dropped card waits there for the answer
  if (MBCardView* dragged = std::exchange(draggedCard_, {}).Get()) SwapCard(target, *dragged);
}

void MBArrangeCardController::EndDragCard(MBCardView& card) {
  if (draggedCard_ != &card) return;
  draggedCard_ = {};
  card.ShowChosen(false);
  card.MoveTo({}, MBConstant::timeSwapCard).With(OutQuad).Then([this, &card] {
    MySeat().Put(card, SlotOf(card), KeepPlace);
  });
}

void MBArrangeCardController::Lower(MBCardView& card) {  // back into its slot
  MySeat().Put(card, SlotOf(card), KeepPlace);
  card.UnSelected();
}

void MBArrangeCardController::UnSelectCard() {
  for (auto* card : {&selectedCard_, &draggedCard_}) {
    if (*card) Lower(**card);
    *card = {};
  }
}

// ---- the finger ---------------------------------------------------------------------------------
static MBArrangeCardController& Controller() { return *MBArrangeCardController::Instance(); }
static void Log(const char* event, const MBCardView& card) { Logger::Info(event + (' ' + card.CardID)); }

void MBCardSelectAble::OnActive() {
  area = {126, 172};  // up to the next card
  Listen(began, &MBCardSelectAble::Begin);
  Listen(dropped, &MBCardSelectAble::Drop);
}

void MBCardSelectAble::OnInactive() { FaceOf(object)->pressedUntil = 0; }  // the finger may still be there

void MBCardSelectAble::OnPress(const Finger&) {
  pressedIn_ = object.Parent();
  FaceOf(object)->pressedUntil = std::numeric_limits<double>::infinity();
}

void MBCardSelectAble::OnRelease(const Finger& finger, bool click) {
  FaceOf(object)->pressedUntil = RealTime() + 0.1;     // a quick tap is seen, too
  const bool hasLeft = object.Parent() != pressedIn_;  // with an exchange, from under a finger that has tapped it
  if (!click && !(hasLeft && (finger.place - finger.start).Length() <= tremble)) return;
  Logger::Info("OnPointerClick");
  Controller().SelectCard(Card());
}

float MBCardSelectAble::Pull(Vec2 way) { return Controller().IsWaiting() ? 0 : Drag::Pull(way); }

void MBCardSelectAble::Begin() {
  Log("OnBeginDrag", Card());
  Controller().DragCard(Card());
}

void MBCardSelectAble::Drop(Drag&) {
  Log("OnDrop", Card());
  Controller().DropCard(Card());
}

void MBCardSelectAble::OnDrag(const Finger& finger) {
  Log("OnDrag", Card());
  Drag::OnDrag(finger);
  ShowTarget(Input::current->Find(finger.place, &object));
}

void MBCardSelectAble::OnDragEnded(const Finger& finger, bool lifted) {
  Log("OnEndDrag", Card());
  ShowTarget(nullptr);
  Drag::OnDragEnded(finger, lifted);
  Controller().EndDragCard(Card());
}

void MBCardSelectAble::ShowTarget(Object* below) {
  MBCardView* target = below && below->Get<MBCardSelectAble>() ? below->Get<MBCardView>() : nullptr;
  if (target_ == target) return;
  if (target_) target_->ShowTarget(false);
  target_ = target;
  if (target_) target_->ShowTarget(true);
}

}  // namespace plazio
