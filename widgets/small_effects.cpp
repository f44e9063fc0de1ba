#include "widgets/small_effects.h"

#include "core/sound_manager.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(CameraShake)
COMPONENT(LevelProgressBar)
COMPONENT(LevelUpEffect)

static float FractionOf(float value) { return value - std::trunc(value); }

// ---- a shake ------------------------------------------------------------------------------------
void CameraShake::Action(float strength, float time) {
  constexpr float distancePerStrength = 45;  // design pixels
  endTime_ = std::max(endTime_, GameTime() + time);
  if (!restPosition_) Start(Run(strength * distancePerStrength));
}

Routine CameraShake::Run(float distance) {
  restPosition_ = object.position;
  while (GameTime() < endTime_) {
    object.position = *restPosition_ + Vec3{RandomBetween(-distance, distance), RandomBetween(-distance, distance)};
    co_await 0.025s;
  }
  End();
}

void CameraShake::End() {
  if (restPosition_) object.position = *restPosition_;
  restPosition_.reset();
  endTime_ = 0;
}

// ---- a level ------------------------------------------------------------------------------------
void LevelProgressBar::ShowLevelGauge(float levelValue) {
  animationRoutine_.Stop();
  progressBar->amount = FractionOf(levelValue);
}

void LevelProgressBar::ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation) {
  if (!isShowAnimation) return ShowLevelGauge(newLevelValue);
  const float finalAmount = FractionOf(newLevelValue);
  const float fullLevels = std::trunc(newLevelValue) - std::trunc(levelValue);
  animationRoutine_.Stop();
  animationRoutine_ = Start(FillByLevels(fullLevels + finalAmount - progressBar->amount, finalAmount));
}

Routine LevelProgressBar::FillByLevels(float levels, float finalAmount) {
  if (levels < 0) co_return;
  const double startedAt = GameTime();
  const float firstAmount = progressBar->amount;
  float filledLevels = 0;  // grows by one per second
  while (filledLevels <= levels) {
    progressBar->amount = FractionOf(firstAmount + filledLevels);
    co_await NextFrame();
    filledLevels = static_cast<float>(GameTime() - startedAt);
  }
  progressBar->amount = finalAmount;
}

void LevelUpEffect::Show() {
  object.SetActive(true);
  object.scale = {1, 1, 1};
  object.position = {};
  object.Get<Animator>()->Play("LevelUp_Effect");
  SoundManager::PlaySound("QN_LevelUp");
}

// ---- tweens ------------------------------------------------------------------------------------
Tween ManagedTween::Add(Tween tween, float delay, std::function<void()> endCallback) {
  if (delay > 0) tween.After(Seconds(delay));
  if (endCallback) tween.Then(std::move(endCallback));
  std::erase_if(tweenList_, [](Tween& earlier) { return earlier.IsOver(); });
  tweenList_.push_back(tween);
  return tween;
}

// Tweens of an object are started by one of its components. It does not matter which one.
static Component& FirstComponent(Object& object) { return *object.Get<Component>(); }

Tween ManagedTween::Position(Object& obj, Vec2 targetPos, float time, float delay, std::function<void()> endCallback) {
  return Add(FirstComponent(obj).MoveTo({targetPos.x, targetPos.y}, Seconds(time)), delay, std::move(endCallback));
}
Tween ManagedTween::Scale(Object& obj, Vec2 targetScale, float time, float delay, std::function<void()> endCallback) {
  return Add(FirstComponent(obj).ScaleTo({targetScale.x, targetScale.y, 1}, Seconds(time)), delay,
             std::move(endCallback));
}
Tween ManagedTween::Alpha(Object& obj, float targetAlpha, float time, float delay, std::function<void()> endCallback) {
  return Add(obj.Get<Widget>()->FadeTo(targetAlpha, Seconds(time)), delay, std::move(endCallback));
}
Tween ManagedTween::Width(Widget& widget, float targetWidth, float time, float delay,
                          std::function<void()> endCallback) {
  widget.size = widget.Extent();  // an empty size means the picture's size
  return Add(widget.SizeTo({targetWidth, widget.size.y}, Seconds(time)), delay, std::move(endCallback));
}

void ManagedTween::Stop() {
  for (Tween& tween : std::exchange(tweenList_, {})) tween.Stop();
}

}  // namespace plazio
