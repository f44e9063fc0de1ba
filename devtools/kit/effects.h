// Small effects for objects in a scene. The app does not use them.
#pragma once
#include "core/label_style.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(LEDNODE, ONE, TWO)

// Switches `ledOn` on and off. Lights with the index ONE are off while those with TWO are on.
class NodeLedAnim : public Component {
 public:
  Ref<Object> ledOn;
  LEDNODE nodeIndex = LEDNODE::ONE;
  float ledSpeed = 0.3f;  // seconds between switching on and off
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

class BonusTagEffectComponent : public Component {  // plays the clip BonusTag_Effect01 again and again
 public:
  float startDelay = 0;     // seconds
  float nextPlayDelay = 3;  // seconds between two starts of the clip
  void OnActive() override { Restart(); }
  void OnPause(bool isPaused) override {
    if (!isPaused) Restart();
  }

 private:
  void Restart();  // hides the sprites until the clip shows them again
  Routine Repeat();
  RunningRoutine run_;
  FIELDS(BonusTagEffectComponent, Component, startDelay, nextPlayDelay)
};

class CountDownAnimation : public Component {  // a label that counts whole seconds down and hides at the end
 public:
  void StartCountDown(int milliseconds);       // replaces a running countdown
  void Dismiss() { object.SetActive(false); }  // also stops the countdown

 private:
  Routine Count(float seconds);
  Ref<Label> countText_;
  FIELDS(CountDownAnimation, Component, countText_)
};

struct ColorData {  // the colour of a UIWidgetColor in one game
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
