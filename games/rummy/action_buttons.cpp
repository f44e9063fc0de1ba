#include "games/rummy/action_buttons.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"
#include "games/rummy/table.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummyActionButtonsController)
COMPONENT(RummyUserInteractManager)

void RummyActionButtonsController::SetSeatController(RummySeatController& seat) { seatController_ = seat; }
RummySeatCardsUI& RummyActionButtonsController::Hand() const { return seatController_->Hand(); }

void RummyActionButtonsController::OnActive() {
  ListenUntilInactive(createRummyButton_->clicked, &RummyActionButtonsController::RequestStealCard);
  ListenUntilInactive(drawCardButton_->clicked, &RummyActionButtonsController::RequestDrawCard);
  ListenUntilInactive(discardButton_->clicked, &RummyActionButtonsController::RequestDiscardCard);
  ListenUntilInactive(laydownButton_->clicked, &RummyActionButtonsController::RequestLaydownCards);
  ListenUntilInactive(rummyButton_->clicked, &RummyActionButtonsController::RequestRummy);
  ListenUntilInactive(startButton_->clicked, &RummyActionButtonsController::RequestStartGame);
  ListenUntilInactive(editMeldButton_->clicked, &RummyActionButtonsController::RequestEditMeld);
}

// ---- what the local player can do now -----------------------------------------------------------
void RummyActionButtonsController::DisableAllButtons() {
  for (auto& button : {createRummyButton_, drawCardButton_, discardButton_, laydownButton_}) button->Enable(false);
  for (auto& button : {rummyButton_, startButton_, editMeldButton_}) button->object.SetActive(false);
  laydownButton_->ChangeButtonText(Translate("@Ui_RummyLayDown"));
}

void RummyActionButtonsController::EnableOnlyRummyButton() {
  DisableAllButtons();
  rummyButton_->object.SetActive(true);
}

void RummyActionButtonsController::OnChangePickedCardList(RummyCardUIs cardUIList) {
  if (!seatController_) return;
  Logger::Info(object.name + "<color=blue> On Update action buttons</color>");
  cachedCardUIs_ = std::move(cardUIList);
  std::erase_if(cachedCardUIs_, [](auto& card) { return !card; });
  cachedCards_.clear();
  for (auto& card : cachedCardUIs_) cachedCards_.push_back(card->info);
  DisableAllButtons();
  Hand().UnHightLightAllCards();
  if (Game().UserState() != Kimbo::DISCARD) RummyPickerController::Share()->Dismiss();
  switch (Game().UserState()) {
    case Kimbo::WAIT: return startButton_->object.SetActive(Game().IsAbleToStartGame());
    case Kimbo::DRAW_CARD: return UpdateButtonsBeforeDraw();
    case Kimbo::DISCARD: return UpdateButtonsBeforeDiscard();
    default: MarkSwapWithPickedCards();  // marks the cards, but shows no button
  }
}

// Enables the button, and shows the most likely choice in gold. State::Select is the look of a secondary button, and
// does not disable it.
static void EnableButton(PopupButton& button, bool isBest) {
  button.SetState(isBest ? PopupButton::State::Normal : PopupButton::State::Select);
}

void RummyActionButtonsController::UpdateButtonsBeforeDraw() {
  if (FindPossibleRummy()) return EnableOnlyRummyButton();
  const bool canSteal = CanStealWithPickedCards();
  if (canSteal) {
    SoundManager::PlaySound("1004");  // these cards form a meld
    MarkPickedCards(RummyCardRummyMark::IS_IN_RUMMY);
  }
  createRummyButton_->Enable(canSteal);
  EnableButton(*drawCardButton_, !canSteal);
  editMeldButton_->object.SetActive(MarkSwapWithPickedCards());
}

// Discarding is disabled while the player can lay down cards.
void RummyActionButtonsController::UpdateButtonsBeforeDiscard() {
  const bool canLayDown = FindAndMarkMeldsAndLayoffs();
  const bool canDeclareRummy = FindPossibleRummy();
  const bool canEditMeld = MarkSwapWithPickedCards();
  rummyButton_->object.SetActive(canDeclareRummy);
  editMeldButton_->object.SetActive(canEditMeld);
  // The text means "lay off". Its key also names a kind of room.
  if (melds_.empty() && !layoffCards_.empty()) laydownButton_->ChangeButtonText(Translate("@Rummy_RoomType_Chain"));
  // A rummy wins more gold than laying down the same melds.
  laydownButton_->Enable(canLayDown && !canDeclareRummy);
  discardButton_->Enable(!canLayDown && !canDeclareRummy);
}

void RummyActionButtonsController::MarkPickedCards(RummyCardRummyMark mark) {
  for (auto& card : cachedCardUIs_) card->SetRummyMark(mark);
}

static bool CompletesMeldOfThree(const RummyCard& card, const RummyCards& picked) {
  return picked.size() == 2 && IsCanMakeRummyWith(card, picked);
}

bool RummyActionButtonsController::CanStealWithPickedCards() const {
  // IsAbleToRummy means that there is a discard to steal.
  return Game().IsAbleToRummy() && CompletesMeldOfThree(Game().StealableDiscard()->info, cachedCards_);
}

bool RummyActionButtonsController::MarkSwapWithPickedCards() {
  for (const RummyCard& stolen : Game().StolenCards()) {
    if (!CompletesMeldOfThree(stolen, cachedCards_)) continue;
    if (!Hand().HightEditAbleMeld(stolen.GetCardId())) continue;  // the meld is already on the table
    MarkPickedCards(RummyCardRummyMark::IS_IN_RUMMY);
    return true;
  }
  return false;
}

bool RummyActionButtonsController::FindPossibleRummy() {
  std::vector<RummyMeld> stolenMelds = Hand().GetStolenMelds();
  possibleRummy_ = FindRummy(HandCards(), stolenMelds, Game().IsChainable());
  const RummyCardUI* discard = Game().UserState() == Kimbo::DRAW_CARD ? Game().StealableDiscard() : nullptr;
  isRummyBySteal_ = false;
  if (!possibleRummy_ && discard && CompletesMeldOfThree(discard->info, cachedCards_)) {
    RummyCards cards = cachedCards_;
    cards.push_back(discard->info);
    stolenMelds.emplace_back(GetRummyType(cards), cards);
    possibleRummy_ = FindRummy(HandCards(), stolenMelds, Game().IsChainable());
    isRummyBySteal_ = possibleRummy_.has_value();
  }
  return possibleRummy_.has_value();
}

bool RummyActionButtonsController::FindAndMarkMeldsAndLayoffs() {
  melds_.clear();
  layoffCards_.clear();
  conflictingMelds_.reset();
  if (!Game().IsAbleToLaydown()) return false;
  const bool hasLaidDownMeld = HandCards().size() <= maxHandSizeForLayOff;
  const bool canLayOff = Game().IsChainable() && hasLaidDownMeld;
  std::vector<RummyMeld> requiredMelds = Hand().GetStolenMelds();
  if (requiredMelds.empty()) {
    requiredMelds = FindBestMelds(cachedCards_, /*requiredMelds=*/{}, /*tableMelds=*/nullptr).melds;
  }
  // Without a stolen or picked meld, this searches all cards, because the local player may have picked a card just to
  // discard it later.
  melds_ = MeldsToLayDown(requiredMelds);
  if (requiredMelds.empty()) {
    conflictingMelds_ = FindOpenMeldChoice(HandCards(), TableMeldsIfLayoffsAllowed());
    RummyCards picked = cachedCards_;  // a copy, because GetLayoffableCards removes cards from it
    if (canLayOff) layoffCards_ = GetLayoffableCards(picked, Game().LaydownedMelds());
    if (canLayOff && layoffCards_.empty()) layoffCards_ = Hand().HightLightAllLayoffCards(Game().LaydownedMelds());
  }
  Hand().HightLightAllMelds(melds_);
  if (conflictingMelds_) Hand().HightLightAllMelds({conflictingMelds_->first, conflictingMelds_->second});
  return !melds_.empty() || !layoffCards_.empty();
}

RummyCards RummyActionButtonsController::HandCards() const { return Hand().GetListCardFromIDs(Hand().Order()); }

const std::vector<RummyMeld>* RummyActionButtonsController::TableMeldsIfLayoffsAllowed() const {
  return Game().IsChainable() ? &Game().LaydownedMelds() : nullptr;
}

std::vector<RummyMeld> RummyActionButtonsController::MeldsToLayDown(const std::vector<RummyMeld>& limitTo) const {
  std::vector<RummyMeld> melds = FindBestMelds(HandCards(), limitTo, TableMeldsIfLayoffsAllowed()).melds;
  if (!limitTo.empty()) melds.resize(limitTo.size());  // the melds in `limitTo` come first
  return melds;
}

// ---- button actions -----------------------------------------------------------------------------
void RummyActionButtonsController::RequestStealCard() {
  if (!cachedCards_.empty()) Game().RequestStealCard(cachedCards_);
}
void RummyActionButtonsController::RequestDrawCard() {
  Hand().UnpickIfSeveral();
  Game().RequestDrawCard();
}
void RummyActionButtonsController::RequestEditMeld() { Game().RequestEditRummy(cachedCards_); }

void RummyActionButtonsController::RequestStartGame() {
  startButton_->object.SetActive(false);
  Game().RequestStartGame();
}

void RummyActionButtonsController::RequestDiscardCard() {
  if (!seatController_) return;
  if (cachedCards_.empty()) {
    if (const auto bestDiscard = Hand().GetHighestCardRankInfo()) Game().RequestDiscardCard(*bestDiscard);
  } else {
    Game().RequestDiscardCard(*std::ranges::max_element(cachedCards_, RummyCardComparer));
  }
}

void RummyActionButtonsController::RequestRummy() {
  if (isRummyBySteal_) Game().RequestStealCard(cachedCards_);
  if (possibleRummy_) Game().RequestRummy(*possibleRummy_);
}

void RummyActionButtonsController::RequestLaydownCards() {
  if (!seatController_) return;
  if (!melds_.empty()) {
    layDownRoutine_.Stop();  // a second tap on the button asks again
    layDownRoutine_ = Start(LayDownMelds());
  } else if (!layoffCards_.empty()) {
    Game().RequestLayOff(layoffCards_);
  }
}

Routine RummyActionButtonsController::LayDownMelds() {
  std::vector<RummyMeld> chosen;
  std::optional<std::pair<RummyMeld, RummyMeld>> conflict = conflictingMelds_;
  while (conflict) {
    const Seconds time(Game().GetCurrentRemainTurnTime());
    const auto answer = co_await RummyPickerController::Share()->AskPlayer(conflict->first, conflict->second, time);
    if (!answer) co_return;
    chosen.push_back(*answer);
    conflict = FindOpenMeldChoice(CardsOutside(chosen, HandCards()), TableMeldsIfLayoffsAllowed());
  }
  Game().RequestLayDown(chosen.empty() ? melds_ : MeldsToLayDown(chosen));
}

// ---- gestures -----------------------------------------------------------------------------------
void RummyUserInteractManager::OnFrame() {
  const auto fingers = FingersThisFrame();
  const bool isRightClick = std::ranges::any_of(
      fingers, [](const Finger& finger) { return finger.number == Input::rightButton && finger.began; });
  if (isRightClick) OnRightClick();
  if (fingers.empty() || GameTime() < nextGestureAt_) {
    isStartPosSetted_ = false;
    return;
  }
  const Finger& first = fingers[0];
  if (first.began) firstFingerDownAt_ = GameTime();
  if (fingers.size() > 1 && fingers[1].began && GameTime() - firstFingerDownAt_ <= maxTwoFingerGapSeconds) {
    isStartPosSetted_ = true;
  } else if (isStartPosSetted_ && (first.position - first.start).Length() >= minSortGestureDistance) {
    isStartPosSetted_ = false;
    nextGestureAt_ = GameTime() + DELAY_DURATION;
    Logger::Info("OnDrag");
    OnTwoTouchDrag();
  }
}

}  // namespace plazio
