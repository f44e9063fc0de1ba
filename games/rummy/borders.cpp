#include "games/rummy/borders.h"

namespace plazio {

COMPONENT(RummyMeldBorderAnimate)
COMPONENT(RummyLaydownMeldBorderAnimate)

static std::vector<Ref<Widget>> CardPanels(const RummyCardUIs& cards) {
  std::vector<Ref<Widget>> panels;
  for (auto& card : cards) {
    if (card) panels.push_back(card->object.Get<Panel>());
  }
  return panels;
}

void RummyMeldBorderAnimate::UpdateBorder(const RummyCardUIs& insideCards, const RummyCardUIs& outSideCards) {
  childs = CardPanels(insideCards);
  outSidesObject = CardPanels(outSideCards);
  if (childs.empty()) return;
  const Box frame = SetPadding();  // fits the frame around the cards
  bounder_->size = frame.Size() + margin_ * 2;
}

void RummyLaydownMeldBorderAnimate::Show() {
  RummyMeldBorderAnimate::Show();
  bounder_->alpha = 0;
  bounder_->FadeTo(1, BORDER_ANIMATE_APPEAR_DURATION);
  bounder_->object.scale = {1.3, 1.3, 1};
  bounder_->ScaleTo(1, BORDER_ANIMATE_APPEAR_DURATION).With(OutQuad);
  particle_->size = bounder_->size;
  particle_->object.position = bounder_->object.position;
  object.DestroyAfter(BORDER_ANIMATE_APPEAR_DURATION + BORDER_ANIMATE_DURATION);
}

}  // namespace plazio
