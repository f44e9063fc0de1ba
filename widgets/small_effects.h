// Small effects that tables show.
#pragma once
#include "widgets/recycle_mono.h"

namespace plazio {

class CameraShake : public Component {  // shakes the object that it belongs to, not the camera
 public:
  static inline Ref<CameraShake> _instance;  // the one that was created last
  // Moves the object by up to 45 design pixels times `strength`, for `time` seconds. A second call can lengthen the
  // running shake, but neither shorten it nor change its strength.
  void Action(float strength, float time);
  void OnCreated() override { _instance = *this; }
  void OnInactive() override { End(); }

 private:
  Routine Run(float distance);  // moves the object by up to `distance` design pixels on each axis until endTime_
  void End();
  std::optional<Vec3> restPosition_;  // position before the shake; only set during it
  double endTime_ = 0;                // GameTime() at which the shake ends
  FIELDS(CameraShake, Component)
};

class LevelProgressBar : public Component {  // shows the progress to the next level, but not the level's number
 public:
  Ref<Sprite> progressBar;
  void ShowLevelGauge(float levelValue);  // 12.35 is level 12 and 35% of the way to the next one: fills 35% of the bar
  // Shows the rise from levelValue to newLevelValue. The animation takes one second per level. It starts from what the
  // bar shows now. levelValue is only used to count how many times the bar becomes full. If the level has fallen, the
  // bar does not change. Without the animation, the bar shows newLevelValue at once.
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);

 private:
  RunningRoutine animationRoutine_;
  // Fills the bar by this many levels, one per second, and begins again from empty at each new level. Sets the bar to
  // finalAmount at the end. Does nothing if `levels` is negative.
  Routine FillByLevels(float levels, float finalAmount);
  FIELDS(LevelProgressBar, Component, progressBar)
};

class LevelUpEffect : public RecycleMono {  // an effect at a player's seat
 public:
  // Shows the effect at the position of its parent, and plays the sound. The effect stays in use until EndUse.
  void Show();
  FIELDS(LevelUpEffect, RecycleMono)
};

// Starts tweens that can all be stopped at once. They continue if the ManagedTween is destroyed. Times are in seconds.
// Positions are relative to the parent object.
class ManagedTween {
 public:
  Tween Position(Object& obj, Vec2 targetPos, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Scale(Object& obj, Vec2 targetScale, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Alpha(Object& obj, float targetAlpha, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Width(Widget& widget, float targetWidth, float time, float delay = 0, std::function<void()> endCallback = {});
  void Stop();  // stops all of them

 private:
  Tween Add(Tween tween, float delay, std::function<void()> endCallback);
  std::vector<Tween> tweenList_;
};

}  // namespace plazio
