#include "games/maubinh/card_view.h"

#include "games/maubinh/constants.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(MBCardView)
COMPONENT(MBSeatView)

static constexpr const char* faceDown = "folded_card";

// ---- a card -------------------------------------------------------------------------------------
void MBCardView::StoreCard(const Card& card) {
  Model = card;
  CardID = card.GetName();
}

void MBCardView::SetSpriteCard(const std::string& cardId) {
  CardID = cardId;
  cardSprite_->picture = Screen::current->pictures.Has(cardId) ? cardId : faceDown;
}

void MBCardView::ShowCard(bool doAnimate) {
  const bool wasFaceUp = std::exchange(isFaceUp_, true);
  if (wasFaceUp) return;
  if (!doAnimate) return SetSpriteCard(CardID);
  object.rotation.y = -180;
  RotateTo({0, -90, 0}, MBConstant::timeRotateCard / 2).With(Linear).Then([this] {
    SetSpriteCard(CardID);
    RotateTo({}, MBConstant::timeRotateCard / 2).With(Linear);
  });
}

void MBCardView::HideCard(bool doAnimate) {
  const bool wasFaceUp = std::exchange(isFaceUp_, false);
  if (!wasFaceUp) return;
  const auto showBack = [this] { cardSprite_->picture = faceDown; };
  if (!doAnimate) return showBack();
  RotateTo({0, 90, 0}, MBConstant::timeRotateCard / 2).With(Linear).Then([this, showBack] {
    showBack();
    RotateTo({0, 180, 0}, MBConstant::timeRotateCard / 2).With(Linear);
  });
}

void MBCardView::Selected() {
  ShowHighlight(true);
  MoveTo({0, 20}, 0.1s).With(OutQuad);
}

void MBCardView::UnSelected() {
  ShowHighlight(false);
  MoveTo({}, 0.1s).With(OutQuad);
}

void MBCardView::FlyFrom(Vec2 worldPosition) {
  StopObjectTweens();
  object.position = object.rotation = {};
  SetSpriteCard(CardID);  // the last dealt card may still be turning over
  MovingPart().object.SetWorldPosition(worldPosition);
  MovingPart().MoveTo({}, MBConstant::timeSwapCard).With(OutQuad);
}

Component& MBCardView::MovingPart() {
  if (look_) return *look_;
  return *this;
}

// ---- a seat's cards -----------------------------------------------------------------------------
std::vector<Ref<MBCardView>> MBSeatView::GetCards() const {
  std::vector<Ref<MBCardView>> cards;
  for (int slot = 0; slot < cardCount; ++slot) {
    MBCardView* card = GetCard(slot);
    if (!card) return {};
    cards.push_back(card);
  }
  return cards;
}

void MBSeatView::PutIntoSlot(MBCardView& card, int slot, ReparentRule rule) {
  card.object.SetParent(GetCardTransform(slot), rule);
  int depth = depth_;
  if (slot < 10) ++depth;  // the middle and the bottom row
  if (slot < 5) ++depth;   // the bottom row
  card.SetDepth(depth);
}

void MBSeatView::Clear() {
  for (auto& slot : listCardTransform_) {
    slot->ForEachInTree<MBCardView>([](MBCardView& card) { card.object.DestroyNow(); });
  }
}

void MBSeatView::CheckSimulatorMove() {
  CallLater(Seconds(RandomBetween(1.f, 5.f)), &MBSeatView::CheckSimulatorMove);
  if (isOpponentArranging && isOpponentArranging()) SimulatorMove();
}

// Each card stays in its slot and only appears to move.
void MBSeatView::SimulatorMove() {
  const int firstSlot = RandomBetween(0, cardCount - 1);
  const int secondSlot = (firstSlot + RandomBetween(1, cardCount - 1)) % cardCount;
  MBCardView *first = GetCard(firstSlot), *second = GetCard(secondSlot);
  if (!first || !second) return;
  const Vec2 firstPosition = first->object.WorldPosition();
  first->object.SetWorldPosition(second->object.WorldPosition());
  second->object.SetWorldPosition(firstPosition);
  first->MoveTo({}, MBConstant::timeSwapCard);
  second->MoveTo({}, MBConstant::timeSwapCard);
}

}  // namespace plazio
