// Frames around cards that belong together: one stays with its meld in the hand, another shows for some seconds what
// has just been laid down.
#pragma once
#include "games/rummy/animations.h"
#include "table/bounder_rect.h"

namespace plazio {

using RummyCardUIs = std::vector<Ref<RummyCardUI>>;

class RummyMeldBorderAnimate : public BounderRect, public IRummyAnimate {
 public:
  void UpdateBorder(const RummyCardUIs& insideCards, const RummyCardUIs& outSideCards);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }

 private:
  Vec2 margin_;  // between the cards and its outer edge
  FIELDS(RummyMeldBorderAnimate, BounderRect, margin_)
};

class RummyLaydownMeldBorderAnimate : public RummyMeldBorderAnimate {
 public:
  static constexpr Seconds BORDER_ANIMATE_APPEAR_DURATION = 1s, BORDER_ANIMATE_DURATION = 5s;  // to come, and to stay
  void Show() override;  // it fades in, settles, and goes after some seconds

 private:
  Ref<Particles> particle_;
  FIELDS(RummyLaydownMeldBorderAnimate, RummyMeldBorderAnimate, particle_)
};

}  // namespace plazio
