#include "devtools/tables/texas_card_view.h"

#include "devtools/kit/card_view.h"

namespace plazio {

COMPONENT(TexasCardView)

constexpr auto turnTime = 0.5s;

void TexasCardView::OnCreated() { cardSprite_->picture = CardSpriteHolder::GetFaceDownCard(); }

void TexasCardView::SetSpriteCard(const std::string& cardId) {
  CardID = cardId;
  cardSprite_->picture = CardSpriteHolder::GetSprite(cardId);
}

void TexasCardView::ShowCard(bool doAnimate) {
  if (doAnimate) {
    Start(TurnFaceUp());
  } else {
    SetSpriteCard(CardID);
  }
}

void TexasCardView::HideCard(bool doAnimate) {
  if (doAnimate) {
    Start(TurnAndHide());
  } else {
    SetSpriteCard(CardID);  // in spite of the function's name, shows the face
  }
}

Routine TexasCardView::TurnFaceUp() {
  cardSprite_->picture = CardSpriteHolder::GetFaceDownCard();
  object.rotation = {0, -180, 0};
  co_await NextFrame();
  RotateTo({}, turnTime).With(Linear);
  co_await (turnTime / 2);  // until only the card's edge is visible
  SetSpriteCard(CardID);
}

Routine TexasCardView::TurnAndHide() {
  object.rotation = {};
  co_await NextFrame();
  RotateTo({0, 180, 0}, turnTime).With(Linear);
  co_await (turnTime / 2);
  cardSprite_->SetEnabled(false);
}

void TexasCardView::Mark(bool isHighlighted) {
  if (hightLightImage_) hightLightImage_->object.SetActive(isHighlighted);
  cardSprite_->colour = isHighlighted ? Colour{} : Colour{128, 128, 128};
}
void TexasCardView::DoHightLightEffect() { Mark(/*isHighlighted=*/true); }
void TexasCardView::DoBlackoutEffect() { Mark(/*isHighlighted=*/false); }

}  // namespace plazio
