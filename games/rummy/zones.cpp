#include "games/rummy/zones.h"

#include "games/rummy/constants.h"

namespace plazio {

COMPONENT(RummyDiscardZoneCardsUI)
COMPONENT(RummyLaydownZoneCardsUI)

// Moves the card to its position, small and face up. It no longer reacts to touches.
static void LayFaceUpOnTable(RummyCardUI& card, Vec2 position, bool isAnimate, ChangeObjectPositionStyle style) {
  constexpr int depth = 4;  // above the chat bubbles
  card.object.Get<Panel>()->depth = depth;
  card.SetInteract(false);
  card.SetRummyMark(RummyCardRummyMark::NOT_IN_RUMMY);
  card.FaceUp(/*isImmediately=*/true);
  card.SetCardSizeType(RummyCardSizeType::TINY, isAnimate);
  card.DoRestoreScaleAnimation(!isAnimate);
  card.DoRestoreRotationAnimate();
  ChangeObjectPosition(style, card, position, isAnimate ? Seconds(RummyConstant::TIME_CARD_MOVE) : 0s);
}

// ---- discards -----------------------------------------------------------------------------------
void RummyDiscardZoneCardsUI::AddCard(RummyCardUI& card, bool isHaveAnimate) {
  if (ContainsCard(card) || cardTransforms_.empty()) return;
  const auto isOccupied = [this](size_t slot) { return std::ranges::count(cardMap_, slot, &Slot::index) > 0; };
  size_t index = 0;
  while (index < cardTransforms_.size() && isOccupied(index)) ++index;
  if (index == cardTransforms_.size()) {  // no slot is free
    index = 0;
    const auto replaced = std::ranges::find(cardMap_, index, &Slot::index);
    if (replaced->card) replaced->card->Hide();
    cardMap_.erase(replaced);
  }
  cardMap_.push_back({index, card});
  card.object.SetParent(*cardHolder_, KeepWorldTransform);
  LayFaceUpOnTable(card, cardTransforms_[index]->position.Flat(), isHaveAnimate, cardChangePositionStyle_);
  if (!isHaveAnimate) card.SetCardState(RummyCardState::DISCARDED);  // after an animation, the caller sets the state
}

RummyCardUI* RummyDiscardZoneCardsUI::GetCard(const RummyCard& info) const {
  for (const Slot& slot : cardMap_) {
    if (slot.card && slot.card->info == info) return slot.card.Get();
  }
  return nullptr;
}

RummyCardUI* RummyDiscardZoneCardsUI::GetLastCard() const {
  return cardMap_.empty() ? nullptr : cardMap_.back().card.Get();
}

bool RummyDiscardZoneCardsUI::ContainsCard(const RummyCardUI& card) const {
  return std::ranges::any_of(cardMap_, [&](const Slot& slot) { return slot.card == &card; });
}

RummyCardUI* RummyDiscardZoneCardsUI::RemoveCardUI(const RummyCard& info) {
  const RummyCardUI* card = GetCard(info);
  return card ? RemoveCardUI(*card) : nullptr;
}

RummyCardUI* RummyDiscardZoneCardsUI::RemoveCardUI(const RummyCardUI& card) {
  const auto slot = std::ranges::find_if(cardMap_, [&](const Slot& other) { return other.card == &card; });
  if (slot == cardMap_.end()) return nullptr;
  RummyCardUI* removed = slot->card.Get();
  cardMap_.erase(slot);
  return removed;
}

void RummyDiscardZoneCardsUI::Reset() {
  cardMap_.clear();
  cardHolder_->DestroyChildrenNow();
}

// ---- melds on the table -------------------------------------------------------------------------
Vec2 RummyLaydownZoneCardsUI::GetPositionOf(const RummyCard& info) const {
  const Card& card = info.card;
  if (card.isFaceDown || !card.cardRank || !card.cardSuit) return {};
  return firstPlace_ + Vec2{step_.x * float(card.cardRank - 1), -step_.y * float(card.cardSuit - 1)};
}

RummyCardUI* RummyLaydownZoneCardsUI::FindCard(const std::string& id) const {
  const auto found = cardMap_.find(id);
  return found == cardMap_.end() ? nullptr : found->second.Get();
}

void RummyLaydownZoneCardsUI::SetCards(const RummyCards& cards) {
  for (const RummyCard& info : cards) {
    RummyCardUI& card = CreateFromTemplate<RummyCardUI>(*cardContainer_);
    card.SetInfo(info);
    AddCard(card, /*isAnimate=*/false);
  }
}

Seconds RummyLaydownZoneCardsUI::AddCard(RummyCardUI& card, bool isAnimate) {
  if (FindCard(card.cardId) == &card) return 0s;
  cardMap_[card.cardId] = card;
  card.object.SetParent(*cardContainer_, KeepWorldTransform);
  LayFaceUpOnTable(card, GetPositionOf(card.info), isAnimate, moveCardStyle_);
  return RummyConstant::TIME_CARD_MOVE;
}

Seconds RummyLaydownZoneCardsUI::AddCards(const RummyCardUIs& cards, const std::vector<RummyMeld>& melds,
                                          bool isAnimate) {
  Seconds time = 0s;
  for (auto& card : cards) time = AddCard(*card, isAnimate);
  if (!melds.empty()) CallLater(time, &RummyLaydownZoneCardsUI::AddMeldBorderAnimations, melds);
  return time;
}

void RummyLaydownZoneCardsUI::AddMeldBorderAnimations(std::vector<RummyMeld> melds) {
  for (const RummyMeld& meld : melds) {
    RummyCardUIs meldCards;
    for (const RummyCard& info : meld.rummyCards) {
      RummyCardUI* card = FindCard(info.GetCardId());
      if (!card) continue;
      meldCards.push_back(card);
      card->SetCardState(meld.type == Kimbo::RUN ? RummyCardState::LAYDOWNED_RUNMELD
                                                 : RummyCardState::LAYDOWNED_SETMELD);
    }
    if (meldCards.empty()) continue;
    auto& border = CreateFromTemplate<RummyLaydownMeldBorderAnimate>(object);
    border.UpdateBorder(meldCards, /*outSideCards=*/{});
    border.Show();
  }
}

void RummyLaydownZoneCardsUI::Reset() {
  CancelCalls(&RummyLaydownZoneCardsUI::AddMeldBorderAnimations);
  cardMap_.clear();
  cardContainer_->DestroyChildrenNow();
  object.ForEachInTree<RummyLaydownMeldBorderAnimate>([](auto& border) { border.Hide(); });
}

}  // namespace plazio
