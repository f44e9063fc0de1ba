// Frames around cards that belong together: one stays with its meld in the hand, another shows for some seconds what
// has just been laid down.
#pragma once
#include "games/rummy/animations.h"

namespace plazio {

class RummyMeldBorderAnimate : public Component, public IRummyAnimate {
 public:
  // Lies where these cards lie, and ends where one of the others begins. `margin` goes around it.
  void UpdateBorder(std::span<const Ref<RummyCardUI>> insideCards, std::span<const Ref<RummyCardUI>> outSideCards);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }

 protected:
  Ref<Sprite> borderSprite_;

 private:
  Vec2 cardSize_ = RummyCardUI::normalSize, margin_;
  FIELDS(RummyMeldBorderAnimate, Component, borderSprite_, cardSize_, margin_)
};

class RummyLaydownMeldBorderAnimate : public RummyMeldBorderAnimate {
 public:
  void Show() override;  // it fades in, settles, and goes after some seconds

 private:
  Ref<Particles> particle_;
  FIELDS(RummyLaydownMeldBorderAnimate, RummyMeldBorderAnimate, particle_)
};

}  // namespace plazio
