// Pictures that follow each other, and pictures picked by a number.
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
  Running run_;
  FIELDS(UIAnimationSprite, Component, _interval, _spriteNameList, _sprite, _bLoop)
};

class ImageAnimation : public Component {  // on the sprite of its own object
 public:
  // For ever; with a call at the end, once. What played before gives way.
  void Play(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete = {});

 private:
  Routine Run(std::vector<std::string> listSprite, float timePerFrame, std::function<void()> onComplete);
  Running run_;
  FIELDS(ImageAnimation, Component)
};

BOOST_DEFINE_ENUM_CLASS(LEDNODE, ONE, TWO)

class NodeLedAnim : public Component {  // blinks; one with ONE and one with TWO take turns
 public:
  Ref<Object> ledOn;
  LEDNODE nodeIndex = LEDNODE::ONE;
  float ledSpeed = 0.3f;  // seconds
  void OnActive() override;

 private:
  Routine Blink();
  FIELDS(NodeLedAnim, Component, ledOn, nodeIndex, ledSpeed)
};

class ImageNumber : public Component {
 public:
  std::string _spriteNameFormat;  // "win_{0}"
  Ref<Sprite> _spNumber;
  void SetNumber(int num);
  FIELDS(ImageNumber, Component, _spriteNameFormat, _spNumber)
};

}  // namespace plazio
