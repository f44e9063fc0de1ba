// How cards travel at the rummy table, and its short effects. Whatever was shown goes with the next game.
#pragma once
#include "core/localizing.h"
#include "games/rummy/card.h"
#include "table/money_animation.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(ChangeObjectPositionStyle, MOVE_TO, MOVE_ROTATE_TO, JUMP_TO, JUMP_ROTATE_TO)

// To a place beside its neighbours. Whoever has to wait for it waits as long as it takes: a further move may replace
// it.
void ChangeObjectPosition(ChangeObjectPositionStyle style, Component& card, Vec2 place, Seconds moveTime);

class IRummyAnimate {
 public:
  virtual void Show() = 0;
  virtual void Hide() = 0;  // for good

 protected:
  ~IRummyAnimate() = default;
};

class RummyMoneyChangedAnimate : public Component, public IRummyAnimate {  // gold won or lost, over a seat
 public:
  static constexpr Seconds WIN_TEXT_EFFECT_DURATION = 0.65s;
  void InitAnimate(int64_t changeAmount, bool isAutoDisappear, bool isShowWinLoseMark);
  void Show() override { object.SetActive(true); }
  void Hide() override { object.DestroyNow(); }

 private:
  Ref<RoomMoneyAnimation> numberText_;
  Ref<Sprite> winSprite_;
  FIELDS(RummyMoneyChangedAnimate, Component, numberText_, winSprite_)
};

class RummyRummyAnimate : public Component, public IRummyAnimate {  // the banner of whoever has cried "rummy"
 public:
  void InitAnimate(float effectDuration);  // seconds; below 0: until the next game
  void Show() override;
  void Hide() override { object.DestroyNow(); }
  void OnActive() override;

 private:
  float effectDuration_ = -1;
  Ref<Sprite> rays_;
  FIELDS(RummyRummyAnimate, Component, rays_)
};

class RummyPerfectRummyAnimate : public RummyRummyAnimate {
  FIELDS(RummyPerfectRummyAnimate, RummyRummyAnimate)
};

class RummyAnimationsManager : public Singleton<RummyAnimationsManager> {
 public:
  template <class T> T& Create() {  // a copy of its template, which the next game takes away
    T& effect = engine::Create<T>(*animateContainer_);
    LocalizingStringManager::LocalizeGameObject(effect.object);
    cachedAnimation_.push_back(effect.object);
    return effect;
  }
  void ResetAllAnimations();
  void ShowMoneyText(Object& place, int64_t changeAmount, bool isAutoDisappear, bool isHaveWinMark);
  void ShowRummyAnimate(float effectDuration) { Create<RummyRummyAnimate>().InitAnimate(effectDuration); }
  void ShowPerfectRummyAnimate(float effectDuration) { Create<RummyPerfectRummyAnimate>().InitAnimate(effectDuration); }

 private:
  Ref<Object> animateContainer_;
  std::vector<Ref<Object>> cachedAnimation_;
  FIELDS(RummyAnimationsManager, Component, animateContainer_)
};

}  // namespace plazio
