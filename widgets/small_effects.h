// Small effects that tables show.
#pragma once
#include "widgets/recycle_mono.h"

namespace plazio {

class CameraShake : public Component {  // shakes its own object
 public:
  static inline Ref<CameraShake> _instance;  // the last one
  void Action(float strength, float time);   // seconds; a shake that runs may only last longer
  void OnCreated() override { _instance = *this; }
  void OnInactive() override { End(); }

 private:
  Routine Run(float distance);
  void End();
  std::optional<Vec3> restPosition_;  // where it stands while it shakes
  double endTime_ = 0;
  FIELDS(CameraShake, Component)
};

class LevelProgressBar : public Component {  // shows how far the next level is
 public:
  Ref<Sprite> progressBar;
  void ShowLevelGauge(float levelValue);
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);  // a second for each level

 private:
  RunningRoutine animationRoutine_;
  Routine Rise(float total, float last);
  FIELDS(LevelProgressBar, Component, progressBar)
};

class LevelUpEffect : public RecycleMono {  // a burst over a seat
 public:
  void Show();
  FIELDS(LevelUpEffect, RecycleMono)
};

class ManagedTween {  // motions that one owner begins, and may stop all at once
 public:
  Tween Position(Object& obj, Vec2 targetPos, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Scale(Object& obj, Vec2 targetScale, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Alpha(Object& obj, float targetAlpha, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Width(Widget& widget, float targetWidth, float time, float delay = 0, std::function<void()> endCallback = {});
  void Stop();

 private:
  Tween Add(Tween motion, float delay, std::function<void()> endCallback);
  std::vector<Tween> tweenList_;
};

}  // namespace plazio
