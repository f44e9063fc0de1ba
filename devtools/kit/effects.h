// Small effects for objects in a scene.
#pragma once
#include "core/label_style.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(LEDNODE, ONE, TWO)

// Switches `ledOn` on and off. Lights with the index ONE are off while those with TWO are on.
class NodeLedAnim : public Component {
 public:
  Ref<Object> ledOn;
  LEDNODE nodeIndex = LEDNODE::ONE;
  float ledSpeed = 0.3f;  // seconds for which the light stays on, and then off
  void OnActive() override;

 private:
  Routine Blink();
  FIELDS(NodeLedAnim, Component, ledOn, nodeIndex, ledSpeed)
};

class ImageNumber : public Component {  // shows a number as a picture
 public:
  std::string _spriteNameFormat;  // the picture's name, such as "win_{0}" for win_1, win_2, …
  Ref<Sprite> _spNumber;
  void SetNumber(int num);
  FIELDS(ImageNumber, Component, _spriteNameFormat, _spNumber)
};

class BonusTagEffectComponent : public Component {  // plays a clip of its Animator again and again
 public:
  float startDelay = 0, nextPlayDelay = 3;  // seconds before the first start, and between two starts
  void OnActive() override { Restart(); }
  void OnPause(bool isPaused) override {
    if (!isPaused) Restart();
  }

 private:
  void Restart();  // also hides all sprites until the clip shows them
  Routine Repeat();
  RunningRoutine run_;
  FIELDS(BonusTagEffectComponent, Component, startDelay, nextPlayDelay)
};

class CountDownAnimation : public Component {  // a label that counts whole seconds down and hides at the end
 public:
  void StartCountDown(int milliseconds);
  void Dismiss() { object.SetActive(false); }

 private:
  Routine Count(float seconds);
  Ref<Label> countText_;
  FIELDS(CountDownAnimation, Component, countText_)
};

struct ColorData {
  GameType type;
  Colour color;
};
RECORD(ColorData, type, color)

// Gives its widget the colour of the current game, or white if `colorList` does not have the game.
class UIWidgetColor : public Component, public IChangeGameTypeReceiver {
 public:
  std::vector<ColorData> colorList;
  void ChangeGameType(GameType type) override;
  void OnActive() override;
  FIELDS(UIWidgetColor, Component, colorList)
};

}  // namespace plazio
