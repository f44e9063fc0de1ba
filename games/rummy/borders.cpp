#include "games/rummy/borders.h"

namespace plazio {

COMPONENT(RummyMeldBorderAnimate)
COMPONENT(RummyLaydownMeldBorderAnimate)

void RummyMeldBorderAnimate::UpdateBorder(std::span<const Ref<RummyCardUI>> insideCards,
                                          std::span<const Ref<RummyCardUI>> outSideCards) {
  Vec2 low{1e9, 1e9}, high{-1e9, -1e9};
  for (auto& card : insideCards) {
    if (!card) continue;
    const Vec2 place = card->object.position.Flat();
    low = {std::min(low.x, place.x), std::min(low.y, place.y)};
    high = {std::max(high.x, place.x), std::max(high.y, place.y)};
  }
  if (low.x > high.x) return;
  low = low - cardSize_ * 0.5f;
  high = high + cardSize_ * 0.5f;
  const float middle = (low.x + high.x) / 2;
  for (auto& card : outSideCards) {
    if (!card) continue;
    const float x = card->object.position.x, left = x - cardSize_.x / 2, right = x + cardSize_.x / 2;
    if (right <= low.x || left >= high.x) continue;
    (x < middle ? low.x : high.x) = x < middle ? std::min(right, middle) : std::max(left, middle);
  }
  object.position = (low + high) * 0.5f;
  borderSprite_->size = high - low + margin_ * 2;
}

void RummyLaydownMeldBorderAnimate::Show() {
  constexpr Seconds appears = 1s, stays = 5s;
  RummyMeldBorderAnimate::Show();
  borderSprite_->alpha = 0;
  borderSprite_->FadeTo(1, appears);
  borderSprite_->object.scale = {1.3, 1.3, 1};
  borderSprite_->ScaleTo(1, appears).With(OutQuad);
  particle_->size = borderSprite_->size;
  object.Destroy(appears + stays);
}

}  // namespace plazio
