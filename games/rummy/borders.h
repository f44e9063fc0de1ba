// Frames around melds, in the hand and on the table.
#pragma once
#include "games/rummy/animations.h"
#include "table/bounder_rect.h"

namespace plazio {

using RummyCardUIs = std::vector<Ref<RummyCardUI>>;

// The frame around a meld that a player holds.
class RummyMeldBorderAnimate : public BounderRect, public IRummyAnimate {
 public:
  // Fits the frame around `insideCards`, so that it overlaps none of `outSideCards`.
  void UpdateBorder(const RummyCardUIs& insideCards, const RummyCardUIs& outSideCards);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }

 private:
  Vec2 margin_;  // distance from the cards to the frame's outer edge
  FIELDS(RummyMeldBorderAnimate, BounderRect, margin_)
};

// The frame around a meld that was just laid down on the table. It destroys itself after a few seconds.
class RummyLaydownMeldBorderAnimate : public RummyMeldBorderAnimate {
 public:
  static constexpr Seconds BORDER_ANIMATE_APPEAR_DURATION = 1s;  // the frame fades in
  static constexpr Seconds BORDER_ANIMATE_DURATION = 5s;         // then the frame stays
  void Show() override;

 private:
  Ref<Particles> particle_;  // sparks along the frame
  FIELDS(RummyLaydownMeldBorderAnimate, RummyMeldBorderAnimate, particle_)
};

}  // namespace plazio
