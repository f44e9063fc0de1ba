#include "games/maubinh/arrange_controller.h"

#include <limits>

#include "core/sound_manager.h"
#include "games/maubinh/constants.h"
#include "table/action_queue.h"
#include "toolkit/logger.h"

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
  ActionQueue::AddAction(WhileAlive([this, time, totalTime, told = Now()](auto finished) {
    if (!std::exchange(isOpening_, false)) return finished();  // the game is over already
    isArrangging_ = true;
    const int waited = static_cast<int>((Now() - told) * 1000);  // for the end of the last hand
    view->ShowPanelArrangement(time - waited, totalTime, finished);
  }));
  ActionQueue::AddAction(WhileAlive([this](auto finished) {
    if (isArrangging_) Begin();
    finished();
  }));
  return true;
}

void MBArrangeCardController::Begin() {
  const auto chosen = std::exchange(*kept_, {});
  for (auto& card : MySeat().GetCards()) {
    card->object.Add<MBCardSelectAble>();
    if (chosen && card->Model == *chosen) SelectCard(*card);  // else his next tap would choose, not exchange
  }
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

bool MBArrangeCardController::IsWished(const MBCardView& card) const {
  return std::ranges::any_of(wished_, [&](auto& cards) { return cards[0] == &card || cards[1] == &card; });
}

void MBArrangeCardController::OnChangeArrangement() {
  const CardList best = view->OnChangeArrangement(GetCardArranged());
  for (auto& card : MySeat().GetCards()) card->MarkCard(std::ranges::count(best, card->Model));
}

// ---- asking the server --------------------------------------------------------------------------
void MBArrangeCardController::SwapCard(MBCardView& card1, MBCardView& card2) {
  card1.ShowChosen(true);
  wished_.push_back({card1, card2});
  if (wished_.size() == 1) AskNext();
}

void MBArrangeCardController::RequestSubmitCards() {
  if (!isArrangging_ || isDone_) return;
  UnSelectCard();
  isDone_ = true;
  if (wished_.empty()) AskNext();
}

void MBArrangeCardController::AskNext() {
  const bool isFoul = view->doneBtn->GetState() != PopupButton::State::Normal;  // maybe by the last exchange
  if (wished_.empty() && isFoul) isDone_ = false;
  if (!IsWaiting()) return;
  CallLater(answerTime, &MBArrangeCardController::OnNoAnswer);
  if (wished_.empty()) return submitAsked(GetCardArranged());
  CardList cards = GetCardArranged().GetListCard();
  std::swap(cards[SlotOf(*wished_[0][0])], cards[SlotOf(*wished_[0][1])]);
  exchangeAsked(MBCardArrangement(cards));
}

void MBArrangeCardController::OnNoAnswer() {
  AnswerCame();
  unanswered();
}

void MBArrangeCardController::AnswerCame(bool isExchanged) {
  if (!IsWaiting()) return;
  CancelCalls(&MBArrangeCardController::OnNoAnswer);
  const auto [card1, card2] = wished_.empty() ? Exchange() : wished_.front();
  if (isExchanged && isArrangging_ && card1 && card2) {
    wished_.pop_front();
    Answered();
    OnChangeArrangementSuccess(*card1, *card2);
    return AskNext();
  }
  isDone_ = false;
  for (auto& cards : std::exchange(wished_, {})) {
    for (auto& card : cards) {
      if (card) Lower(*card);
    }
  }
  UnSelectCard();
}

void MBArrangeCardController::OnChangeArrangementSuccess(MBCardView& card1, MBCardView& card2) {
  const int slot1 = SlotOf(card1), slot2 = SlotOf(card2);
  for (auto [card, slot] : {std::pair{&card1, slot2}, {&card2, slot1}}) {
    const Vec2 from = card->SeenAt();
    MySeat().Put(*card, slot, KeepPlace);
    if (draggedCard_ == card) {  // again: it stays in his finger
      card->SetDepth(heldDepth);
      continue;
    }
    card->FlyFrom(from);
    card->ShowChosen(IsWished(*card));
    if (selectedCard_ == card) card->Selected();
  }
  OnChangeArrangement();
  FollowTaps(0.3);  // he knows what lies where now
  SoundManager::PlaySound("e_card");
}

// ---- from the cards -----------------------------------------------------------------------------
void MBArrangeCardController::SelectCard(MBCardView& card) {
  if (isDone_) return;
  MBCardView* selected = std::exchange(selectedCard_, {}).Get();
  if (selected == &card) {
    Lower(card);
  } else if (selected) {
    SwapCard(card, *selected);
  } else {
    selectedCard_ = card;
    card.Selected();
  }
}

void MBArrangeCardController::DragCard(MBCardView& card) {
  UnSelectCard();  // also one in another finger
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
  card.ShowChosen(IsWished(card));
  card.MoveTo({}, MBConstant::timeSwapCard).With(OutQuad).Then([this, &card] {
    MySeat().Put(card, SlotOf(card), KeepPlace);
  });
}

void MBArrangeCardController::Lower(MBCardView& card) {  // back into its slot
  MySeat().Put(card, SlotOf(card), KeepPlace);
  card.UnSelected();
  card.ShowChosen(IsWished(card));
}

void MBArrangeCardController::UnSelectCard() {
  if (draggedCard_) draggedCard_->object.Get<MBCardSelectAble>()->LetGo();
  if (MBCardView* card = std::exchange(selectedCard_, {}).Get()) Lower(*card);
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
  if (!click && !(hasLeft && (finger.place - finger.start).Length() <= slip)) return;
  Logger::Info("OnPointerClick");
  Controller().SelectCard(Card());
}

float MBCardSelectAble::Pull(Vec2 way) { return Controller().IsDone() ? 0 : Drag::Pull(way); }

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
