// Frames around melds in a hand and on the table.
#pragma once
#include "games/rummy/animations.h"
#include "table/bounder_rect.h"

namespace plazio {

using RummyCardUIs = std::vector<Ref<RummyCardUI>>;

// The frame around a meld in a hand.
class RummyMeldBorderAnimate : public BounderRect, public IRummyAnimate {
 public:
  // Fits the frame around `insideCards`, so that it overlaps none of `outSideCards`.
  void UpdateBorder(const RummyCardUIs& insideCards, const RummyCardUIs& outSideCards);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }  // destroys the frame

 private:
  Vec2 margin_;  // from the cards to the frame's outer edge
  FIELDS(RummyMeldBorderAnimate, BounderRect, margin_)
};

// The frame around a meld that has just been laid down on the table. It destroys itself after some seconds.
class RummyLaydownMeldBorderAnimate : public RummyMeldBorderAnimate {
 public:
  // Time to fade in, and time to stay after that.
  static constexpr Seconds BORDER_ANIMATE_APPEAR_DURATION = 1s, BORDER_ANIMATE_DURATION = 5s;
  // The frame fades in while it shrinks to its final size. It is destroyed after both durations.
  void Show() override;

 private:
  Ref<Particles> particle_;  // sparks along the frame
  FIELDS(RummyLaydownMeldBorderAnimate, RummyMeldBorderAnimate, particle_)
};

}  // namespace plazio
