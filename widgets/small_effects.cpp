#include "widgets/small_effects.h"

#include "core/sound_manager.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(CameraShake)
COMPONENT(LevelProgressBar)
COMPONENT(LevelUpEffect)

static float FractionOf(float value) { return value - std::trunc(value); }

// ---- a shake ------------------------------------------------------------------------------------
void CameraShake::Action(float strength, Seconds time) {
  constexpr float distancePerStrength = 45;  // design pixels
  endTime_ = std::max(endTime_, GameTime() + time.count());
  if (!positionBeforeShake_) Start(Run(strength * distancePerStrength));
}

Routine CameraShake::Run(float distance) {
  positionBeforeShake_ = object.position;
  while (GameTime() < endTime_) {
    object.position =
        *positionBeforeShake_ + Vec3{RandomBetween(-distance, distance), RandomBetween(-distance, distance)};
    co_await 0.025s;
  }
  RestoreObjectPosition();
}

void CameraShake::RestoreObjectPosition() {
  if (positionBeforeShake_) object.position = *positionBeforeShake_;
  positionBeforeShake_.reset();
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
  const float levelsToFill = fullLevels + finalAmount - progressBar->amount;
  animationRoutine_.Stop();
  animationRoutine_ = Start(FillByLevels(levelsToFill, finalAmount));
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

}  // namespace plazio
