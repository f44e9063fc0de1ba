#include "games/rummy/hand.h"

#include "games/rummy/client_utils.h"
#include "games/rummy/constants.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummySeatCardsUI)

constexpr Seconds rearrangeDuration = RummyConstant::TIME_CARD_MOVE / 2;

// ---- cards --------------------------------------------------------------------------------------
RummyCardUI* RummySeatCardsUI::FindCard(const std::string& id) const {
  const auto found = cardUIMap_.find(id);
  return found == cardUIMap_.end() ? nullptr : found->second.Get();
}

CardIds RummySeatCardsUI::GetListIDFromCards(const RummyCards& cards) const {
  CardIds ids;
  for (const RummyCard& card : cards) {
    if (IsContainsCard(card)) ids.push_back(card.GetCardId());
  }
  return ids;
}

RummyCards RummySeatCardsUI::GetListCardFromIDs(const CardIds& ids) const {
  RummyCards cards;
  for (const std::string& id : ids) {
    if (const RummyCardUI* card = FindCard(id)) cards.push_back(card->info);
  }
  return cards;
}

const RummyMeld* RummySeatCardsUI::IsCardInAMeld(const RummyCard& card) const {
  const auto found = std::ranges::find_if(cardMelds, [&](const RummyMeld& meld) { return meld.Contains(card); });
  return found == cardMelds.end() ? nullptr : &*found;
}

RummyCardUI* RummySeatCardsUI::GetEmptyCard() const {
  for (const std::string& id : cardsInfo_) {
    RummyCardUI* card = FindCard(id);
    if (card && card->info.IsEmpty() && !IsCardInAMeld(card->info)) return card;
  }
  return nullptr;
}

void RummySeatCardsUI::Reset() {
  if (draggingCard_) OnDragCardExit(*draggingCard_);
  RemoveAdjacentMeldFrames();
  for (auto& [id, border] : std::exchange(borderMeldAnimatesMap_, {})) {
    if (border) border->Hide();
  }
  cards_->DestroyChildrenNow();
  cardUIMap_.clear();
  cardsInfo_.clear();
  cardMelds.clear();
  pickedCardsUIs_.clear();
  reservedCardSlots_ = 0;  // a deal may have been interrupted
}

void RummySeatCardsUI::AddCard(RummyCardUI& card) {
  card.object.SetParent(*cards_, KeepWorldTransform);
  card.object.Get<Panel>()->depth = cardDepth_;
  if (!cardUIMap_.insert({card.cardId, card}).second) return;
  if (isInteractble) {
    card.onDragEnter = [this](RummyCardUI& dragged) { OnDragCardEnter(dragged); };
    card.onDragExit = [this](RummyCardUI& dragged) { OnDragCardExit(dragged); };
    card.onTouch = [this](RummyCardUI& touched) { OnTouchCard(touched); };
  }
  UpdateInteractable(card);
}

void RummySeatCardsUI::AddCardToLast(RummyCardUI& card, bool isHaveAnimate) {
  AddCard(card);
  CardIds order = cardsInfo_;
  order.push_back(card.cardId);
  if (isHaveAnimate) {
    SetThenDoAnimateCardInfos(std::move(order));
  } else {
    cardsInfo_ = std::move(order);
  }
}

void RummySeatCardsUI::AddCardToSortedList(RummyCardUI& card) {
  AddCard(card);
  RummyCards cards = GetListCardFromIDs(cardsInfo_);
  cards.push_back(card.info);
  SetCardList(cards, /*isHaveAnimate=*/true, /*isSort=*/true);
}

void RummySeatCardsUI::SetCardList(const RummyCards& cards, bool isHaveAnimate, bool isSort) {
  SetCardInfo(GetListIDFromCards(isSort ? GetSortedCardList(cards) : cards), isHaveAnimate);
}

RummyCardUI* RummySeatCardsUI::RemoveCard(const RummyCard& info) {
  RummyCardUI* card = FindCard(info.GetCardId());
  return card ? RemoveCard(*card) : nullptr;
}

RummyCardUI* RummySeatCardsUI::RemoveCard(RummyCardUI& card) {
  if (FindCard(card.cardId) != &card) return nullptr;
  if (const RummyMeld* meld = IsCardInAMeld(card.info)) {
    RemoveMeldBorder(meld->GetStolenID());
    cardMelds.erase(cardMelds.begin() + (meld - cardMelds.data()));
  }
  if (draggingCard_ == &card) OnDragCardExit(card);
  card.onDragEnter = card.onDragExit = card.onTouch = {};
  cardUIMap_.erase(card.cardId);
  std::erase(pickedCardsUIs_, &card);
  std::erase(cardsInfo_, card.cardId);
  AutoFixCardsPosition(cardsInfo_, /*changes=*/{});
  card.SetInteract(false);
  return &card;
}

RummyCardUIs RummySeatCardsUI::RemoveCardList(const RummyCards& cards) {
  RummyCardUIs removed;
  for (const RummyCard& info : cards) {
    RummyCardUI* card = RemoveCard(info);
    if (!card) {
      card = GetEmptyCard();
      if (card) {
        RemoveCard(*card);
        card->SetInfo(info);
      }
    }
    if (card) {
      removed.push_back(card);
    } else {
      Logger::Info("ERROR: can not get empty card this handcards does not have one: " + info.GetCardId());
    }
  }
  return removed;
}

// ---- positions ----------------------------------------------------------------------------------
float RummySeatCardsUI::GetPositionOffSet(size_t index, const CardIds& ids) const {
  const float offsetWithoutGaps = static_cast<float>(index) * distanceBetweenTwoCards_;
  if (groupType_ != RummyCardGroupType::MELD || cardMelds.empty()) return offsetWithoutGaps;
  const auto endsBeforeCard = [&](const RummyMeld& meld) {
    const auto isInMeld = [&](const std::string& id) {
      return std::ranges::any_of(meld.rummyCards, [&](const RummyCard& card) { return card.GetCardId() == id; });
    };
    if (index < ids.size() && isInMeld(ids[index])) return false;
    return std::any_of(ids.begin(), ids.begin() + index, isInMeld);
  };
  const auto gapCount = std::ranges::count_if(cardMelds, endsBeforeCard);
  return offsetWithoutGaps + static_cast<float>(gapCount) * (RummyCardUI::normalSize.x - distanceBetweenTwoCards_);
}

Vec2 RummySeatCardsUI::GetCardPositionAtIndex(size_t index, const CardIds& ids, float& angle) const {
  angle = 0;
  const size_t count = std::max(ids.size(), static_cast<size_t>(reservedCardSlots_));
  // During a deal, there are no stolen melds, and so no gaps.
  const float lastOffset =
      count > ids.size() ? (count - 1) * distanceBetweenTwoCards_ : GetPositionOffSet(count - 1, ids);
  const float width = lastOffset + RummyCardUI::normalSize.x;
  Vec2 rowCentre;
  if (anchorType_ == RummyCardGroupAnchorType::LEFT) rowCentre.x = width / 2;
  if (anchorType_ == RummyCardGroupAnchorType::RIGHT) rowCentre.x = -width / 2;
  const float distanceToCentre = lastOffset / 2 - GetPositionOffSet(index, ids);
  if (wrapType_ == RummyCardsGroupWrapType::ARC) {
    return RotateByDistance(rowCentre, rowCentre + Vec2{0, radius_}, distanceToCentre, angle);
  }
  return rowCentre - Vec2{distanceToCentre, 0};
}

float RummySeatCardsUI::GetWidth(bool isIncludeLastCard) const {
  if (cardsInfo_.empty()) return 0;
  const float lastOffset = GetPositionOffSet(cardsInfo_.size() - 1, cardsInfo_);
  return lastOffset + RummyCardUI::normalSize.x * (isIncludeLastCard ? 1 : 0.5f);
}

float RummySeatCardsUI::GetWidthByAnchor() const {
  if (anchorType_ == RummyCardGroupAnchorType::LEFT) return 0;
  return GetWidth(/*isIncludeLastCard=*/true) * (anchorType_ == RummyCardGroupAnchorType::CENTER ? 0.5f : 1);
}

void RummySeatCardsUI::ReSiblingIndex() {
  int index = 0;
  for (const std::string& id : cardsInfo_) {
    if (RummyCardUI* card = FindCard(id)) card->object.SetSiblingIndex(index++);
  }
  if (draggingCard_) draggingCard_->object.SetSiblingIndex(static_cast<int>(cards_->Children().size()) - 1);
}

void RummySeatCardsUI::SetScaleAndSpacing(float scale, float distance) {
  object.scale = {scale, scale, 1};
  distanceBetweenTwoCards_ = distance;
}

void RummySeatCardsUI::Rearrange() {
  for (size_t i = 0; i < cardsInfo_.size(); ++i) {
    RummyCardUI* card = FindCard(cardsInfo_[i]);
    if (!card) continue;
    float angle = 0;
    card->StopObjectTweens();
    card->object.position = GetCardPositionAtIndex(i, cardsInfo_, angle);
    card->object.rotation = {0, 0, angle};
    card->object.scale = {1, 1, 1};
  }
  ReSiblingIndex();
  movingUntil_ = GameTime();
  UpdateBorderMeldEffect();
  FrameAdjacentMeldCards();
}

void RummySeatCardsUI::SetCardInfo(CardIds order, bool isHaveAnimate) {
  if (isHaveAnimate) return SetThenDoAnimateCardInfos(std::move(order));
  cardsInfo_ = std::move(order);
  Rearrange();
}

void RummySeatCardsUI::SetThenDoAnimateCardInfos(CardIds order, Callback callback) {
  const CardIds before = std::exchange(cardsInfo_, std::move(order));
  OnChangeCardsListIndex(cardsInfo_, before, std::move(callback));
}

void RummySeatCardsUI::OnChangeCardsListIndex(const CardIds& newCardList, const CardIds& oldCardList,
                                              Callback callback) {
  AutoFixCardsPosition(newCardList, GetCardChangeList(newCardList, oldCardList), std::move(callback));
}

void RummySeatCardsUI::MoveCard(RummyCardUI& card, size_t index, const CardIds& ids, ChangeObjectPositionStyle style,
                                Seconds time) {
  float angle = 0;
  const Vec2 position = GetCardPositionAtIndex(index, ids, angle);
  ChangeObjectPosition(style, card, position, time);
  if (style == ChangeObjectPositionStyle::MOVE_TO) card.RotateTo({0, 0, angle}, time);
}

Seconds RummySeatCardsUI::AutoFixCardsPosition(const CardIds& ids, const std::vector<CardChangeInfo>& changes,
                                               Callback callback, const CardIds& excludeCards) {
  RemoveAdjacentMeldFrames();
  Seconds longest = rearrangeDuration;
  for (size_t i = 0; i < ids.size(); ++i) {
    RummyCardUI* card = FindCard(ids[i]);
    if (!card || draggingCard_ == card || std::ranges::count(excludeCards, ids[i])) continue;
    const auto change = std::ranges::find(changes, ids[i], &CardChangeInfo::cardID);
    const bool isNew = change != changes.end() && change->type == CardChangeType::ADDED_NEW_CARD;
    const Seconds time = isNew ? Seconds(RummyConstant::TIME_CARD_MOVE) : rearrangeDuration;
    longest = std::max(longest, time);
    const bool canBePickedWhileMoving = !isNew && !IsCardInAMeld(card->info);
    if (canBePickedWhileMoving) {
      card->EnableDrag(false);
    } else {
      card->SetInteract(false);
    }
    ChangeObjectPositionStyle style = ChangeObjectPositionStyle::MOVE_TO;
    if (change != changes.end()) style = objectMoveOnHandAnimationStyle_;
    if (isNew) {
      style = objectDealAnimationStyle_;
      card->DoRestoreScaleAnimation(/*isImmediately=*/false);
    }
    MoveCard(*card, i, ids, style, time);
  }
  ReSiblingIndex();
  movingUntil_ = std::max(movingUntil_, GameTime() + longest.count());
  Start(EnableCardsAfterMove(++moveNumber_, longest, std::move(callback)));
  return longest;
}

Routine RummySeatCardsUI::EnableCardsAfterMove(int moveNumber, Seconds time, Callback callback) {
  co_await time;
  if (moveNumber == moveNumber_) {
    for (auto& [id, card] : cardUIMap_) {
      if (card && draggingCard_ != card.Get()) UpdateInteractable(*card);
    }
    if (!draggingCard_) FrameAdjacentMeldCards();
  }
  if (callback) callback();
}

void RummySeatCardsUI::UpdateInteractable(RummyCardUI& card) {
  card.SetInteract(isInteractble && (isMeldGroupInteractable_ || !IsCardInAMeld(card.info)));
}

Routine RummySeatCardsUI::FaceUpAllCards() {
  for (const std::string& id : CardIds(cardsInfo_)) {  // a copy, because the order can change meanwhile
    if (RummyCardUI* card = FindCard(id)) card->FaceUp(/*isImmediately=*/false);
    co_await (RummyConstant::TIME_CARD_FACE_UP / 3);
  }
}

// ---- picking ------------------------------------------------------------------------------------
void RummySeatCardsUI::OnTouchCard(RummyCardUI& card) {
  const bool canBePicked = card.object.Get<Button>()->enabled;  // false in a stolen meld, and while a new card arrives
  if (canBePicked && FindCard(card.cardId) == &card) {
    const bool wasPicked = std::erase(pickedCardsUIs_, &card) > 0;
    if (!wasPicked) pickedCardsUIs_.push_back(card);
    card.SetPicked(!wasPicked);
  }
  OnChangePickedCardsEvent(pickedCardsUIs_);
}

CardIds RummySeatCardsUI::PickedCardIds() const {
  CardIds ids;
  for (auto& card : pickedCardsUIs_) ids.push_back(card->cardId);
  return ids;
}

void RummySeatCardsUI::UnpickCards(const RummyCards& cards) {
  for (const RummyCard& info : cards) {
    RummyCardUI* card = FindCard(info.GetCardId());
    if (card && std::erase(pickedCardsUIs_, card)) card->SetPicked(false);
  }
  OnChangePickedCardsEvent(pickedCardsUIs_);
}

void RummySeatCardsUI::UnTouchAllTouchedCard() { UnpickCards(GetListCardFromIDs(cardsInfo_)); }

void RummySeatCardsUI::UnpickIfSeveral() {
  if (pickedCardsUIs_.size() > 1) UnTouchAllTouchedCard();
}

// ---- dragging -----------------------------------------------------------------------------------
void RummySeatCardsUI::OnDragCardEnter(RummyCardUI& card) {
  RemoveAdjacentMeldFrames();
  if (ghostCard_) ghostCard_->Hide();  // another finger was already dragging a card
  dragOrder_ = cardsInfo_;
  const auto index = static_cast<size_t>(std::ranges::find(cardsInfo_, card.cardId) - cardsInfo_.begin());
  float angle = 0;
  RummyCardUI& ghost = CreateFromTemplate<RummyCardUI>(*cards_);
  ghost.SetInfo(card.info);
  ghost.FaceUp(/*isImmediately=*/true);
  ghost.SetCardState(RummyCardState::GHOST);
  ghost.object.position = GetCardPositionAtIndex(index, cardsInfo_, angle);
  ghost.object.rotation.z = angle;
  ghostCard_ = ghost;
  draggingCard_ = card;
  ReSiblingIndex();
  ghost.object.SetSiblingIndex(static_cast<int>(index));
}

size_t RummySeatCardsUI::GetMinInteractableCardIndex() const {
  if (isMeldGroupInteractable_) return 0;
  size_t cardsInStolenMelds = 0;  // these cards come first in the row
  for (const RummyMeld& meld : cardMelds) cardsInStolenMelds += meld.rummyCards.size();
  return std::min(cardsInStolenMelds, cardsInfo_.size() - 1);
}

// Starts from `cardsInfo_` each time, because cards can be added to the row and removed from it during the drag.
void RummySeatCardsUI::CheckDraggingCard() {
  float angle = 0, shortestDistance = 1e9;
  size_t slot = 0;
  for (size_t i = GetMinInteractableCardIndex(); i < cardsInfo_.size(); ++i) {
    const float distance = std::abs(GetCardPositionAtIndex(i, cardsInfo_, angle).x - draggingCard_->object.position.x);
    if (distance >= shortestDistance) continue;
    shortestDistance = distance;
    slot = i;
  }
  CardIds order = cardsInfo_;
  std::erase(order, draggingCard_->cardId);
  order.insert(order.begin() + slot, draggingCard_->cardId);
  if (order == dragOrder_) return;
  dragOrder_ = std::move(order);
  for (size_t i = 0; i < dragOrder_.size(); ++i) {
    RummyCardUI* card = i == slot ? ghostCard_.Get() : FindCard(dragOrder_[i]);
    if (!card) continue;
    card->object.SetSiblingIndex(static_cast<int>(i));
    MoveCard(*card, i, dragOrder_, ChangeObjectPositionStyle::MOVE_TO, rearrangeDuration);
  }
}

void RummySeatCardsUI::OnDragCardExit(RummyCardUI& card) {
  if (draggingCard_ != &card) return;
  CheckDraggingCard();
  draggingCard_ = nullptr;
  if (ghostCard_) ghostCard_->Hide();
  cardsInfo_ = std::exchange(dragOrder_, {});
  AutoFixCardsPosition(cardsInfo_, /*changes=*/{});
}

void RummySeatCardsUI::DropDraggedCard() {
  if (draggingCard_) draggingCard_->SetInteract(false);  // ends the drag
}

void RummySeatCardsUI::OnFrame() {
  if (draggingCard_) CheckDraggingCard();
  constexpr double extraSeconds = 0.1;  // so that the melds' borders also follow the last step
  if (GameTime() <= movingUntil_ + extraSeconds) UpdateBorderMeldEffect();
}

}  // namespace plazio
