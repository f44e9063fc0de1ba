// Animations that show one picture after another.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Shows the pictures of _spriteNameList, which normally come from the template.
class UIAnimationSprite : public Component {
 public:
  float _interval = 0.33f;  // seconds per picture
  std::vector<std::string> _spriteNameList;
  Ref<Sprite> _sprite;
  bool _bLoop = false;  // repeats forever, and never calls completeCallback

  // Starts again with the first picture. The last one stays until Hide. If there are no pictures, completeCallback is
  // never called.
  void ShowAnimation(std::function<void(UIAnimationSprite&)> completeCallback = {});
  virtual void Hide();  // stops the animation without calling completeCallback
  float GetAnimationTime() const { return _spriteNameList.size() * _interval; }  // seconds for one run

 protected:
  void ShowSpriteFirst();  // shows the first picture without starting the animation

 private:
  Routine Run(std::function<void(UIAnimationSprite&)> completeCallback);
  RunningRoutine animationRoutine_;
  FIELDS(UIAnimationSprite, Component, _interval, _spriteNameList, _sprite, _bLoop)
};

class ImageAnimation : public Component {  // uses the sprite of the same object
 public:
  // Stops the previous animation and shows each picture for `timePerFrame` seconds. Runs once if there is an
  // `onComplete`, otherwise repeats forever.
  void Play(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete = {});

 private:
  Routine Run(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete);
  RunningRoutine animationRoutine_;
  FIELDS(ImageAnimation, Component)
};

}  // namespace plazio
