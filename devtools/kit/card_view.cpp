#include "devtools/kit/card_view.h"

#include <algorithm>

namespace plazio {

COMPONENT(CardView)
COMPONENT(CardController)

std::string CardSpriteHolder::GetSprite(const std::string& cardID) {
  return Screen::current->pictures.Has(cardID) ? cardID : GetFaceDownCard();
}

void CardView::OnCreated() {
  if (CardID.empty()) cardSprite_->picture = CardSpriteHolder::GetFaceDownCard();
}

void CardView::SetSpriteCard(const std::string& cardId) {
  CardID = cardId;
  cardSprite_->picture = CardSpriteHolder::GetSprite(cardId);
}

void CardView::Turn(float fromDegrees, float toDegrees, std::function<void()> onHalfTurn) {
  object.rotation = {0, fromDegrees, 0};
  const Vec3 halfway{0, (fromDegrees + toDegrees) / 2, 0};
  RotateTo(halfway, Seconds(timeCardRotate / 2)).With(Linear).Then([this, toDegrees, onHalfTurn] {
    onHalfTurn();
    RotateTo({0, toDegrees, 0}, Seconds(timeCardRotate / 2)).With(Linear);
  });
}

void CardView::ShowCard(bool doAnimate) {
  object.SetActive(true);
  cardSprite_->SetEnabled(true);
  if (!doAnimate || !Model || Model->isFaceDown) {
    StopObjectTweens();
    object.rotation = {};
    cardSprite_->picture = CardSpriteHolder::GetSprite(CardID);
    return;
  }
  cardSprite_->picture = CardSpriteHolder::GetFaceDownCard();
  Turn(-180, 0, [this] { cardSprite_->picture = CardSpriteHolder::GetSprite(CardID); });
}

void CardView::HideCard() {
  Turn(0, 180, [this] { cardSprite_->SetEnabled(false); });
}

void CardView::FoldCard(std::function<void()> callback) {
  Turn(0, -180, [this, callback] {
    cardSprite_->picture = CardSpriteHolder::GetFaceDownCard();
    if (callback) callback();
  });
}

void CardView::DoBlackoutEffect(bool isImmediately) {
  cardSprite_->TintTo({128, 128, 128}, Seconds(isImmediately ? 0 : timeCardRotate / 2));
}

void CardView::ResetNormalEffect() {
  StopObjectTweens();
  cardSprite_->colour = {};
  object.rotation = {};
}

void CardView::ResetCard() {
  Model.reset();
  ResetNormalEffect();
  SetSpriteCard(CardSpriteHolder::GetFaceDownCard());
}

// ---- the dealer ---------------------------------------------------------------------------------
void CardController::DeadlCardToSeat(int seat, const std::string& cardId) {
  auto unused = std::ranges::find_if(listCard_, [](auto& card) { return !card->object.IsActiveSelf(); });
  if (unused == listCard_.end()) {
    CardView& newCard = *CopyTree(*cardViewSample_.prototype, object).Get<CardView>();
    unused = listCard_.insert(unused, newCard);
  }
  CardView& card = **unused;
  Object& place = *seats_.at(static_cast<size_t>(seat));
  card.object.SetParent(object);
  card.object.SetActive(true);
  card.object.scale = {cardScale_, cardScale_, 1};
  card.object.SetWorldPosition(cardStart_->WorldPosition());
  card.CardID = cardId;
  card.MoveToWorld(place.WorldPosition(), Seconds(timeMove_)).Then([&card, &place] {
    card.object.SetParent(place, KeepWorldTransform);
    const Object* parent = place.Parent();
    if (parent && (parent->tag == "own" || parent->tag == "shared")) card.ShowCard(/*doAnimate=*/true);
  });
}

void CardController::HideAll() {
  for (auto& card : listCard_) {
    card->StopObjectTweens();  // otherwise a moving card would appear again when it arrives
    card->object.SetActive(false);
  }
}

}  // namespace plazio
