#include "games/rummy/seat.h"

#include "core/localizing.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/client_utils.h"
#include "games/rummy/constants.h"
#include "games/rummy/game_manager.h"
#include "toolkit/logger.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(RummyPlayerUI)
COMPONENT(RummySeatController)

// ---- player info --------------------------------------------------------------------------------
void RummyPlayerUI::UpdateByInfo(const Kimbo::RummyPlayerInfo& info) {
  const bool isWaiting = info.playerstate() == Kimbo::WAIT;
  SitDown({.seatIndex = info.seatposition(),
           .userId = info.userid(),
           .plazioId = info.playerid(),
           .nickname = info.nickname(),
           .photoPath = info.avatarurl(),
           .level = info.level(),
           .state = isWaiting ? PlayerState::WAITER : PlayerState::PLAYER,
           .gameMoney = info.money(),
           .sex = info.sex(),
           .vipType = info.vip_type(),
           .isExitReserve = info.isenableseatout(),
           .isDisconnect = info.isdisconnect(),
           .isMobile = info.devicetype() == Common::DeviceInfo::DEVICE_TYPE_MOBILE,
           .handCards = {}},
          RummyGameManager::Instance()->IsHandOrResultShown());
  using enum RummyPlayerHandCardState;
  SetHandcardState(info.laiddownmeld().empty() ? NONE : LAYDOWNED);
}

void RummyPlayerUI::SetHandcardState(RummyPlayerHandCardState state) {
  Show(burned_, state == RummyPlayerHandCardState::BURNED);
  Show(laidDown_, state == RummyPlayerHandCardState::LAYDOWNED);
}

void RummyPlayerUI::SetStarter(bool isStarter) {
  const bool isNewStarter = isStarter && bossMark_ && !bossMark_->object.IsActiveSelf();
  SetPlayerIsBoss(isStarter);
  if (!isNewStarter) return;
  const Vec3 size = bossMark_->object.scale;
  bossMark_->object.scale.x = 0.01f;
  bossMark_->ScaleTo(size, 0.5s);
}

void RummyPlayerUI::SetGameMoney(int64_t money) {
  PlayerCanvasUI::SetGameMoney(money);
  gold_->text = MakeStringMoneyRangeK(money);
}

void RummyPlayerUI::Reset() {
  PlayerCanvasUI::Reset();
  SetHandcardState(RummyPlayerHandCardState::NONE);
}

// ---- the seat -----------------------------------------------------------------------------------
void RummySeatController::OnActive() {
  if (!IsUser()) return;
  ListenUntilInactive(cardSeatUI_->OnChangePickedCardsEvent.Add([buttons = actionButtons_](const RummyCardUIs& picked) {
    if (buttons) buttons->OnChangePickedCardList(picked);
  }));
}

void RummySeatController::OnFirstFrame() {
  if (!IsUser()) return;
  actionButtons_->SetSeatController(*this);
  if (auto gestures = RummyUserInteractManager::Instance()) {
    ListenUntilInactive(gestures->OnTwoTouchDrag, &RummySeatController::ResortTheHandCards);
    ListenUntilInactive(gestures->OnRightClick, &RummySeatController::ResortTheHandCards);
  }
}

void RummySeatController::UpdateSeatByPlayerInfo(const Kimbo::RummyPlayerInfo* info) {
  if (info) {
    playerUI_->UpdateByInfo(*info);
  } else {
    playerUI_->Reset();
  }
  discardZoneUI_->Reset();
  discardZoneUI_->object.SetActive(info || IsUser());  // hidden at free seats
  if (!IsUser()) cardSeatUI_->Reset();
  if (!info) return;
  if (!IsUser()) SetNonPlayerCardSeatUI(*info);
  for (const RummyCard discarded : info->discardedcards()) {
    RummyCardUI& card = CreateFromTemplate<RummyCardUI>(object);
    card.SetInfo(discarded);
    discardZoneUI_->AddCard(card, /*isHaveAnimate=*/false);
  }
}

// From another player's hand, the server sends only the stolen cards. Each forms a meld with two hidden cards.
void RummySeatController::SetNonPlayerCardSeatUI(const Kimbo::RummyPlayerInfo& info) {
  constexpr int numberCardsPerRummy = 3;
  constexpr int deckSize = 52;
  RummyCards cards;
  std::vector<RummyMeld> melds;
  for (const RummyCard stolen : info.stolencards()) {
    RummyMeld& meld = melds.emplace_back();
    while (std::ssize(meld.rummyCards) < numberCardsPerRummy - 1) meld.rummyCards.push_back(RummyCard::Hidden());
    meld.rummyCards.emplace_back(stolen.card, /*isStolenCard=*/true);
    cards.insert(cards.end(), meld.rummyCards.begin(), meld.rummyCards.end());
  }
  while (std::ssize(cards) < std::min(info.handcardcount(), deckSize)) cards.push_back(RummyCard::Hidden());
  SetCards(cards, melds);
}

void RummySeatController::CreateCards(const RummyCards& cards) {
  const bool areAllFaceUp = !cards.empty() && std::ranges::none_of(cards, &RummyCard::IsEmpty);
  if (!IsUser()) {
    if (areAllFaceUp) {  // wider spacing, so that each card can be recognised
      cardSeatUI_->SetScaleAndSpacing(0.36f, 44);
    } else {
      cardSeatUI_->SetScaleAndSpacing(0.34f, 24);
    }
  }
  for (const RummyCard& info : cards) {
    RummyCardUI& card = CreateFromTemplate<RummyCardUI>(cardSeatUI_->object);
    card.SetInfo(info);
    if (info.card.isFaceDown) {
      card.FaceDown(/*isImmediately=*/true);
    } else {
      card.FaceUp(/*isImmediately=*/true);
    }
    cardSeatUI_->AddCard(card);
  }
}

void RummySeatController::SetCards(const RummyCards& cards, const std::vector<RummyMeld>& melds) {
  cardSeatUI_->DropDraggedCard();
  const CardIds oldOrder = cardSeatUI_->Order(), pickedIds = cardSeatUI_->PickedCardIds();
  const auto oldPosition = [&](const RummyCard& card) { return std::ranges::find(oldOrder, card.GetCardId()); };
  const auto isNewCard = [&](const RummyCard& card) { return oldPosition(card) == oldOrder.end(); };
  const auto newCardCount = std::ranges::count_if(cards, isNewCard);
  // In the same hand, at most one card is new: the one that the player has drawn or stolen since the last update.
  const bool isSameHand = newCardCount <= 1 && !cardSeatUI_->AreOwnCardsBeingDealt();
  cardSeatUI_->Reset();
  CreateCards(cards);
  const auto sortByRank = [](const RummyCards& unsorted) {
    return GetNormalSortedCardList(unsorted, /*isSortDependOnRank=*/true);
  };
  CardIds order;
  RummyCards remaining = cards;
  const auto addToOrder = [&](const RummyCards& sorted) {
    for (const RummyCard& card : sorted) {
      const int index = card.GetMyIndexIn(remaining);
      if (index < 0) continue;  // the server sent a meld with a card that is not in the hand
      order.push_back(card.GetCardId());
      remaining.erase(remaining.begin() + index);
    }
  };
  for (const RummyMeld& meld : melds) {
    addToOrder(meld.IsHaveEmptyCard() ? meld.rummyCards : sortByRank(meld.rummyCards));
  }
  RummyCards unmeldedCards = sortByRank(remaining);
  if (isSameHand) std::ranges::stable_sort(unmeldedCards, {}, oldPosition);  // a new card comes last
  addToOrder(unmeldedCards);
  if (!isSameHand) isJustRankSorted_ = true;
  cardSeatUI_->cardMelds = melds;
  cardSeatUI_->SetCardInfo(std::move(order), /*isHaveAnimate=*/false);
  cardSeatUI_->ResetMeldEffect();
  if (!isSameHand) return;
  for (const std::string& id : pickedIds) {
    if (RummyCardUI* card = cardSeatUI_->FindCard(id)) cardSeatUI_->OnTouchCard(*card);
  }
  if (newCardCount) cardSeatUI_->UnpickIfSeveral();  // the player can no longer steal
}

void RummySeatController::ClearAllCards() {
  SetCards(/*cards=*/{}, /*melds=*/{});
  discardZoneUI_->Reset();
}

void RummySeatController::SetIsTurn(bool isOn) {
  isTurn = isOn;
  playerUI_->ShowTurnMark(isOn);
}

void RummySeatController::GainExperience(float newLevel) {
  const bool isNewLevel = playerUI_->RefreshLevel(newLevel, /*isShowAnimation=*/true);
  if (isNewLevel) NoticeManager::ShowAtBottom(Translate("@LevelUpMessage"));
}

// ---- cards --------------------------------------------------------------------------------------
static RummyCardUIs UpdateRevealedCardIds(RummyCardUIs cards) {
  for (auto& card : cards) card->ResetCardId();
  return cards;
}

RummyCardUIs RummySeatController::RemoveMeld(const RummyMeld& meld) {
  cardSeatUI_->UnpickCards(meld.rummyCards);
  return UpdateRevealedCardIds(cardSeatUI_->RemoveMeld(meld));
}

RummyCardUIs RummySeatController::RemoveCardList(const RummyCards& cards) {
  cardSeatUI_->UnpickCards(cards);
  return UpdateRevealedCardIds(cardSeatUI_->RemoveCardList(cards));
}

RummyCardUI* RummySeatController::MoveCardToDiscardZone(const RummyCard& info) {
  cardSeatUI_->UnTouchAllTouchedCard();
  const RummyCardUIs removed = RemoveCardList({info});
  if (removed.empty()) return nullptr;
  AddDiscard(*removed[0]);
  return removed[0].Get();
}

void RummySeatController::AddDiscard(RummyCardUI& card) {
  discardZoneUI_->AddCard(card, /*isHaveAnimate=*/true);
  Start(MarkDiscardOnArrival(card));
}

Routine RummySeatController::MarkDiscardOnArrival(Ref<RummyCardUI> card) {
  co_await RummyConstant::TIME_CARD_MOVE;
  if (!card || !discardZoneUI_->ContainsCard(*card)) co_return;
  const bool canBeStolen = RummyGameManager::Instance()->StealableDiscard() == card;
  card->SetCardState(canBeStolen ? RummyCardState::STEAL_ME : RummyCardState::DISCARDED);
}

void RummySeatController::DoNormalSort(bool isSortDependOnRank) {
  isJustRankSorted_ = isSortDependOnRank;
  cardSeatUI_->DoNormalSortCardAnimate(/*isResortUnmeldsList=*/true, isSortDependOnRank);
}

void RummySeatController::ResortTheHandCards() {
  cardSeatUI_->DropDraggedCard();  // one of the two fingers of the gesture may be dragging a card
  DoNormalSort(!isJustRankSorted_);
}

}  // namespace plazio
