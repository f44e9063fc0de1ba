// Card movements and short effects at the rummy table.
#pragma once
#include "core/localizing.h"
#include "games/rummy/card.h"
#include "table/money_animation.h"

namespace plazio {

// JUMP: the card moves in a high arc. ROTATE: the card also makes one full turn.
BOOST_DEFINE_ENUM_CLASS(ChangeObjectPositionStyle, MOVE_TO, MOVE_ROTATE_TO, JUMP_TO, JUMP_ROTATE_TO)

// Moves the card to a position in its parent. A later move can replace this one, so callers wait for `moveTime`, not
// for the end of the movement.
void ChangeObjectPosition(ChangeObjectPositionStyle style, Component& card, Vec2 position, Seconds moveTime);

// A short effect, such as a banner or a frame.
class IRummyAnimate {
 public:
  virtual void Show() = 0;
  virtual void Hide() = 0;  // destroys the effect

 protected:
  ~IRummyAnimate() = default;
};

// Shows above a seat how much gold was won or lost.
class RummyMoneyChangedAnimate : public Component, public IRummyAnimate {
 public:
  static constexpr Seconds WIN_TEXT_EFFECT_DURATION = 0.65s;  // the mark beside a win grows to its full size
  // Shows the amount for TIME_MONEY_SHOW, or until the next hand if `isAutoDisappear` is false. `isShowWinLoseMark`
  // adds a mark to a win, but never to a loss.
  void InitAnimate(int64_t changeAmount, bool isAutoDisappear, bool isShowWinLoseMark);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }

 private:
  Ref<RoomMoneyAnimation> numberText_;
  Ref<Sprite> winSprite_;  // the mark beside a win
  FIELDS(RummyMoneyChangedAnimate, Component, numberText_, winSprite_)
};

// The banner that appears when a player declares rummy.
class RummyRummyAnimate : public Component, public IRummyAnimate {
 public:
  // Shows the banner. `effectDuration` is in seconds. If it is negative, the banner stays until the next hand.
  void InitAnimate(float effectDuration);
  void Show() override;  // also destroys the banner after the time given to InitAnimate
  void Hide() override { object.DestroyNow(); }
  void OnActive() override;  // the banner grows, and its rays turn

 private:
  float effectDuration_ = -1;
  Ref<Sprite> rays_;
  FIELDS(RummyRummyAnimate, Component, rays_)
};

// The banner for a rummy with ten cards.
class RummyPerfectRummyAnimate : public RummyRummyAnimate {
  FIELDS(RummyPerfectRummyAnimate, RummyRummyAnimate)
};

// Creates effects. All of them are removed when the table is cleared for the next hand.
class RummyAnimationsManager : public Singleton<RummyAnimationsManager> {
 public:
  template <class T> T& Create() {
    T& effect = engine::CreateFromTemplate<T>(*animateContainer_);
    LocalizingStringManager::LocalizeGameObject(effect.object);
    cachedAnimation_.push_back(effect.object);
    return effect;
  }
  void ResetAllAnimations();  // removes all effects
  // Shows a RummyMoneyChangedAnimate at `parent`; see its InitAnimate.
  void ShowMoneyText(Object& parent, int64_t changeAmount, bool isAutoDisappear, bool isHaveWinMark);
  // For `effectDuration`, see RummyRummyAnimate::InitAnimate.
  void ShowRummyAnimate(float effectDuration) { Create<RummyRummyAnimate>().InitAnimate(effectDuration); }
  void ShowPerfectRummyAnimate(float effectDuration) { Create<RummyPerfectRummyAnimate>().InitAnimate(effectDuration); }

 private:
  Ref<Object> animateContainer_;  // parent of new effects
  std::vector<Ref<Object>> cachedAnimation_;
  FIELDS(RummyAnimationsManager, Component, animateContainer_)
};

}  // namespace plazio
