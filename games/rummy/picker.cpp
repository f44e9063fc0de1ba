// Asks the local player whether to lay down a set or a run that need the same card.
#include "games/rummy/action_buttons.h"
#include "protocol/message.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummyPickerController)

void RummyPickerController::OnActive() {
  ListenUntilInactive(setButton_->clicked, &RummyPickerController::OnTouchSetRummy);
  ListenUntilInactive(runButton_->clicked, &RummyPickerController::OnTouchRunRummy);
  panel_->SetActive(false);
}

// Replaces the cards in the row and marks the card that the other meld also needs.
static void ShowMeld(RummySeatCardsUI& row, const RummyMeld& meld) {
  row.Reset();
  for (const RummyCard& info : meld.rummyCards) {
    RummyCardUI& card = CreateFromTemplate<RummyCardUI>(row.object);
    card.SetInfo(info);
    card.FaceUp(/*isImmediately=*/true);
    if (info.GetCardId() == meld.conflictId) card.SetRummyMark(RummyCardRummyMark::IS_CONFLICT);
    row.AddCardToLast(card, /*isHaveAnimate=*/false);
  }
  row.Rearrange();
}

RummyPickerController::Choice RummyPickerController::AskPlayer(const RummyMeld& setMeld, const RummyMeld& runMeld,
                                                               Seconds time) {
  setMeld_ = setMeld;
  runMeld_ = runMeld;
  isQuestionOpen_ = true;
  questionEndsAt_ = GameTime() + time.count();
  panel_->SetActive(true);
  if (setMeld == runMeld) {
    Logger::Info("[RummyCardPicker]: ERROR both meld can not be equaled to eachother");
    Dismiss();
  } else {
    ShowMeld(*setRummyGroup_, setMeld);
    ShowMeld(*runRummyGroup_, runMeld);
  }
  Choice choice;
  choice.picker = *this;
  return choice;
}

void RummyPickerController::CloseWithAnswer(std::optional<RummyMeld> chosen) {
  const bool wasOpen = std::exchange(isQuestionOpen_, false);
  if (!wasOpen) return;
  chosen_ = std::move(chosen);
  if (chosen_) Logger::Info("[RummyPicker] On pick : " + PascalCaseEnumName(chosen_->type));
  panel_->SetActive(false);
}

void RummyPickerController::OnFrame() {
  if (!isQuestionOpen_) return;
  // The turn notice would be visible behind the question, which has its own timer.
  turnPlate_->Hide(/*isAnimation=*/false);
  const int remainingSeconds = static_cast<int>(questionEndsAt_ - GameTime());
  remainTimeText_->text = std::to_string(std::max(remainingSeconds, 0));
  if (GameTime() >= questionEndsAt_) Dismiss();
}

}  // namespace plazio
