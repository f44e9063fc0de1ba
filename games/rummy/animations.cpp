#include "games/rummy/animations.h"

#include "games/rummy/client_utils.h"
#include "games/rummy/constants.h"

namespace plazio {

COMPONENT(RummyMoneyChangedAnimate)
COMPONENT(RummyRummyAnimate)
COMPONENT(RummyPerfectRummyAnimate)
COMPONENT(RummyAnimationsManager)

void ChangeObjectPosition(ChangeObjectPositionStyle style, Component& card, Vec2 position, Seconds moveTime) {
  using Style = ChangeObjectPositionStyle;
  constexpr float jumpHeight = 150;
  if (style == Style::JUMP_TO || style == Style::JUMP_ROTATE_TO) {
    card.JumpTo(position, jumpHeight, moveTime);
  } else {
    card.MoveTo(position, moveTime).With(OutQuad);
  }
  if (style == Style::MOVE_ROTATE_TO || style == Style::JUMP_ROTATE_TO) {
    card.RotateTo({0, 0, card.object.rotation.z + 360}, moveTime);
  }
  // Even a movement of 0 seconds would set the position only in the next frame.
  if (moveTime == 0s) card.object.position = position;
}

// ---- gold ---------------------------------------------------------------------------------------
void RummyMoneyChangedAnimate::InitAnimate(int64_t changeAmount, bool isAutoDisappear, bool isShowWinLoseMark) {
  const bool isWin = changeAmount > 0;
  numberText_->Show((isWin ? "+" : "-") + MakeStringMoneyRangeK(changeAmount), isWin);
  numberText_->Animation();
  winSprite_->object.SetActive(isWin && isShowWinLoseMark);
  winSprite_->object.Parent()->position.x = numberText_->Width() / 2 + 22;  // the mark is to the right of the amount
  winSprite_->object.scale = {0.5, 0.5, 1};
  winSprite_->ScaleTo(1, WIN_TEXT_EFFECT_DURATION).With(OutBack);
  Show();
  if (isAutoDisappear) CallLater(RummyConstant::TIME_MONEY_SHOW, &RummyMoneyChangedAnimate::Hide);
}

void RummyAnimationsManager::ShowMoneyText(Object& parent, int64_t changeAmount, bool isAutoDisappear,
                                           bool isHaveWinMark) {
  auto& text = Create<RummyMoneyChangedAnimate>();
  text.object.SetParent(parent);
  text.InitAnimate(changeAmount, isAutoDisappear, isHaveWinMark);
}

// ---- banners ------------------------------------------------------------------------------------
void RummyRummyAnimate::InitAnimate(float effectDuration) {
  effectDuration_ = effectDuration;
  Show();
}

void RummyRummyAnimate::Show() {
  object.SetActive(true);
  if (effectDuration_ >= 0) CallLater(Seconds(effectDuration_), &RummyRummyAnimate::Hide);
}

void RummyRummyAnimate::OnActive() {
  object.scale = {0.6, 0.6, 1};
  ScaleTo(1, 0.35s).With(OutBack);
  rays_->RotateTo({0, 0, -60}, 1.2s).With(OutQuad);
}

void RummyAnimationsManager::ResetAllAnimations() {
  for (auto& effect : std::exchange(cachedAnimation_, {})) {
    if (effect) effect->DestroyNow();
  }
}

}  // namespace plazio
