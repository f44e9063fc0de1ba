#include "games/rummy/action_buttons.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/here.h"
#include "games/rummy/table.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummyActionButtonsController)
COMPONENT(RummyUserInteractManager)

void RummyActionButtonsController::SetSeatController(RummySeatController& seat) { seatController_ = seat; }
RummySeatCardsUI& RummyActionButtonsController::Hand() const { return seatController_->Hand(); }

void RummyActionButtonsController::OnActive() {
  Listen(createRummyButton_->clicked, &RummyActionButtonsController::RequestStealCard);
  Listen(drawCardButton_->clicked, &RummyActionButtonsController::RequestDrawCard);
  Listen(discardButton_->clicked, &RummyActionButtonsController::RequestDiscardCard);
  Listen(laydownButton_->clicked, &RummyActionButtonsController::RequestLaydownCards);
  Listen(rummyButton_->clicked, &RummyActionButtonsController::RequestRummy);
  Listen(startButton_->clicked, &RummyActionButtonsController::RequestStartGame);
  Listen(editMeldButton_->clicked, &RummyActionButtonsController::RequestEditMeld);
}

// ---- what he may do -----------------------------------------------------------------------------
void RummyActionButtonsController::DisableAllButtons() {
  for (auto& button : {createRummyButton_, drawCardButton_, discardButton_, laydownButton_}) button->Enable(false);
  for (auto& button : {rummyButton_, startButton_, editMeldButton_}) button->object.SetActive(false);
  laydownButton_->ChangeButtonText(Translate("@Ui_RummyLayDown"));
}

void RummyActionButtonsController::ShowRummy() {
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
    case Kimbo::DRAW_CARD: return CheckDraw();
    case Kimbo::DISCARD: return CheckDiscard();
    default: IsCanEditMeld();  // only to show it
  }
}

// Gold is for what he most likely wants.
static void Offer(PopupButton& button, bool isBest) {
  button.SetState(isBest ? PopupButton::State::Normal : PopupButton::State::Select);
}

void RummyActionButtonsController::CheckDraw() {
  if (IsCanRummy()) return ShowRummy();
  const bool isCanSteal = IsCanSteal();
  createRummyButton_->Enable(isCanSteal);
  Offer(*drawCardButton_, !isCanSteal);
  editMeldButton_->object.SetActive(IsCanEditMeld());
}

void RummyActionButtonsController::CheckDiscard() {  // whoever can lay down does that first
  const bool isCanLayDown = IsCanLayDown(), isCanRummy = IsCanRummy(), isCanEdit = IsCanEditMeld();
  if (isCanRummy) ShowRummy();
  editMeldButton_->object.SetActive(isCanEdit);
  if (melds_.empty() && !layoffCards_.empty()) laydownButton_->ChangeButtonText(Translate("@Rummy_RoomType_Chain"));
  laydownButton_->Enable(isCanLayDown && !isCanRummy);  // laid down, a rummy would count as a plain first place
  discardButton_->Enable(!isCanLayDown && !isCanRummy);
}

void RummyActionButtonsController::Mark(RummyCardRummyMark mark) {
  for (auto& card : cachedCardUIs_) card->SetRummyMark(mark);
}

static bool IsThreeWith(const RummyCard& card, const RummyCards& picked) {
  return picked.size() == 2 && IsCanMakeRummyWith(card, picked);
}

bool RummyActionButtonsController::IsCanSteal() {
  if (!Game().IsAbleToRummy() || !IsThreeWith(Game().CurrentDiscardCard()->info, cachedCards_)) return false;
  SoundManager::PlaySound("1004");
  Mark(RummyCardRummyMark::IS_IN_RUMMY);
  return true;
}

bool RummyActionButtonsController::IsCanEditMeld() {
  for (const RummyCard& stolen : Game().StolenCards()) {
    if (!IsThreeWith(stolen, cachedCards_)) continue;
    if (!Hand().HightEditAbleMeld(stolen.GetCardId())) continue;  // it is laid down
    Mark(RummyCardRummyMark::IS_IN_RUMMY);
    return true;
  }
  return false;
}

bool RummyActionButtonsController::IsCanRummy() {  // with all that he holds, whatever he has picked
  std::vector<RummyMeld> taken = Hand().GetStolenMelds();
  rummy_ = FindRummy(AllCards(), taken, Game().IsChainable());
  const RummyCardUI* last = Game().UserState() == Kimbo::DRAW_CARD ? Game().CurrentDiscardCard() : nullptr;
  isRummyBySteal_ = !rummy_ && last && IsThreeWith(last->info, cachedCards_);
  if (isRummyBySteal_) {
    RummyCards cards = cachedCards_;
    cards.push_back(last->info);
    taken.emplace_back(GetRummyType(cards), cards);
    rummy_ = FindRummy(AllCards(), taken, Game().IsChainable());
  }
  return rummy_.has_value();
}

bool RummyActionButtonsController::IsCanLayDown() {
  melds_.clear();
  layoffCards_.clear();
  rivals_.reset();
  if (!Game().IsAbleToLaydown()) return false;
  const bool mayLayOff = Game().IsChainable() && AllCards().size() <= mostToLayOff;
  std::vector<RummyMeld> given = Hand().GetStolenMelds();
  if (given.empty()) given = FindBestWay(cachedCards_, {}, nullptr).melds;
  melds_ = MeldsWith(given);
  if (given.empty()) {  // what he has picked may be the card that he wants to discard
    rivals_ = FindRivals(AllCards(), Table());
    RummyCards picked = cachedCards_;
    if (mayLayOff) layoffCards_ = GetLayoffableCards(picked, Game().LaydownedMelds());
    if (mayLayOff && layoffCards_.empty()) layoffCards_ = Hand().HightLightAllLayoffCards(Game().LaydownedMelds());
  }
  Hand().HightLightAllMelds(melds_);
  if (rivals_) Hand().HightLightAllMelds({rivals_->first, rivals_->second});
  return !melds_.empty() || !layoffCards_.empty();
}

RummyCards RummyActionButtonsController::AllCards() const { return Hand().GetListCardFromIDs(Hand().Order()); }

const std::vector<RummyMeld>* RummyActionButtonsController::Table() const {
  return Game().IsChainable() ? &Game().LaydownedMelds() : nullptr;
}

std::vector<RummyMeld> RummyActionButtonsController::MeldsWith(const std::vector<RummyMeld>& given) const {
  std::vector<RummyMeld> melds = FindBestWay(AllCards(), given, Table()).melds;
  if (!given.empty()) melds.resize(given.size());
  return melds;
}

// ---- what he does -------------------------------------------------------------------------------
void RummyActionButtonsController::RequestStealCard() {
  if (!cachedCards_.empty()) Game().RequestStealCard(cachedCards_);
}
void RummyActionButtonsController::RequestDrawCard() {
  Hand().UnTouchPartners();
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
    if (const auto highest = Hand().GetHighestCardRankInfo()) Game().RequestDiscardCard(*highest);
  } else {
    Game().RequestDiscardCard(*std::ranges::max_element(cachedCards_, RummyCardComparer));
  }
}

void RummyActionButtonsController::RequestRummy() {
  if (isRummyBySteal_) Game().RequestStealCard(cachedCards_);
  if (rummy_) Game().RequestRummy(*rummy_);
}

void RummyActionButtonsController::RequestLaydownCards() {
  if (!seatController_) return;
  if (!melds_.empty()) {
    layDown_.Stop();  // pressed again: he is asked again
    layDown_ = Start(LayDownChosen());
  } else if (!layoffCards_.empty()) {
    Game().RequestLayOff(layoffCards_);
  }
}

Routine RummyActionButtonsController::LayDownChosen() {
  std::vector<RummyMeld> chosen;
  for (auto rivals = rivals_; rivals; rivals = FindRivals(CardsOutside(chosen, AllCards()), Table())) {
    const Seconds time(Game().GetCurrentRemainTurnTime());
    const auto answer = co_await RummyPickerController::Share()->Ask(rivals->first, rivals->second, time);
    if (!answer) co_return;
    chosen.push_back(*answer);
  }
  Game().RequestLayDown(chosen.empty() ? melds_ : MeldsWith(chosen));
}

// ---- gestures -----------------------------------------------------------------------------------
void RummyUserInteractManager::OnFrame() {
  const auto fingers = Fingers();
  const bool isRight = std::ranges::any_of(
      fingers, [](const Finger& finger) { return finger.number == Input::rightButton && finger.began; });
  if (isRight) OnRightClick();
  if (fingers.empty() || Now() < nextAt_) {
    isStartPosSetted_ = false;
    return;
  }
  const Finger& first = fingers[0];
  if (first.began) firstAt_ = Now();
  if (fingers.size() > 1 && fingers[1].began && Now() - firstAt_ <= TOGETHER) {
    isStartPosSetted_ = true;
  } else if (isStartPosSetted_ && (first.place - first.start).Length() >= DRAG_DISTANCE) {
    isStartPosSetted_ = false;
    nextAt_ = Now() + DELAY_DURATION;
    Logger::Info("OnDrag");
    OnTwoTouchDrag();
  }
}

}  // namespace plazio
