// Pictures that follow each other.
#pragma once
#include "engine/engine.h"

namespace plazio {

class UIAnimationSprite : public Component {  // once, or over and over
 public:
  float _interval = 0.33f;  // seconds for each picture
  std::vector<std::string> _spriteNameList;
  Ref<Sprite> _sprite;
  bool _bLoop = false;

  void ShowAnimation(std::function<void(UIAnimationSprite&)> completeCallback = {});  // from its first picture
  virtual void Hide();                                                                // nobody is called
  float GetAnimationTime() const { return _spriteNameList.size() * _interval; }

 protected:
  void ShowSpriteFirst();

 private:
  Routine Run(std::function<void(UIAnimationSprite&)> completeCallback);
  RunningRoutine animationRoutine_;
  FIELDS(UIAnimationSprite, Component, _interval, _spriteNameList, _sprite, _bLoop)
};

class ImageAnimation : public Component {  // on the sprite of its own object
 public:
  // For ever; with a call at the end, once. What played before gives way.
  void Play(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete = {});

 private:
  Routine Run(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete);
  RunningRoutine animationRoutine_;
  FIELDS(ImageAnimation, Component)
};

}  // namespace plazio
