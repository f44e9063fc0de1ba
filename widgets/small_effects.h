// A shake, the progress to the next level, and the effect for a new level.
#pragma once
#include "widgets/recycle_mono.h"

namespace plazio {

class CameraShake : public Component {  // shakes the object that it belongs to, not the camera
 public:
  static inline Ref<CameraShake> _instance;  // the newest CameraShake
  // Moves the object by up to 45 design pixels times `strength`, for `time` seconds. A second call can lengthen the
  // running shake, but neither shorten it nor change its strength.
  void Action(float strength, Seconds time);
  void OnCreated() override { _instance = *this; }
  void OnInactive() override { RestoreObjectPosition(); }

 private:
  Routine Run(float distance);  // moves the object by up to `distance` design pixels on each axis until endTime_
  void RestoreObjectPosition();
  std::optional<Vec3> positionBeforeShake_;  // empty while the object does not shake
  double endTime_ = 0;                       // GameTime() at which the shake ends
  FIELDS(CameraShake, Component)
};

class LevelProgressBar : public Component {  // shows the progress to the next level, but not the level's number
 public:
  Ref<Sprite> progressBar;
  void ShowLevelGauge(float levelValue);  // 12.35 fills 35% of the bar
  // Fills the bar up to newLevelValue, one level per second. Begins at the current amount, so only the whole part of
  // levelValue counts. If the level fell, the bar does not change. Without the animation, shows newLevelValue at once.
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);

 private:
  RunningRoutine animationRoutine_;
  // Ends with exactly finalAmount. Does nothing if `levels` is negative.
  Routine FillByLevels(float levels, float finalAmount);
  FIELDS(LevelProgressBar, Component, progressBar)
};

class LevelUpEffect : public RecycleMono {  // an effect at a player's seat
 public:
  // Shows the effect at the position of its parent and plays the sound. The effect stays in use until EndUse.
  void Show();
  FIELDS(LevelUpEffect, RecycleMono)
};

}  // namespace plazio
